/*
 * Builds page-level samples: a split container with orders, quick views and breadcrumbs. The split
 * container is made twice with different modes, and the contact pages are made once for a card and
 * once for a popover. Buttons do the navigation, opening the detail page or the quick view when
 * pressed.
 */
import Breadcrumbs from "vek/m/Breadcrumbs";
import Button from "vek/m/Button";
import Link from "vek/m/Link";
import Page from "vek/m/Page";
import Panel from "vek/m/Panel";
import QuickView from "vek/m/QuickView";
import QuickViewCard from "vek/m/QuickViewCard";
import QuickViewGroup from "vek/m/QuickViewGroup";
import QuickViewGroupElement from "vek/m/QuickViewGroupElement";
import QuickViewPage from "vek/m/QuickViewPage";
import SplitContainer from "vek/m/SplitContainer";
import Text from "vek/m/Text";
import Title from "vek/m/Title";
import Toolbar from "vek/m/Toolbar";
import ToolbarSpacer from "vek/m/ToolbarSpacer";
import VBox from "vek/m/VBox";
import type { Sample } from "../page";

/**
 * The content follows the settings, so the text wins over any content passed in them.
 */
const panel = (settings: object, text: string) =>
  new Panel({ ...settings, content: new Text({ text }) }).addStyleClass("vekUiSmallMargin");

function orders(mode: VekTypes["vek.m.SplitAppMode"]): SplitContainer {
  // Its three panels differ in their heads: one can be collapsed and starts open, one keeps the
  // default state, and one has a toolbar in place of a header text.
  const detail = new Page({
    title: "Order 20391",
    headerContent: new Button({ icon: "vek-icon://edit" }),
    content: [
      panel({ headerText: "Delivery", expandable: true, expanded: true }, "Gate 4, between nine and noon."),
      panel({ headerText: "History", expandable: true }, "Created on 3 January."),
      panel(
        {
          headerToolbar: new Toolbar({
            content: [new Title({ text: "Notes" }), new ToolbarSpacer(), new Button({ icon: "vek-icon://add" })],
          }),
        },
        "Two pallets hold glass.",
      ),
    ],
    footer: new Toolbar({
      content: [
        new Text({ text: "2 changes" }),
        new ToolbarSpacer(),
        new Button({ text: "Discard", type: "Transparent" }),
        new Button({ text: "Save", type: "Emphasized" }),
      ],
    }),
  });
  // Uses split before its declaration, which works because the handler reads it only on a press,
  // long after the function has returned.
  const open = new Button({ text: "Open order", width: "100%", press: () => split.toDetail(detail) });
  const master = new Page({
    title: "Orders",
    backgroundDesign: "List",
    content: new VBox({ items: open }).addStyleClass("vekUiSmallMargin"),
  });
  // The type is written out because the initializer leads back to split through the master page
  // and its button, and TypeScript can't infer a type from itself.
  const split: SplitContainer = new SplitContainer({ mode, masterPages: master, detailPages: detail });
  return split;
}

/**
 * A function, as the card and the popover each need their own pages. The pageLinkId of the
 * "Company" element must equal the second page's pageId, or the link leads nowhere.
 */
const contactPages = () => [
  new QuickViewPage({
    title: "Ines Kovač",
    description: "Field service",
    icon: "vek-icon://user",
    groups: new QuickViewGroup({
      heading: "Contact",
      elements: [
        new QuickViewGroupElement({ label: "Phone", value: "+49 30 555 0142", type: "phone" }),
        new QuickViewGroupElement({ label: "Office", value: "Berlin, second floor" }),
        new QuickViewGroupElement({
          label: "Company",
          value: "Meridian Works",
          type: "pageLink",
          pageLinkId: "company",
        }),
      ],
    }),
  }),
  new QuickViewPage({
    pageId: "company",
    header: "Company",
    title: "Meridian Works",
    icon: "vek-icon://briefcase",
  }),
];

function contactButton(): Button {
  const view = new QuickView({ pages: contactPages() });
  // The view is a dependent, so it lives and goes with the button, and the same button is the
  // anchor it opens by. The explicit type is needed since the handler refers to the button inside
  // its own initializer.
  const button: Button = new Button({ text: "Open quick view", dependents: [view], press: () => view.openBy(button) });
  return button;
}

/**
 * The current location is plain text, apart from the four links that lead to it.
 */
function breadcrumbs(): Breadcrumbs {
  const links = ["Purchasing", "Suppliers", "Halvorsen Freight", "Orders"].map((text) => new Link({ text }));
  return new Breadcrumbs({ links, currentLocationText: "Order 20391" });
}

/**
 * Both order samples use the same pages; only the mode and the height differ, which shows what the
 * mode does to the master page.
 */
export default (): Sample[] => [
  { title: "Master and detail", layout: "edge", height: "32rem", controls: [orders("ShowHideMode")] },
  { title: "Master on demand", layout: "edge", height: "20rem", controls: [orders("HideMode")] },
  { title: "Quick view", layout: "edge", controls: [new QuickViewCard({ pages: contactPages() })] },
  { title: "Breadcrumbs and quick view", layout: "column", controls: [breadcrumbs(), contactButton()] },
];
