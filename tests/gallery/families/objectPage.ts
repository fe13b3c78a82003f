/*
 * Builds two object pages, a supplier and an employee, and a separate breadcrumb trail. Both pages
 * get their sections from one function, which puts a detailed section first and adds a plain one
 * for each further title. They differ in the settings around those sections: one has a footer and
 * many header actions, the other tabs, a dark header and titles at the side.
 */
import Bar from "vek/m/Bar";
import Button from "vek/m/Button";
import Label from "vek/m/Label";
import Link from "vek/m/Link";
import ObjectStatus from "vek/m/ObjectStatus";
import Text from "vek/m/Text";
import Toolbar from "vek/m/Toolbar";
import ToolbarSpacer from "vek/m/ToolbarSpacer";
import VBox from "vek/m/VBox";
import BreadCrumbs from "vek/uxap/BreadCrumbs";
import ObjectPageHeader from "vek/uxap/ObjectPageHeader";
import ActionButton from "vek/uxap/ObjectPageHeaderActionButton";
import ObjectPageHeaderLayoutData from "vek/uxap/ObjectPageHeaderLayoutData";
import ObjectPageLayout from "vek/uxap/ObjectPageLayout";
import ObjectPageSection from "vek/uxap/ObjectPageSection";
import ObjectPageSubSection from "vek/uxap/ObjectPageSubSection";
import type { Sample } from "../page";

/**
 * A label above its value; it serves as block content and as header content alike.
 */
const fact = (label: string, text: string) => new VBox({ items: [new Label({ text: label }), new Text({ text })] });
const links = (...texts: string[]) => texts.map((text) => new Link({ text }));
/**
 * A function rather than a constant, because a control can have only one parent and every plain
 * section needs its own three facts.
 */
const terms = () => [fact("Payment", "30 days net"), fact("Delivery", "Free to the door"), fact("Currency", "Euro")];

/**
 * The result holds one section more than there are titles in others: ten titles give the supplier
 * eleven sections, and two give the employee three. The prefix goes only into the titles of the
 * first section; its address and bank details are the same on both pages.
 */
function sections(prefix: string, others: string[]): ObjectPageSection[] {
  // The two subsections differ on purpose: the address has an action and a further block kept in
  // moreBlocks, while the bank has medium importance and a single block.
  const general = new ObjectPageSection({
    title: `${prefix} details`,
    subSections: [
      new ObjectPageSubSection({
        title: `${prefix} address`,
        actions: new Button({ text: "Change", type: "Transparent" }),
        blocks: [fact("Street", "Lindenallee 14"), fact("City", "10115 Berlin"), fact("Country", "Germany")],
        moreBlocks: fact("Loading dock", "Gate 3, from 6 to 14 o'clock"),
      }),
      new ObjectPageSubSection({
        title: `${prefix} bank`,
        importance: "Medium",
        blocks: fact("Bank", "Havel Savings"),
      }),
    ],
  });
  // The subsection has no title of its own, so the section's title is the only heading over the
  // terms.
  const simple = (title: string) =>
    new ObjectPageSection({ title, subSections: new ObjectPageSubSection({ blocks: terms() }) });
  return [general, ...others.map(simple)];
}

/**
 * The first argument is a fixed id. The employee page uses another, so both can be on screen
 * together, but a second supplier page would need the first one destroyed. The actions vary in
 * importance and in hideText, and the volume fact carries layout data that hides it at size S and
 * puts a separator after it.
 */
const supplier = () =>
  new ObjectPageLayout("supplier", {
    showFooter: true,
    headerTitle: new ObjectPageHeader({
      objectTitle: "Orchard & Pine GmbH",
      objectSubtitle: "Supplier 100482",
      objectImageURI: "vek-icon://building-store",
      showMarkers: true,
      markFavorite: true,
      markLocked: true,
      showTitleSelector: true,
      navigationBar: new Bar({
        contentLeft: new Button({ type: "Back", tooltip: "Back" }),
        contentRight: new Button({ text: "Next", type: "Transparent" }),
      }),
      sideContentButton: new Button({ icon: "vek-icon://message", type: "Transparent" }),
      breadCrumbsLinks: links("Purchasing", "Suppliers", "Germany", "Timber and furniture"),
      actions: [
        new Button({ text: "Edit", type: "Emphasized" }),
        new ActionButton({ text: "Share", icon: "vek-icon://share" }),
        new ActionButton({ text: "Create order", hideText: false }),
        new ActionButton({ text: "Delete", icon: "vek-icon://delete", importance: "Low" }),
      ],
    }),
    headerContent: [
      fact("Contact", "Ines Kovač"),
      fact("Open orders", "12"),
      fact("Volume this year", "482,300 EUR").setLayoutData(
        new ObjectPageHeaderLayoutData({ visibleS: false, showSeparatorAfter: true }),
      ),
      new ObjectStatus({ text: "Approved", state: "Success" }),
    ],
    sections: sections("Supplier", [
      ...["Terms", "Contacts", "Open orders", "Deliveries", "Invoices", "Contracts"],
      ...["Certificates", "Quality reports", "Attachments", "History"],
    ]),
    footer: new Toolbar({
      content: [
        new ToolbarSpacer(),
        new Button({ text: "Discard", type: "Transparent" }),
        new Button({ text: "Save", type: "Emphasized" }),
      ],
    }),
  });

/**
 * The four isAlwaysVisible flags are off and showTitleInHeaderContent is on, so the title details
 * are left to the header content while that is expanded. No image is given, only a placeholder in
 * a circle.
 */
const employee = () =>
  new ObjectPageLayout("employee", {
    useIconTabBar: true,
    isChildPage: true,
    subSectionLayout: "TitleOnLeft",
    showTitleInHeaderContent: true,
    showEditHeaderButton: true,
    headerTitle: new ObjectPageHeader({
      objectTitle: "Ines Kovač",
      objectSubtitle: "Field service",
      objectImageShape: "Circle",
      showPlaceholder: true,
      headerDesign: "Dark",
      isObjectIconAlwaysVisible: false,
      isObjectTitleAlwaysVisible: false,
      isObjectSubtitleAlwaysVisible: false,
      isActionAreaAlwaysVisible: false,
    }),
    headerContent: [new Link({ text: "ines.kovac@meridian.example" }), fact("Office", "Ljubljana")],
    sections: sections("Personal", ["Skills", "Absences"]),
  });

/**
 * Both object pages get a fixed height, which gives their content a bounded area to scroll in; the
 * breadcrumb trail needs none.
 */
export default (): Sample[] => [
  { title: "Object page", layout: "edge", height: "44rem", controls: [supplier()] },
  { title: "Dark header, tabs, titles at the side", layout: "edge", height: "32rem", controls: [employee()] },
  {
    title: "Breadcrumb trail",
    layout: "column",
    controls: [
      new BreadCrumbs({
        links: links("Purchasing", "Suppliers"),
        currentLocation: new Text({ text: "Orchard & Pine" }),
      }),
    ],
  },
];
