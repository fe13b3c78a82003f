/*
 * Builds gallery samples of tab bars, tab strips, carousels, a wizard and a semantic page. A table
 * of order states feeds two of the tab headers, and the month names serve both as a long row of
 * tabs and as carousel pages. The controls are plain data except for the wizard, which moves
 * itself on once it has been rendered.
 */
import Carousel from "vek/m/Carousel";
import IconTabBar from "vek/m/IconTabBar";
import IconTabFilter from "vek/m/IconTabFilter";
import IconTabHeader from "vek/m/IconTabHeader";
import IconTabSeparator from "vek/m/IconTabSeparator";
import CancelAction from "vek/m/semantic/CancelAction";
import DetailPage from "vek/m/semantic/DetailPage";
import FavoriteAction from "vek/m/semantic/FavoriteAction";
import PrintAction from "vek/m/semantic/PrintAction";
import SaveAction from "vek/m/semantic/SaveAction";
import SendEmailAction from "vek/m/semantic/SendEmailAction";
import SortAction from "vek/m/semantic/SortAction";
import TabStrip from "vek/m/TabStrip";
import TabStripItem from "vek/m/TabStripItem";
import Text from "vek/m/Text";
import Title from "vek/m/Title";
import Wizard from "vek/m/Wizard";
import WizardStep from "vek/m/WizardStep";
import type { Sample } from "../page";

const MONTHS = "January February March April May June July August September October November December".split(" ");
/**
 * The constant assertion keeps the colours as literal types, which the tab settings ask for,
 * rather than plain strings. Blocked has no count, so one tab shows none.
 */
const STATES = [
  { text: "Ordered", count: "53", icon: "vek-icon://shopping-cart" },
  { text: "Shipped", count: "108", icon: "vek-icon://truck", iconColor: "Positive" },
  { text: "Delayed", count: "7", icon: "vek-icon://clock", iconColor: "Critical" },
  { text: "Blocked", icon: "vek-icon://lock", iconColor: "Negative" },
] as const;

/**
 * The count of 168 on the "All" tab is the sum of 53, 108 and 7 from the table above, written by
 * hand: change it along with them. The selected key "Shipped" works because that header uses the
 * state's text as key. In the next header every state brings a separator in front; slice(1) drops
 * the first, so four states give seven items and the row starts with a tab.
 */
const tabBars = () => [
  new IconTabBar({
    items: [
      new IconTabFilter({ text: "Open", count: "12", content: new Text({ text: "Twelve orders are open." }) }),
      new IconTabFilter({ text: "Waiting", count: "3" }),
      new IconTabFilter({ text: "Done" }),
      new IconTabFilter({ text: "Archive", enabled: false }),
    ],
    content: new Text({ text: "Nothing to do here." }),
  }),
  new IconTabHeader({
    selectedKey: "Shipped",
    showOverflowSelectList: true,
    items: [
      new IconTabFilter({ text: "All", count: "168", showAll: true }),
      new IconTabSeparator(),
      ...STATES.map((state) => new IconTabFilter({ ...state, key: state.text })),
    ],
  }),
  new IconTabHeader({
    items: STATES.flatMap((state) => [
      new IconTabSeparator({ icon: "vek-icon://slim-arrow-right" }),
      new IconTabFilter({ ...state, design: "Horizontal" }),
    ]).slice(1),
  }),
  new IconTabHeader({ items: MONTHS.map((text) => new IconTabFilter({ text })) }),
  new TabStrip({
    hasSelect: true,
    items: ["Order 20391", "Halvorsen Freight, framework contract", "Invoice 77"].map(
      (text, index) => new TabStripItem({ text, modified: index !== 1 }),
    ),
  }),
];

function wizard(): Wizard {
  const steps = ["Supplier", "Items", "Delivery", "Payment", "Review"].map(
    (title) => new WizardStep({ title, content: new Text({ text: `${title} of the new order.` }) }),
  );
  // Steps count from zero, so this is "Items". Its icon appears when the step is first activated,
  // and the handler then detaches itself.
  steps[1].attachEventOnce("activate", () => steps[1].setIcon("vek-icon://package"));
  const control = new Wizard({ steps });
  // Waits for the first rendering and then opens the second step, which also triggers the icon
  // above. The delegate is removed before nextStep(), or a later rendering would push the wizard
  // forward again.
  const advance = { onAfterRendering: () => control.removeEventDelegate(advance).nextStep() };
  return control.addEventDelegate(advance);
}

/**
 * Makes new titles on each call, as the two carousels can't share pages: months(4) gives January
 * to April.
 */
const months = (count: number) => MONTHS.slice(0, count).map((text) => new Title({ text }));

/**
 * The heights are set because carousel, wizard and page would otherwise depend on the space around
 * them.
 */
export default (): Sample[] => [
  { title: "Tabs", layout: "edge", controls: tabBars() },
  {
    title: "Carousel",
    layout: "edge",
    controls: [
      new Carousel({ height: "9rem", pages: months(4) }),
      new Carousel({ height: "9rem", pages: months(12), arrowsPlacement: "PageIndicator" }),
    ],
  },
  { title: "Wizard", layout: "edge", height: "22rem", controls: [wizard()] },
  {
    title: "Semantic page",
    layout: "edge",
    height: "13rem",
    controls: [
      new DetailPage({
        title: "Order 20391",
        showNavButton: true,
        content: new Text({ text: "Two pallets hold glass." }).addStyleClass("vekUiSmallMargin"),
        saveAction: new SaveAction(),
        cancelAction: new CancelAction(),
        favoriteAction: new FavoriteAction({ pressed: true }),
        sort: new SortAction(),
        sendEmailAction: new SendEmailAction(),
        printAction: new PrintAction(),
      }),
    ],
  },
];
