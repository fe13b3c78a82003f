/*
 * Draws sixteen steps from a seed and plays them with two users, each with a model and a session
 * of their own, against one service. Each text that a user enters carries its own address and is
 * also kept in that user's entries. After a step that did something, run looks whether the texts
 * at the service and on the pages stand where they say. When the steps are over, both users save
 * in turns, and findLost goes through the entries for texts that have vanished. A fault comes back
 * as a string, and undefined means that there was none.
 */
import DeletedColumn from "vek/rules/ui/table/DeletedColumn";
import DeletedRows from "vek/rules/ui/table/DeletedRows";
import InsertedRows from "vek/rules/ui/table/InsertedRows";
import newRecords from "vek/rules/ui/table/newRecords";
import PastedCells, { type Cell } from "vek/rules/ui/table/PastedCells";
import RuleSession from "vek/rules/ui/table/RuleSession";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import Rules from "../../../../server/odata/services/rules/index.js";
import metadata from "../../../../server/odata/services/rules/metadata.xml?raw";
import { V2Service } from "../../../../server/odata/V2Service.js";
import clock from "../clock";
import createDice from "../dice";
import Network, { FAILURES, type Failure } from "../Network";
import tellStory from "../tellStory";
import TablePictures, { NAMES, type Picture } from "./TablePictures";

const ROOT = "/two-users/";
const RULE = "/Rules(Id='shipping',Version='1')";
/** Long enough for a change with all its requests. */
const MOMENT = 200;
/**
 * Repeats are weights: three of the 13 entries are edits, so an edit is drawn about three times as
 * often as a paste.
 */
const ACTIONS = [
  ...["edits", "edits", "edits", "pastes", "saves", "saves"],
  ...["inserts", "inserts a blank", "deletes", "adds a condition", "removes a condition", "takes back", "refreshes"],
] as const;

/**
 * Row and column count from zero and may lie beyond the table. An edit there is skipped, and an
 * insertion goes to the end.
 */
export interface Step {
  user: "Ann" | "Bob";
  does: (typeof ACTIONS)[number];
  row: number;
  column: number;
  failure?: Failure;
  /** The next step comes before the answers. */
  isHasty: boolean;
}

export function drawSteps(seed: number): Step[] {
  const pick = createDice(seed);
  // Some pairs of users work at the same few cells.
  const places = pick([
    [0, 1, 2, 3, 4],
    [0, 1, 1, 2],
  ]);
  // Each pick moves the dice on, so a pick that is added, left out or moved changes the steps that
  // a seed stands for.
  return Array.from({ length: 16 }, () => ({
    user: pick(["Ann", "Bob"]),
    does: pick(ACTIONS),
    row: pick(places),
    column: pick(places),
    failure: pick([undefined, undefined, undefined, undefined, ...FAILURES]),
    isHasty: pick([true, false, false, false]),
  }));
}

/** What a user has entered in a cell, and what stood there. */
interface Entry {
  text: string;
  /** The row at the service that the user saw there. */
  origin?: number;
  /**
   * As placeOf names it. Of a user's entries with the same place, findLost looks at the last one.
   */
  place: string;
  /**
   * Shows later that whoever replaced this text had it before him.
   */
  former: string;
  /**
   * Stays true once it is set, even if the text is overwritten or deleted afterwards.
   */
  wasStored?: boolean;
}

interface User {
  model: ODataModel;
  session: RuleSession;
  entries: Entry[];
  /** All that the page has said. */
  told: string[];
}

/**
 * Two users at one decision table. One column names the rows, and each text names the row and the column that it is for.
 * So all can see whether it has come there; and no text may vanish that its writer, or whoever has replaced it, was not
 * told of.
 */
export default class RuleWalk {
  private readonly network = new Network(ROOT);
  private readonly service = new Rules(ROOT, metadata);
  /**
   * Needs the service above, and fills its table with texts that carry their addresses before a
   * page reads them.
   */
  private readonly pictures = new TablePictures(this.service);
  private readonly users: Record<Step["user"], User>;
  readonly story: string[] = [];
  /**
   * Counts the steps that did something. The next number goes into texts, new names and new heads,
   * so they differ from step to step.
   */
  private count = 0;

  /** @returns The story, if it ends in a fault. */
  static take(steps: Step[]): Promise<string | undefined> {
    // The function gives each walk its own service, network and pages, so nothing is left over
    // from another list of steps.
    return tellStory(() => new RuleWalk(), steps);
  }

  private constructor() {
    this.network.connect(new V2Service(this.service, () => metadata), {
      onCarriedOut: () => this.noteStored(),
      onFailed() {},
    });
    const create = (): User => {
      const model = new ODataModel(ROOT, { defaultBindingMode: "TwoWay" });
      const user: User = { model, session: new RuleSession(model.getContext(RULE)), entries: [], told: [] };
      // Keeps what the session says at each end, since findLost asks for it only when the walk is
      // over.
      user.session.watch({ onStart() {}, onEnd: () => user.told.push(user.session.failure) });
      return user;
    };
    this.users = { Ann: create(), Bob: create() };
  }

  async run(steps: Step[]): Promise<string | undefined> {
    for (const { session } of Object.values(this.users)) session.read();
    await clock.pass(MOMENT);
    for (const step of steps) {
      const told = this.carryOut(step);
      // A step that could do nothing leaves no line in the story and lets no time pass.
      if (!told) continue;
      this.story.push(`${step.user} ${told}${step.failure ? `; a request ${step.failure}` : ""}`);
      // After a hasty step 1 goes by instead of 200, so the next step can meet requests that are
      // still open.
      await clock.pass(step.isHasty ? 1 : MOMENT);
      const fault = this.look();
      if (fault) return fault;
    }
    // The rounds below are for saving what still waits, so no failure is asked for any more.
    this.network.failNext();
    // What was refused can be saved once the page has told of it.
    for (let round = 0; round < 4; round++) {
      // In each turn the clock runs three times: before reading, after it, and after saving. Four
      // rounds for two users make 24 times 200, which is 4800.
      for (const { model, session } of Object.values(this.users)) {
        await clock.pass(MOMENT);
        if (!session.isRead) session.read();
        await clock.pass(MOMENT);
        model.submitChanges();
        await clock.pass(MOMENT);
        const fault = this.look();
        if (fault) return fault;
      }
    }
    // Comes last, when texts that were merely waiting have had their chance to be saved.
    return this.findLost();
  }

  private carryOut({ user: name, does, row, column, failure }: Step): string | undefined {
    const { model, session } = this.users[name];
    // While the session is busy its user can do nothing, so the step is dropped.
    if (session.isBusy) return undefined;
    if (!session.isRead) {
      session.read();
      return "has the rule read again";
    }
    // The page before the step: the edits find their cells in it, and taking back is compared with
    // it.
    const shown = this.pictures.ofPage(session);
    // In the same order as the rows of the picture, so one index serves both.
    const keys: string[] = session.context.getProperty("DecisionTable/DecisionTableRows") ?? [];
    // Counts from one and goes no further than behind the last row: with 3 rows, row 1 gives 2,
    // and row 4 gives 3 + 1 = 4.
    const place = Math.min(row, keys.length) + 1;
    const number = this.count + 1;
    const ways: Record<Step["does"], () => string | undefined> = {
      edits: () => {
        const [text] = this.enter(name, shown, [[row, column]]);
        return text && `enters ${text}`;
      },
      pastes: () => {
        // Two by two cells: row 1 and column 2 give [1, 2], [1, 3], [2, 2] and [2, 3]. Those
        // beyond the edge are left out by enter.
        const block = [row, row + 1].flatMap((down) => [column, column + 1].map((along) => [down, along]));
        const texts = this.enter(name, shown, block, true);
        return texts.length ? `pastes ${texts.join(", ")}` : undefined;
      },
      inserts: () => {
        // The key is a column number that counts from one: if the names stand at index 0, the new
        // name goes under key 1.
        const contents = { [shown.heads.indexOf(NAMES) + 1]: `new${number}` };
        session.add(() => this.insert(session, place, contents));
        return `inserts "new${number}" as row ${place}`;
      },
      "inserts a blank": () => {
        session.add(() => this.insert(session, place));
        return `inserts a blank row ${place}`;
      },
      deletes: () => {
        if (!shown.rows[row]) return undefined;
        session.change(() => DeletedRows.remove(session, [keys[row]]));
        return `deletes row ${row + 1}, "${shown.rows[row].name}"`;
      },
      "adds a condition": () => {
        // Columns 0, 2 and 4 give 1, and columns 1 and 3 give 2, so the new condition comes first
        // or second.
        const at = (column % 2) + 1;
        session.change(() => {
          newRecords.createCondition(session, at, { Expression: `head${number}` });
          newRecords.createCellsOfColumn(session, at);
        });
        return `adds the condition "head${number}" as column ${at}`;
      },
      "removes a condition": () => {
        const key: string = session.context.getProperty("DecisionTable/DecisionTableColumns")?.[column];
        const head = shown.heads[column];
        // The column of names has to stay because the addresses are built on it, and a result
        // column is not a condition.
        if (!key || head === NAMES || model.getProperty(`/${key}/Type`) !== "CONDITION") return undefined;
        session.change(() => DeletedColumn.remove(session, model.getContext(`/${key}`)));
        return `removes the condition "${head}"`;
      },
      "takes back": () => {
        const { undo } = session.seen;
        if (!undo) return undefined;
        const { text } = undo;
        session.takeBack();
        // An edit leaves rows and columns where they are, which noteChanges needs to compare both
        // pictures cell by cell.
        if (undo.isEdit) this.noteChanges(name, shown);
        return `takes back: ${text}`;
      },
      saves: () => {
        model.submitChanges();
        return "saves";
      },
      refreshes: () => {
        model.refresh(true);
        return "refreshes the page";
      },
    };
    // Has to come before the step acts, so that it is in place for a request that the step sends
    // at once.
    this.network.failNext(failure);
    const told = ways[does]();
    if (told) this.count++;
    return told;
  }

  /**
   * Called from within session.add. The row is made for the columns that the session has at that
   * moment, and contents holds the texts it starts with.
   */
  private insert(session: RuleSession, place: number, contents = {}): InsertedRows {
    const columnIds = session.columns.map(({ Id }) => Id);
    newRecords.createRow(session, place, columnIds, contents);
    return new InsertedRows(place);
  }

  /** @returns The texts in those of the cells that are there, but for names. */
  private enter(name: Step["user"], { heads, rows }: Picture, places: number[][], isPaste = false): string[] {
    const { session, entries } = this.users[name];
    const pasted: Cell[] = [];
    for (const [row, column] of places) {
      const [to, head] = [rows[row], heads[column]];
      // Passes over cells that are not there. Names are left alone too, since a new name would
      // make the addresses in its row wrong.
      if (!to?.cells[column] || head === NAMES) continue;
      const text = `${name}${this.count + 1}${pasted.length ? `+${pasted.length}` : ""}@${to.name}.${head}`;
      const former = to.texts[column];
      entries.push({ text, origin: to.origin, place: this.pictures.placeOf(to, head), former });
      session.model.setProperty(`/${to.cells[column]}/Content`, text);
      pasted.push({ row: row + 1, column: column + 1, former, entry: text });
    }
    // The cells are already written here. The session gets them as one paste, with rows and
    // columns that count from one.
    if (isPaste && pasted.length) session.offer(new PastedCells(pasted));
    return pasted.map(({ entry }) => `"${entry}"`);
  }

  /** What the user has put back in cells counts as entered there. */
  private noteChanges(name: Step["user"], before: Picture): void {
    const { session, entries } = this.users[name];
    const after = this.pictures.ofPage(session);
    for (const [at, row] of after.rows.entries()) {
      for (const [column, text] of row.texts.entries()) {
        const former = before.rows[at].texts[column];
        if (text === former) continue;
        const place = this.pictures.placeOf(row, after.heads[column]);
        // What nothing waits for is again what the service had.
        const isEntry = session.model.mChangedEntities[row.cells[column]];
        // An empty text takes the place over from the earlier entry, and findLost then asks for
        // nothing there.
        entries.push({ text: isEntry ? text : "", origin: row.origin, place, former });
      }
    }
  }

  /** Whether each text is in its row and column, at the service and on the pages. */
  private look(): string | undefined {
    const stored = this.pictures.ofService();
    const names = stored.rows.map(({ name }) => name).filter(Boolean);
    // Finds a name that comes again: in a, b, a the one at index 2 has its first index at 0. Rows
    // of the same name would share their addresses.
    const double = names.find((name, at) => names.indexOf(name) !== at);
    if (double) return `the service has "${double}" twice`;
    const sessions = Object.values(this.users).map(({ session }) => session);
    // A page that is busy or not read is left out of this look. The service is looked at each
    // time.
    const shown = sessions.filter(({ isBusy, isRead }) => !isBusy && isRead);
    for (const { heads, rows } of [stored, ...shown.map((session) => this.pictures.ofPage(session))]) {
      for (const row of rows) {
        const foreign = row.texts.find(
          (text, at) => text && heads[at] !== NAMES && !this.belongs(text, row, heads[at]),
        );
        if (foreign) return `"${foreign}" stands in "${row.name}.${heads[row.texts.indexOf(foreign)]}"`;
      }
    }
    return undefined;
  }

  /** Rows without a name are told apart by what the user saw. One that was put back is another one by then. */
  private belongs(text: string, { name, origin }: Picture["rows"][number], head: string): boolean {
    if (!text.endsWith(`@${name}.${head}`)) return false;
    // The latest entry counts, because a text that was put back into a cell is entered again,
    // perhaps with another origin.
    const entry = Object.values(this.users)
      .flatMap(({ entries }) => entries)
      .findLast((each) => each.text === text);
    // With a name the ending has settled it. Without one, the text must be in the row where it was
    // entered, unless that row is gone from the service.
    return !!name || !entry || entry.origin === origin || !this.pictures.isThere(entry.origin);
  }

  /** A row can be deleted right after its texts have been saved. */
  private noteStored(): () => void {
    // New rows get their origin while the service still has them, so that rows on a page can be
    // traced to it later.
    this.pictures.note();
    const texts = new Set(this.service.sets.DecisionTableRowCells.map(({ Content }: { Content: string }) => Content));
    for (const { entries } of Object.values(this.users)) {
      for (const entry of entries) entry.wasStored ||= texts.has(entry.text);
    }
    return () => {};
  }

  private findLost(): string | undefined {
    const { heads, rows } = this.pictures.ofService();
    const texts = rows.flatMap((row) => row.texts);
    const places = new Set(rows.flatMap((row) => heads.map((head) => this.pictures.placeOf(row, head))));
    for (const user of Object.values(this.users)) {
      // Later entries replace earlier ones in the map: who writes over his own text needs no word
      // about it.
      const last = new Map(user.entries.map((entry) => [entry.place, entry]));
      for (const { text, place, wasStored } of last.values()) {
        // This excuses a missing text by itself, even one that was never stored.
        const isTold = user.session.seen.lostTexts.some((lost) => lost.includes(text));
        // The other user, if something that he entered at this place has reached the service.
        const successor = Object.values(this.users)
          .filter((other) => other !== user)
          .find(({ entries }) => entries.some((each) => each.place === place && each.wasStored));
        const isSeen =
          successor?.told.some((said) => said.includes(text)) ||
          successor?.entries.some(({ former }) => former === text);
        // A text that was stored may be missing if its successor has seen it, or if its row or
        // column is gone. One that was never stored may be missing only if its writer was told.
        if (text && !texts.includes(text) && !isTold && !(wasStored && (isSeen || !places.has(place)))) {
          return `"${text}" is lost without a word`;
        }
      }
    }
    return undefined;
  }

  /**
   * The sessions go before the models that they work on, and the clock runs before and after, so
   * that what is under way can end before the network closes.
   */
  async end(): Promise<void> {
    await clock.pass(MOMENT);
    for (const { model, session } of Object.values(this.users)) {
      session.destroy();
      model.destroy();
    }
    await clock.pass(MOMENT);
    this.network.close();
  }
}
