/*
 * Draws seven steps from a seed and carries them out with clicks and keys in a decision table on
 * the page. Beside the table it keeps a grid of the texts that should be there, and each step
 * changes both. After each step the grid is compared with what the model holds, so a text that
 * went astray is found right where it happened. The cell that is being written in is remembered
 * from step to step, because most habits go on from there.
 */
import type DecisionTable from "vek/rules/ui/DecisionTable";
import type DecisionTableCell from "vek/rules/ui/DecisionTableCell";
import type RuleSession from "vek/rules/ui/table/RuleSession";
import { userEvent } from "vitest/browser";
import withClipboard from "../../withClipboard";
import createDice from "../dice";

/**
 * Clicking and Tab stand here twice and so come up twice as often as the others. Without an open
 * cell, each habit turns into a click.
 */
const HABITS = ["clicks", "clicks", "goes on with Tab", "goes on with Tab", "scrolls away", "copies", "saves"] as const;
const TEXTS = ["5", "12", "no", "> 3", "order", "false", "7 7"];
/**
 * The steps and the way of Tab are reckoned with these, so the table needs at least seven rows,
 * and five columns.
 */
const [ROWS, COLUMNS] = [7, 5];

export interface Step {
  does: (typeof HABITS)[number];
  row: number;
  column: number;
  text: string;
}

export function drawSteps(seed: number): Step[] {
  const pick = createDice(seed);
  const [rows, columns] = [ROWS, COLUMNS].map((count) => [...Array(count).keys()]);
  return Array.from({ length: 7 }, () => ({
    does: pick(HABITS),
    row: pick(rows),
    column: pick(columns),
    text: pick(TEXTS),
  }));
}

const frame = () => new Promise(requestAnimationFrame);

/** A place in a node that can be pressed, from its middle on. */
function findSight(node: Element): { x: number; y: number } | undefined {
  const { left, top, width, height } = node.getBoundingClientRect();
  // In a node 100 wide and 20 high these are (50, 10), (75, 10) and (95, 10), measured from its
  // corner as the click wants them.
  const places = [0.5, 0.75, 0.95].map((share) => ({ x: width * share, y: height / 2 }));
  // The page is asked in coordinates of the window, hence left and top. If something else covers
  // all three places, the result is undefined.
  return places.find(({ x, y }) => node.contains(document.elementFromPoint(left + x, top + y)));
}

/**
 * Somebody writes in a decision table as in a spreadsheet, with a button that takes its time and without looking. What a
 * cell holds must be what was typed into it, and no other cell may have changed.
 */
export default class WritingWalk {
  private readonly story: string[] = [];
  private readonly wanted: string[][];
  /** The cell that he writes in. */
  private place?: [row: number, column: number];
  /**
   * Kept so that typing can go on while the service answers. It is awaited when the steps are
   * over.
   */
  private saving?: Promise<unknown>;

  /**
   * Edits left by an earlier walk at the same table are dropped first, or they would count as
   * wanted texts.
   */
  constructor(private readonly table: DecisionTable) {
    this.session.model.resetChanges();
    table.validate();
    this.wanted = this.read();
  }

  /** @returns The story, if it ends in a fault. */
  async take(steps: Step[]): Promise<string | undefined> {
    for (const step of steps) {
      this.story.push(await this.carryOut(step));
      // The cell is usually still open here, so typed text has to be in the model before anybody
      // leaves the cell.
      const fault = this.findFault();
      if (fault) return [...this.story, `* ${fault}`].join("\n  ");
    }
    await userEvent.keyboard("{Escape}");
    await this.saving;
    return undefined;
  }

  private async carryOut({ does, row, column, text }: Step): Promise<string> {
    const { place } = this;
    if (does === "goes on with Tab" && place) {
      // Cells are counted along the rows: from row 1, column 4 the next is 1 * 5 + 4 + 1 = 10,
      // which is row 2, column 0. After the last cell comes 35, and the step becomes a click.
      const next = place[0] * COLUMNS + place[1] + 1;
      if (next < ROWS * COLUMNS) {
        await userEvent.keyboard(`{Tab}${text}`);
        this.writes([Math.floor(next / COLUMNS), next % COLUMNS], text);
        return `goes on with Tab and types "${text}"`;
      }
    }
    if (does === "scrolls away" && place) {
      // Goes four rows on and begins again at the top: row 1 gives 5, and row 5 gives 2. The text
      // still belongs to the cell that was left open.
      await this.scrollTo((place[0] + 4) % ROWS);
      await userEvent.keyboard(text);
      this.writes(place, this.wanted[place[0]][place[1]] + text);
      return `scrolls away and types on: "${text}"`;
    }
    if (does === "saves" && place) {
      // Not awaited, so that the keys arrive while the save is under way.
      this.saving = this.session.model.submitChanges().completed;
      await userEvent.keyboard(text);
      this.writes(place, this.wanted[place[0]][place[1]] + text);
      return `saves and types on: "${text}"`;
    }
    if (does === "copies" && place) {
      await withClipboard(async () => {
        await userEvent.keyboard("{Escape}{Control>}c{/Control}");
        await this.click(row, column);
        await userEvent.keyboard("{Escape}{Control>}v{/Control}");
      });
      this.wanted[row][column] = this.wanted[place[0]][place[1]];
      // After Escape no cell is open, so the next step has to begin with a click.
      this.place = undefined;
      return `copies the cell into row ${row + 1}, column ${column + 1}`;
    }
    await this.click(row, column);
    // Selects what the cell holds, so the text replaces it and is not added to it.
    await userEvent.keyboard(`{Control>}a{/Control}${text}`);
    this.writes([row, column], text);
    return `clicks on row ${row + 1}, column ${column + 1}, and types "${text}"`;
  }

  private writes(place: [row: number, column: number], text: string): void {
    this.wanted[place[0]][place[1]] = text;
    this.place = place;
  }

  private async click(row: number, column: number): Promise<void> {
    // Has to come first, since the row is then looked up among those that the grid has at the
    // moment.
    await this.scrollTo(row);
    const shown = this.table._oGrid.getRows().find((each) => each.getIndex() === row);
    const cell = shown?._aCells[column] as DecisionTableCell;
    const node = cell.getDomRef() as Element;
    // The open cell reaches over those beside it.
    if (!findSight(node)) await userEvent.keyboard("{Escape}");
    // The place is looked for again, because Escape may have uncovered the node. The delay keeps
    // the button down for a while.
    await userEvent.click(node, { delay: 90, position: findSight(node) });
  }

  private async scrollTo(row: number): Promise<void> {
    const port = this.table._oGrid.getDomRef("port") as HTMLElement;
    port.scrollTop = row * this.table._oGrid._oViewport.rowHeight;
    // Gives the grid two frames to follow the new position before anybody looks for a row.
    for (let count = 0; count < 2; count++) await frame();
  }

  private findFault(): string | undefined {
    if (this.session.failure) return `though nobody else is there, he is told "${this.session.failure}"`;
    // A copied text gets the quotes that its column wants, and "7 712" can be a number.
    const bare = (text: string) => text.replace(/[' ]/g, "");
    const held = this.read();
    for (const [row, texts] of this.wanted.entries()) {
      // Both sides are stripped, so 'order' in quotes equals order, and "7 7" equals "77".
      const column = texts.findIndex((text, at) => bare(text) !== bare(held[row][at]));
      if (column >= 0)
        return `row ${row + 1}, column ${column + 1} holds "${held[row][column]}" in the place of "${texts[column]}"`;
    }
    return undefined;
  }

  private read(): string[][] {
    const { context, model } = this.session;
    const rows: string[] = context.getProperty("DecisionTable/DecisionTableRows");
    // Relies on the cells of a row being listed in the order of the columns, as the wanted texts
    // are found by index.
    return rows.map((row) =>
      model.getProperty(`/${row}/Cells`).map((cell: string) => model.getProperty(`/${cell}/Content`)),
    );
  }

  private get session(): RuleSession {
    return this.table._oSession as RuleSession;
  }
}
