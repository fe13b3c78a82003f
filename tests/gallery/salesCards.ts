// One card of each type over the sample service "sales", for the gallery and the tests.
import type { CardSettings } from "vek/ovp/app/configuration";

/**
 * Prefix of the annotation terms. What follows a `#` in a path is the qualifier that picks one of
 * several annotations of the same term.
 */
const UI = "com.vek.vocabularies.UI.v1";
/**
 * `type` is the last part of the template's name, so it must match a card of the library exactly.
 */
const card = (type: string, settings: CardSettings) => ({ template: `vek.ovp.cards.${type}`, settings });

/**
 * Shared by the stack and the quick view, so both select the same open quotes, the one that
 * expires soonest first. A change here reaches both cards.
 */
const openQuotes = {
  entitySet: "Quotes",
  selectionAnnotationPath: `${UI}.SelectionVariant#Open`,
  sortBy: "ValidUntil",
  sortOrder: "ascending",
};
/**
 * Each entry shows another way to act: an intent made of semantic object and action, a call to the
 * service, and an address opened in a new window.
 */
const shortcuts = [
  {
    title: "New quote",
    subTitle: "For goods or services",
    image: "vek-icon://file-text",
    semanticObject: "Sales",
    action: "display",
  },
  {
    title: "Send reminders",
    subTitle: "For all overdue invoices",
    image: "vek-icon://mail",
    dataAction: "/SendReminders",
  },
  {
    title: "Price lists",
    subTitle: "On the company's website",
    image: "vek-icon://file-spreadsheet",
    targetUri: "https://meridian.example/prices",
    openInNewWindow: true,
  },
];

/**
 * Most urgent or largest first comes about in two ways: through `sortBy`, or through a
 * presentation variant in the service's annotations, as for late orders. The tabs of "customers"
 * each name their own line item and variant. "hall" reads the same set as "news" and narrows it to
 * the story N2 by its filter. In "ordersByCustomer" the stack runs over customers, while
 * `ToOrders` leads from each one to the orders in its list card; "{Name}" there is a field of the
 * customer. The link list "shortcuts" has static content, whereas "sellers" and "news" read an
 * entity set.
 */
export default {
  lateOrders: card("list", {
    title: "Late orders",
    subTitle: "Longest delay first",
    entitySet: "Orders",
    selectionAnnotationPath: `${UI}.SelectionVariant#Late`,
    presentationAnnotationPath: `${UI}.PresentationVariant`,
  }),
  revenue: card("list", {
    title: "Revenue",
    subTitle: "Last 12 months, by category",
    entitySet: "Figures",
    listFlavor: "bar",
    addODataSelect: true,
    dataPointAnnotationPath: `${UI}.DataPoint#Revenue`,
    presentationAnnotationPath: `${UI}.PresentationVariant#Largest`,
  }),
  quotes: card("stack", { title: "Quotes to approve", subTitle: "Most urgent first", ...openQuotes }),
  nextQuote: card("quickview", { title: "Next to expire", ...openQuotes }),
  customers: card("list", {
    title: "Customers",
    subTitle: "Last 12 months",
    entitySet: "Customers",
    listFlavor: "bar",
    presentationAnnotationPath: `${UI}.PresentationVariant`,
    tabs: [
      { title: "Largest", annotationPath: `${UI}.LineItem`, presentationAnnotationPath: `${UI}.PresentationVariant` },
      {
        title: "Slowest to pay",
        annotationPath: `${UI}.LineItem#OnTime`,
        presentationAnnotationPath: `${UI}.PresentationVariant#OnTime`,
      },
    ],
  }),
  contracts: card("table", {
    title: "Contracts running out",
    subTitle: "Next 90 days",
    entitySet: "Contracts",
    sortBy: "Ends",
    sortOrder: "ascending",
  }),
  invoices: card("list", {
    title: "Disputed invoices",
    subTitle: "Largest first",
    entitySet: "Invoices",
    listType: "extended",
    sortBy: "Amount",
    selectionAnnotationPath: `${UI}.SelectionVariant#Open`,
  }),
  depots: card("map", {
    title: "Depots",
    subTitle: "Where our goods leave from",
    entitySet: "Depots",
    showLabelText: "true",
    latitudeAnnotationPath: `${UI}.DataPoint#Latitude`,
    longitudeAnnotationPath: `${UI}.DataPoint#Longitude`,
  }),
  shortcuts: card("linklist", {
    title: "Shortcuts",
    subTitle: "For sellers",
    listFlavor: "standard",
    staticContent: shortcuts,
  }),
  sellers: card("linklist", {
    title: "Sales team",
    subTitle: "Whom to ask",
    listFlavor: "standard",
    entitySet: "Sellers",
  }),
  news: card("linklist", { title: "News", subTitle: "From group sales", listFlavor: "carousel", entitySet: "Stories" }),
  hall: card("image", {
    title: "New hall in Ghent",
    subTitle: "Opens next month",
    entitySet: "Stories",
    filters: [{ path: "StoryID", operator: "EQ", value1: "N2" }],
  }),
  ordersByCustomer: card("stack", {
    title: "Orders by customer",
    subTitle: "Largest customers first",
    entitySet: "Customers",
    sortBy: "Revenue",
    objectStreamCardsTemplate: "vek.ovp.cards.list",
    objectStreamCardsNavigationProperty: "ToOrders",
    objectStreamCardsSettings: { title: "{Name}", subTitle: "Orders", annotationPath: `${UI}.LineItem#OfCustomer` },
  }),
};
