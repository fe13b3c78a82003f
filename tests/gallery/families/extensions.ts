/*
 * Shows controls from several extension libraries. Helper functions build the samples that need
 * wiring between controls, such as a button that opens a menu or switches a page; the exported
 * function calls them and adds the simple ones in place. Calendar dates are fixed in March 2027,
 * so they don't depend on today. The time sheet and the legend beside it are linked only by their
 * type names.
 */
import Button from "vek/m/Button";
import SearchField from "vek/m/SearchField";
import Text from "vek/m/Text";
import Title from "vek/m/Title";
import Calendar from "vek/me/Calendar";
import CalendarLegend from "vek/me/CalendarLegend";
import OverlapCalendar from "vek/me/OverlapCalendar";
import OverlapCalendarEvent from "vek/me/OverlapCalendarEvent";
import ProgressIndicator from "vek/me/ProgressIndicator";
import TabContainer from "vek/me/TabContainer";
import BarcodeScanner from "vek/ndc/BarcodeScanner";
import BarcodeScannerButton from "vek/ndc/BarcodeScannerButton";
import Configuration from "vek/ui/core/Configuration";
import TaskCircle from "vek/ui/suite/TaskCircle";
import VerticalProgressIndicator from "vek/ui/suite/VerticalProgressIndicator";
import ContentSwitcher from "vek/ui/unified/ContentSwitcher";
import Currency from "vek/ui/unified/Currency";
import Menu from "vek/ui/unified/Menu";
import MenuItem from "vek/ui/unified/MenuItem";
import MenuTextFieldItem from "vek/ui/unified/MenuTextFieldItem";
import Shell from "vek/ui/unified/Shell";
import ShellHeadItem from "vek/ui/unified/ShellHeadItem";
import ShellHeadUserItem from "vek/ui/unified/ShellHeadUserItem";
import ShellOverlay from "vek/ui/unified/ShellOverlay";
import SplitContainer from "vek/ui/unified/SplitContainer";
import type { Sample } from "../page";

/**
 * Gives the date as text, because these calendars take strings: 1 becomes "Mon Mar 01 2027". The
 * function is also passed straight to map(), which adds an index as second argument, so it must
 * keep to one parameter.
 */
const march = (day: number) => new Date(2027, 2, day).toDateString();
const note = (text: string) => new Text({ text });

/**
 * Builds a button with its menu and a submenu. The menu is a dependent of the button and so shares
 * its models and its lifetime.
 */
function menuButton(): Button {
  const formats = new Menu({ items: ["Spreadsheet", "Document", "Plain text"].map((text) => new MenuItem({ text })) });
  // startsSection draws a line above an entry, which gives three groups: the actions, the filter
  // field and Delete.
  const menu = new Menu({
    items: [
      new MenuItem({ text: "Edit", icon: "vek-icon://edit" }),
      new MenuItem({ text: "Export as", icon: "vek-icon://download", submenu: formats }),
      new MenuItem({ text: "Approve", icon: "vek-icon://accept", enabled: false }),
      new MenuTextFieldItem({ label: "Filter", icon: "vek-icon://filter", value: "Bergen", startsSection: true }),
      new MenuItem({ text: "Delete", icon: "vek-icon://delete", startsSection: true }),
    ],
  });
  // Refers to the button before it is declared, which works because the body runs only on a press,
  // when the constant is set. The menu hangs from the button: its top edge goes to the button's
  // bottom edge, with a small gap.
  const press = () => menu.open(true, button, "begin top", "begin bottom", button, "0 4");
  // The type is written out because press and button refer to each other, and TypeScript can't
  // infer either from the other.
  const button: Button = new Button({ text: "Open menu", press, dependents: [menu] });
  return button;
}

function switcher(): SplitContainer {
  // The order matters: the buttons below choose a page by its index.
  const content = ["Twelve orders are open.", "Three invoices are due."].map((text) =>
    note(text).addStyleClass("vekUiSmallMargin"),
  );
  // Kept in a constant since it is needed twice, as the content of the container and by the
  // buttons that switch it.
  const pages = new ContentSwitcher({ animation: "ZoomIn", content });
  // The first button sets index 0 and shows the orders, the second sets index 1 and shows the
  // invoices. Both lists must stay in the same order and of the same length.
  const paneContent = ["Orders", "Invoices"].map(
    (text, index) => new Button({ text, type: "Transparent", width: "100%", press: () => pages.setActiveIndex(index) }),
  );
  return new SplitContainer({ showPane: true, paneContent, content: [pages] });
}

function shell(): Shell {
  // Not part of the visible content; it is a dependent of the shell and appears when the search
  // item opens it.
  const search = new ShellOverlay({
    title: "Search",
    header: new SearchField(),
    content: [note("Look for an order or a supplier.").addStyleClass("vekUiSmallMargin")],
  });
  // Reads the current state at each press and sets the opposite, so it works from either state. As
  // with the menu button, frame is assigned before anyone can press.
  const press = () => frame.setShowPane(!frame.getShowPane());
  const frame: Shell = new Shell({
    showPane: true,
    header: new Title({ text: "Meridian Works" }),
    headItems: [new ShellHeadItem({ icon: "vek-icon://menu-2", tooltip: "Navigation", press })],
    headEndItems: [
      new ShellHeadItem({ icon: "vek-icon://search", tooltip: "Search", press: () => search.open() }),
      new ShellHeadUserItem({ username: "Mara Lindqvist" }),
    ],
    dependents: [search],
    paneContent: [note("Purchasing").addStyleClass("vekUiSmallMargin")],
    content: [note("12 orders wait for approval.").addStyleClass("vekUiSmallMargin")],
  });
  return frame;
}

/**
 * Fills a calendar with three kinds of marked days, one blocked day and a selected range.
 */
function timeSheet(): Calendar {
  // An offset of 1 lets the week begin on Monday. The 26th is disabled and carries no mark.
  const calendar = new Calendar({
    currentDate: march(1),
    selectionMode: "MULTIPLE",
    firstDayOffset: 1,
    disabledDates: [march(26)],
    width: "min(100%, 24rem)",
  });
  // The type names must be the ones the legend explains: Type01 is approved, Type04 is waiting and
  // Type06 is rejected.
  calendar.toggleDatesType([1, 2, 3].map(march), "Type01", true);
  calendar.toggleDatesType([9, 17].map(march), "Type04", true);
  calendar.toggleDatesType([march(11)], "Type06", true);
  // The range from the 15th to the 18th includes the 17th, marked above, so one day is shown both
  // marked and selected.
  calendar.toggleDatesRangeSelection(march(15), march(18), true);
  return calendar;
}

/**
 * Builds a calendar of absences in which events of different rows fall on the same days.
 */
function teamLeave(): OverlapCalendar {
  // The row number says on which line an event is drawn, so two events of one person share it.
  // Days are March dates, with from and to both included.
  const leave = (row: number, name: string, from: number, to: number, type: string, typeName: string) =>
    new OverlapCalendarEvent({ row, name, startDay: march(from), endDay: march(to), type, typeName });
  // Rows 0 and 1 overlap on the 4th and 5th. Row 2 has two separate events, the first of them half
  // a day on the 2nd, which also falls in the time of row 0.
  const overlap = new OverlapCalendar({
    showOverlapIndicator: true,
    calendarEvents: [
      leave(0, "Ines Kovač", 1, 5, "01", "Holiday"),
      leave(1, "Rafael Okafor", 4, 9, "04", "Training"),
      leave(2, "Lena Brandt", 2, 2, "07", "").setHalfDay(true),
      leave(2, "Lena Brandt", 10, 12, "06", "Trade fair"),
    ],
  });
  // The month and the start of the week are set on the inner calendar; if there is none, the
  // optional call skips both settings.
  overlap.getCalendar()?.setCurrentDate(march(1)).setFirstDayOffset(1);
  return overlap;
}

/**
 * Changes the configuration before it creates a control, and the order matters: controls made
 * earlier could still read the old version. The replacement stays in place after the function
 * returns, so it also holds for what the page creates later.
 */
export default function extensions(): Sample[] {
  // The deprecated controls are drawn only for old apps.
  Configuration.current.getCompatibilityVersion = () => vek.util.Version("1.14");
  // Explains just the types that the time sheet uses, along with the general day states.
  const legend = new CalendarLegend({
    legendForType01: "Approved",
    legendForType04: "Waiting",
    legendForType06: "Rejected",
    legendForToday: "Today",
    legendForSelected: "Selected",
    legendForNormal: "Working day",
  });
  // The samples cover edge cases in small: the currencies differ in their decimals (two for EUR,
  // none for JPY, three for KWD), the circles take 3, 33, 63 and 93, and one progress bar goes
  // beyond 100. The window width is read here once, so resizing later doesn't change the months
  // per row.
  return [
    {
      title: "Menu and scan button",
      controls: [
        menuButton(),
        new BarcodeScannerButton(),
        new Button({ text: "Open barcode dialog", press: () => BarcodeScanner.scan() }),
      ],
    },
    { title: "Shell", layout: "edge", height: "10rem", controls: [shell()] },
    { title: "Side pane and content switcher", layout: "edge", height: "8rem", controls: [switcher()] },
    {
      title: "Amounts",
      controls: ["EUR", "JPY", "KWD"].map(
        (currency, at) => new Currency({ value: "12840.5", currency, useSymbol: at === 0 }),
      ),
    },
    { title: "Touch calendar", layout: "column", controls: [timeSheet(), legend] },
    {
      title: "Two months, for action",
      layout: "column",
      controls: [
        new Calendar({
          monthsToDisplay: 2,
          monthsPerRow: innerWidth < 600 ? 1 : 2,
          design: "Action",
          selectionMode: "RANGE",
        }),
      ],
    },
    { title: "Overlap calendar", layout: "column", controls: [teamLeave()] },
    {
      title: "Task circles and vertical progress",
      controls: [
        ...(["Gray", "Green", "Yellow", "Red"] as const).map(
          (color, at) => new TaskCircle({ color, value: 3 + at * 30 }),
        ),
        ...[15, 60, 100].map((percentage) => new VerticalProgressIndicator({ percentage })),
      ],
    },
    {
      title: "Deprecated",
      layout: "column",
      controls: [
        new ProgressIndicator({ percentValue: 40, displayValue: "40%" }),
        new ProgressIndicator({ percentValue: 130, displayValue: "130% of budget", barColor: "NEGATIVE" }),
        new TabContainer({
          selectedTab: 1,
          badgeNotes: 3,
          badgePeople: 12,
          contentInfo: note("Order PO-20391"),
          contentNotes: note("The pallets wait in Bergen until Monday."),
          contentAttachments: note("No attachments"),
          contentPeople: note("Ines Kovač"),
        }),
      ],
    },
  ];
}
