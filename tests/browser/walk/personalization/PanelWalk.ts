/*
 * Opens a personalization dialog with a columns panel and a chart panel again and again, and
 * checks that it shows what the last answer has left. The decisions live in the panels' own items
 * or in a JSON model, depending on the keeper. OK and Cancel set what is meant, and each opening
 * compares the rows with it and notes them for a later Cancel. The first fault, be it a wrong row
 * or an error, ends the walk with its story.
 */
import type ColumnListItem from "vek/m/ColumnListItem";
import P13nColumnsItem from "vek/m/P13nColumnsItem";
import P13nColumnsPanel from "vek/m/P13nColumnsPanel";
import P13nDialog from "vek/m/P13nDialog";
import P13nDimMeasureItem from "vek/m/P13nDimMeasureItem";
import P13nDimMeasurePanel from "vek/m/P13nDimMeasurePanel";
import P13nItem from "vek/m/P13nItem";
import type Text from "vek/m/Text";
import JSONModel from "vek/ui/model/json/JSONModel";
import clock from "../clock";
import user from "../user";
import type { Step } from "./steps";

/** Long enough for the dialog to open or close. */
const MOMENT = 400;

/** Where the app keeps what the user has decided. */
export const KEEPERS = ["the panels", "a model"] as const;

/** What the panels begin with, and go back to at a reset. */
const DECISIONS = () => ({
  columns: [
    { columnKey: "City", visible: true, index: 0 },
    { columnKey: "Age", visible: false },
  ],
  fields: [{ columnKey: "Sum", visible: true, index: 0, role: "axis1" }],
});

/**
 * A row as short text: "City+" when selected, "City" when not.
 */
const row = (item: ColumnListItem) => `${(item.getCells()[0] as Text).getText()}${item.getSelected() ? "+" : ""}`;

/** A user who opens a personalization again and again, and means what he answers. */
export default class PanelWalk {
  private readonly model = new JSONModel(DECISIONS());
  /**
   * The plus marks what is visible from the start and is cut off from key and text.
   */
  private readonly columns = new P13nColumnsPanel({
    items: ["Name+", "Age+", "City", "Team", "Zip+"].map((given) => {
      const text = given.replace("+", "");
      return new P13nItem({ columnKey: text, text, visible: text !== given });
    }),
  });
  /**
   * The pattern finds "um" in "Sum" and the "A" of "Average", which become measures; "Year" and
   * "Place" match nothing and become dimensions.
   */
  private readonly chart = new P13nDimMeasurePanel({
    chartTypeKey: "bar",
    items: ["Sum", "Year", "Average", "Place"].map(
      (text) =>
        new P13nItem({ columnKey: text, text, aggregationRole: /[a-z]m|A/.test(text) ? "Measure" : "Dimension" }),
    ),
  });
  private readonly dialog: P13nDialog;
  private readonly story: string[] = [];
  /** What the last answer has left. */
  private meant?: string[];
  private seenAtOpening: string[] = [];
  private fault?: string;

  /** Takes the steps until an answer isn't taken at its word. @returns The story that led there. */
  static async take(keeper: (typeof KEEPERS)[number], steps: Step[]): Promise<string | undefined> {
    clock.start();
    const walk = new PanelWalk(keeper);
    try {
      return await walk.run(steps);
    } finally {
      walk.dialog.destroy();
      walk.model.destroy();
      // Time goes on once more after the dialog is destroyed, so that what is still due can happen
      // before the clock stops.
      await clock.pass(1000);
      clock.stop();
    }
  }

  private constructor(private readonly keeper: (typeof KEEPERS)[number]) {
    const { chart, columns } = this;
    if (keeper === "a model") this.bind();
    else this.addDecisions();
    this.dialog = new P13nDialog({
      panels: [columns, chart],
      showReset: true,
      reset: () => {
        // DECISIONS() makes new objects on each call, so changes made to the model's data can't
        // leak into a reset.
        if (keeper === "a model") return void this.model.setData(DECISIONS());
        // The old items have to go first, or the added ones would stand beside them with the same
        // keys.
        columns.destroyColumnsItems();
        chart.destroyDimMeasureItems();
        this.addDecisions();
      },
      // Cancel means the rows as they were at this opening, whatever has been changed since.
      cancel: () => (this.meant = this.seenAtOpening),
      ok: (event) => {
        this.meant = this.look();
        const { tableItems } = event.getParameter("payload").columns as { tableItems: Record<string, unknown>[] };
        const given = tableItems.map(({ columnKey, visible }) => `${columnKey}${visible ? "+" : ""}`);
        const shown = columns._getRows().map(row);
        // As strings, both lists are compared with their order: "City+,Name" isn't "Name,City+".
        if (String(given) !== String(shown)) this.fault = `OK gives ${given}, not ${shown}`;
      },
    });
  }

  private addDecisions(): void {
    const { columns, fields } = DECISIONS();
    for (const one of columns) this.columns.addColumnsItem(new P13nColumnsItem(one));
    for (const one of fields) this.chart.addDimMeasureItem(new P13nDimMeasureItem(one));
  }

  private bind(): void {
    const members = { columnKey: "{columnKey}", visible: "{visible}", index: "{index}" } as const;
    const [item, field] = [new P13nColumnsItem(members), new P13nDimMeasureItem({ ...members, role: "{role}" })];
    this.columns.setModel(this.model).bindColumnsItems({ path: "/columns", template: item, templateShareable: false });
    this.chart.setModel(this.model).bindDimMeasureItems({ path: "/fields", template: field, templateShareable: false });
    // With bound items, the app itself has to add a new one to the model. Setting a new array also
    // updates the binding, which a push into the old one wouldn't do.
    this.columns.attachAddColumnsItem((event) => {
      const made: P13nColumnsItem = event.getParameter("newItem");
      const entry = { columnKey: made.getColumnKey(), visible: made.getVisible(), index: made.getIndex() };
      this.model.setProperty("/columns", [...this.model.getProperty("/columns"), entry]);
    });
  }

  private async run(steps: Step[]): Promise<string | undefined> {
    // Closes the dialog if the drawn steps have left it open, then opens it twice, so that the
    // last answer and one more OK are checked as well.
    const end: Step[] = [
      { do: "leave by", way: "Cancel" },
      { do: "open" },
      { do: "leave by", way: "OK" },
      { do: "open" },
    ];
    for (const step of [...steps, ...end]) {
      try {
        const told = this.carryOut(step);
        // A step that finds nothing to act on isn't told and takes no time.
        if (!told) continue;
        this.story.push(told);
        // A hasty step leaves a single millisecond before the next one. Opening and leaving get
        // the full moment regardless, since the dialog has to be done with it.
        await clock.pass(step.isHasty && step.do !== "open" && step.do !== "leave by" ? 1 : MOMENT);
        await this.answer();
        if (step.do === "open") this.compare();
      } catch (error) {
        // An error is a fault too, so that the story before it isn't lost; an earlier fault is
        // kept.
        this.fault ??= (error as Error).stack ?? String(error);
      }
      if (this.fault) return [...this.story, `* ${this.fault}`].join("\n  ");
    }
    return undefined;
  }

  /** "OK" can ask back, and nobody gets past that question. */
  private async answer(): Promise<void> {
    const button = document.querySelector(".vekMMessageBox button");
    if (!button) return;
    user.click(button);
    this.story.push(`"${button.textContent}" is the answer to a question`);
    await clock.pass(MOMENT);
  }

  private carryOut(step: Step): string | undefined {
    const { dialog } = this;
    if (step.do === "open") {
      if (dialog.isOpen()) return undefined;
      dialog.open();
      return "the personalization is opened";
    }
    if (!dialog.isOpen()) return undefined;
    // Finds what a user could press: visible, enabled, and with exactly this text or, as for a
    // button with just an icon, this title.
    const find = (selector: string, text: string) =>
      [...(dialog.getDomRef() as Element).querySelectorAll<HTMLElement>(selector)].find(
        (node) => node.checkVisibility() && !node.matches(":disabled") && [node.textContent, node.title].includes(text),
      );
    const press = (node?: Element | null) => {
      if (node) user.click(node);
      return Boolean(node);
    };
    switch (step.do) {
      case "show":
        return press(find("[role=radio]", step.panel)) ? `"${step.panel}" are shown` : undefined;
      case "tick":
      case "mark": {
        const panel = [this.columns, this.chart].find((one) => one.getVisible());
        // Counts within the panel that is shown. A row past its last one gives undefined, and the
        // step does nothing.
        const item = panel?._oTable.getVisibleItems()[step.row] as ColumnListItem | undefined;
        const node = step.do === "tick" ? item?.getModeControl()?.getDomRef() : item?.getCells()[0].getDomRef();
        // The row is read after the press, so the story tells the new state: ticking "Age" gives
        // "Age+ is ticked".
        return press(node) ? `${item && row(item)} is ${step.do}ed` : undefined;
      }
      case "press":
        return press(find("button", step.button)) ? `"${step.button}" is pressed` : undefined;
      case "leave by":
        if (step.way === "Escape") user.press("Escape");
        else press(find("button", step.way));
        return `it is left by ${step.way}`;
    }
  }

  /** The rows of both panels. */
  private look(): string[] {
    // One string for each panel, in the order of the rows, with those that a filter hides.
    return [this.columns, this.chart].map(({ _oTable }) => (_oTable.getItems() as ColumnListItem[]).map(row).join(" "));
  }

  private compare(): void {
    const seen = this.look();
    // Before the first answer nothing is meant yet, so the first opening just notes its rows.
    if (this.meant && String(seen) !== String(this.meant)) this.fault = `it shows ${seen}, not ${this.meant}`;
    this.seenAtOpening = seen;
  }
}
