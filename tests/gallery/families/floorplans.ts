/*
 * Builds two page-sized samples: a tool page with side navigation around an order page, and a
 * three-column layout with the same kind of order page in the middle. Small factories make the
 * lists, facts, navigation entries and the order page, and the two samples differ in the settings
 * they pass to them. Each call builds new controls, so the order page in one sample is separate
 * from the one in the other.
 */
import Button from "vek/m/Button";
import FlexBox from "vek/m/FlexBox";
import Label from "vek/m/Label";
import List from "vek/m/List";
import ObjectStatus from "vek/m/ObjectStatus";
import OverflowToolbarLayoutData from "vek/m/OverflowToolbarLayoutData";
import Page from "vek/m/Page";
import StandardListItem from "vek/m/StandardListItem";
import Text from "vek/m/Text";
import Title from "vek/m/Title";
import Toolbar from "vek/m/Toolbar";
import ToolbarSpacer from "vek/m/ToolbarSpacer";
import VBox from "vek/m/VBox";
import DynamicPage from "vek/qiv/DynamicPage";
import DynamicPageHeader from "vek/qiv/DynamicPageHeader";
import DynamicPageTitle from "vek/qiv/DynamicPageTitle";
import FlexibleColumnLayout from "vek/qiv/FlexibleColumnLayout";
import NavigationList from "vek/tnt/NavigationList";
import NavigationListItem from "vek/tnt/NavigationListItem";
import SideNavigation from "vek/tnt/SideNavigation";
import ToolHeader from "vek/tnt/ToolHeader";
import ToolHeaderUtilitySeparator from "vek/tnt/ToolHeaderUtilitySeparator";
import ToolPage from "vek/tnt/ToolPage";
import type { Sample } from "../page";

/**
 * Fills the item list of the order page. Its first entry, "Oak boards", is also the title of the
 * end column in columns(), typed there by hand, so the two need changing together.
 */
const GOODS = ["Oak boards", "Pine battens", "Brass hinges", "Linseed oil", "Wood screws", "Glass panes", "Felt pads"];

const list = (titles: string[], icon: string, headerText: string) =>
  new List({
    headerText,
    items: titles.map((title) => new StandardListItem({ title, icon: `vek-icon://${icon}`, type: "Navigation" })),
  });

/**
 * The style class adds a margin at the end and below, which keeps facts apart both side by side
 * and when the wrapping FlexBox in order() moves some to a new line.
 */
const fact = (label: string, text: string) =>
  new VBox({ items: [new Label({ text: label }), new Text({ text })] }).addStyleClass(
    "vekUiMediumMarginEnd vekUiTinyMarginBottom",
  );

/**
 * The settings are spread first, so title, header, content and footer given here win over entries
 * of the same name. A caller can therefore add options, such as headerExpanded and showFooter in
 * columns(), but can't replace these parts.
 */
const order = (settings: object = {}) =>
  new DynamicPage({
    ...settings,
    title: new DynamicPageTitle({
      heading: new Title({ text: "Order 20391" }),
      expandedContent: new ObjectStatus({ text: "Approved", state: "Success" }),
      snappedContent: new Text({ text: "Orchard & Pine · 12,480.00 EUR" }),
      actions: [
        new Button({ text: "Edit", type: "Emphasized" }),
        new Button({ text: "Copy" }),
        new Button({ text: "Share", type: "Transparent" }),
      ],
    }),
    header: new DynamicPageHeader({
      content: new FlexBox({
        wrap: "Wrap",
        items: [fact("Supplier", "Orchard & Pine"), fact("Delivery", "14 Jan 2027"), fact("Amount", "12,480.00 EUR")],
      }),
    }),
    content: list(GOODS, "package", "Items"),
    footer: new Toolbar({
      content: [new Text({ text: "2 changes" }), new ToolbarSpacer(), new Button({ text: "Save", type: "Emphasized" })],
    }),
  });

/**
 * As in order(), text, icon and items win over the same names in settings. Children get a text but
 * no icon. An entry that needs settings but has no children must pass an empty array to reach the
 * fourth parameter, as Reports does.
 */
const entry = (text: string, icon: string, children: string[] = [], settings: object = {}) =>
  new NavigationListItem({
    ...settings,
    text,
    icon: `vek-icon://${icon}`,
    items: children.map((child) => new NavigationListItem({ text: child })),
  });

function tool(): ToolPage {
  // Kept in a variable because its first child, Orders, is selected further down, once this entry
  // is already part of the list.
  const purchasing = entry("Purchasing", "shopping-cart", ["Orders", "Invoices"]);
  const areas = new NavigationList({
    items: [
      entry("Home", "home"),
      purchasing,
      entry("Suppliers", "truck", ["Contacts", "Ratings"], { expanded: false }),
      entry("Reports", "chart-bar", [], { enabled: false }),
    ],
  });
  // The handler names page before that constant is set. This works because the arrow function
  // reads it only when the button is pressed, long after the assignment. Calling it earlier in
  // this function would throw.
  const menu = new Button({ icon: "vek-icon://menu-2", press: () => page.setSideExpanded(!page.getSideExpanded()) });
  // The type is written out because the initialiser leads back to page through menu and its
  // handler, so it shouldn't have to be inferred from itself. The setters on menu and areas are
  // chained inside the settings, which relies on each returning its own control.
  const page: ToolPage = new ToolPage({
    header: new ToolHeader({
      content: [
        menu.setTooltip("Menu").setLayoutData(new OverflowToolbarLayoutData({ priority: "NeverOverflow" })),
        new Title({ text: "Meridian Works" }),
        new ToolbarSpacer(),
        new ToolHeaderUtilitySeparator(),
        new Button({ text: "Search", icon: "vek-icon://search", type: "Transparent" }),
        new Button({ text: "Ines Kovač", icon: "vek-icon://user", type: "Transparent" }),
      ],
    }),
    sideContent: new SideNavigation({
      item: areas.setSelectedItem(purchasing.getItems()[0]),
      fixedItem: new NavigationList({ items: [entry("Settings", "action-settings"), entry("Help", "help")] }),
    }),
    mainContents: order(),
  });
  return page;
}

/**
 * The columns read as one path: Order 20391 heads the first list, is the heading of the middle
 * page, and contains the Oak boards of the last column. Only the texts link them; no handler here
 * connects a list to the next column.
 */
const columns = () =>
  new FlexibleColumnLayout({
    beginColumn: new Page({
      title: "Orders",
      backgroundDesign: "List",
      content: list(["Order 20391", "Order 20388", "Order 20377"], "shopping-cart", ""),
    }),
    midColumn: order({ headerExpanded: false, showFooter: true }),
    endColumn: new Page({
      title: "Oak boards",
      backgroundDesign: "List",
      content: list(["Data sheet", "Certificate"], "file", ""),
    }),
  });

export default (): Sample[] => [
  { title: "Tool page with a dynamic page", layout: "edge", height: "34rem", controls: [tool()] },
  { title: "Flexible columns", layout: "edge", height: "26rem", controls: [columns()] },
];
