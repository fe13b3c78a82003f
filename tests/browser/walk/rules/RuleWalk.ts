import DeletedRows from "vek/rules/ui/table/DeletedRows";
import InsertedRow from "vek/rules/ui/table/InsertedRow";
import newRecords from "vek/rules/ui/table/newRecords";
import RuleSession from "vek/rules/ui/table/RuleSession";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import Rules from "../../../../server/odata/services/rules/index.js";
import metadata from "../../../../server/odata/services/rules/metadata.xml?raw";
import { V2Service } from "../../../../server/odata/V2Service.js";
import clock from "../clock";
import createDice from "../dice";
import Network, { FAILURES, type Failure } from "../Network";

const ROOT = "/two-users/";
const RULE = "/Rules(Id='shipping',Version='1')";
/** Long enough for a change with all its requests. */
const MOMENT = 200;
const ACTIONS = ["edits", "edits", "edits", "saves", "saves", "inserts", "deletes", "takes back", "refreshes"] as const;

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
  return Array.from({ length: 14 }, () => ({
    user: pick(["Ann", "Bob"]),
    does: pick(ACTIONS),
    row: pick([0, 1, 2, 3, 4]),
    column: pick([2, 3, 4]),
    failure: pick([undefined, undefined, undefined, undefined, ...FAILURES]),
    isHasty: pick([true, false, false, false]),
  }));
}

/** What a user has entered in a cell, and what stood there. */
interface Entry {
  text: string;
  place: string;
  former: string;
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
 * Two users at one decision table. The first cell of a row names it, and each text names the row that it is for. So all
 * can see whether it has come there; and no text may vanish that its writer, or whoever has replaced it, was not told of.
 */
export default class RuleWalk {
  private readonly network = new Network(ROOT);
  private readonly service = new Rules(ROOT, metadata);
  private readonly users: Record<Step["user"], User>;
  private readonly story: string[] = [];
  private count = 0;

  /** @returns The story, if it ends in a fault. */
  static async take(steps: Step[]): Promise<string | undefined> {
    clock.start();
    const walk = new RuleWalk();
    try {
      const fault = await walk.run(steps);
      return fault && [...walk.story, `* ${fault}`].join("\n  ");
    } finally {
      await walk.end();
      clock.stop();
    }
  }

  private constructor() {
    for (const cell of this.cells)
      cell.Content = cell.ColId === 1 ? `row${cell.RowId}` : `${cell.ColId}@row${cell.RowId}`;
    this.network.connect(new V2Service(this.service, () => metadata), {
      onCarriedOut: () => this.noteStored(),
      onFailed() {},
    });
    const create = (): User => {
      const model = new ODataModel(ROOT, { defaultBindingMode: "TwoWay" });
      const user: User = { model, session: new RuleSession(model.getContext(RULE)), entries: [], told: [] };
      user.session.watch({ onStart() {}, onEnd: () => user.told.push(user.session.failure) });
      return user;
    };
    this.users = { Ann: create(), Bob: create() };
  }

  // biome-ignore lint/suspicious/noExplicitAny: records of a service.
  private get cells(): any[] {
    return this.service.sets.DecisionTableRowCells.filter(({ RuleId }: { RuleId: string }) => RuleId === "shipping");
  }

  private async run(steps: Step[]): Promise<string | undefined> {
    for (const { session } of Object.values(this.users)) session.read();
    await clock.pass(MOMENT);
    for (const step of steps) {
      const told = this.carryOut(step);
      if (!told) continue;
      this.story.push(`${step.user} ${told}${step.failure ? `; a request ${step.failure}` : ""}`);
      await clock.pass(step.isHasty ? 1 : MOMENT);
      const fault = this.look();
      if (fault) return fault;
    }
    this.network.failNext();
    // What was refused can be saved once the page has told of it.
    for (let round = 0; round < 4; round++) {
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
    return this.findLost();
  }

  private carryOut({ user: name, does, row, column, failure }: Step): string | undefined {
    const { model, session, entries } = this.users[name];
    if (session.isBusy) return undefined;
    if (!session.isRead) {
      session.read();
      return "has the rule read again";
    }
    const keys: string[] = session.context.getProperty("DecisionTable/DecisionTableRows") ?? [];
    const cells: string[] = keys[row] ? model.getProperty(`/${keys[row]}/Cells`) : [];
    const textOf = (at: number): string => model.getProperty(`/${cells[at - 1]}/Content`);
    const rowName = cells.length ? textOf(1) : "";
    if (["edits", "deletes"].includes(does) && !rowName) return undefined;
    if (does === "takes back" && !session.undo) return undefined;
    this.network.failNext(failure);
    const number = ++this.count;
    switch (does) {
      case "edits": {
        const text = `${name}${number}@${rowName}`;
        entries.push({ text, place: `${rowName}/${column}`, former: textOf(column) });
        model.setProperty(`/${cells[column - 1]}/Content`, text);
        return `enters "${text}" in column ${column}`;
      }
      case "inserts": {
        const place = Math.min(row, keys.length) + 1;
        session.change(() => {
          newRecords.createRow(session, place, [1, 2, 3, 4], { 1: `new${number}` });
          return new InsertedRow(place);
        });
        return `inserts "new${number}" as row ${place}`;
      }
      case "deletes":
        session.change(() => DeletedRows.remove(session, [keys[row]]));
        return `deletes "${rowName}"`;
      case "takes back":
        session.takeBack();
        return `takes back: ${session.undo?.text}`;
      case "saves":
        model.submitChanges();
        return "saves";
      default:
        model.refresh(true);
        return "refreshes the page";
    }
  }

  /** Whether each text is in its row, at the service and on the pages. */
  private look(): string | undefined {
    const rowIds = [...new Set<number>(this.cells.map(({ RowId }) => RowId))];
    const textsIn = (row: number) => this.cells.filter(({ RowId }) => RowId === row).sort((a, b) => a.ColId - b.ColId);
    const stored = rowIds.map((row) => textsIn(row).map(({ Content }): string => Content));
    const names = stored.map(([name]) => name);
    const double = names.find((name, at) => names.indexOf(name) !== at);
    if (double) return `the service has "${double}" twice`;
    const shown = Object.values(this.users).flatMap(({ model, session }) => {
      const keys: string[] = session.context.getProperty("DecisionTable/DecisionTableRows") ?? [];
      const read = (path: string) => model.getProperty(`/${path}`);
      return session.isBusy || !session.isRead
        ? []
        : keys.map((key) => (read(`${key}/Cells`) ?? []).map((cell: string) => read(`${cell}/Content`)));
    });
    for (const [name, ...texts] of [...stored, ...shown]) {
      const foreign = texts.find((text: string) => text && !text.endsWith(`@${name}`));
      if (foreign) return `"${foreign}" stands in "${name}"`;
    }
    return undefined;
  }

  /** A row can be deleted right after its texts have been saved. */
  private noteStored(): () => void {
    const texts = new Set(this.cells.map(({ Content }) => Content));
    for (const { entries } of Object.values(this.users)) {
      for (const entry of entries) entry.wasStored ||= texts.has(entry.text);
    }
    return () => {};
  }

  private findLost(): string | undefined {
    const texts = this.cells.map(({ Content }) => Content);
    for (const user of Object.values(this.users)) {
      const last = new Map(user.entries.map((entry) => [entry.place, entry]));
      for (const { text, place, wasStored } of last.values()) {
        const isTold = user.session.lostTexts.some((lost) => lost.includes(text));
        const successor = Object.values(this.users)
          .filter((other) => other !== user)
          .find(({ entries }) => entries.some((each) => each.place === place && each.wasStored));
        const isSeen =
          successor?.told.some((said) => said.includes(text)) ||
          successor?.entries.some(({ former }) => former === text);
        const isRowThere = texts.includes(place.split("/")[0]);
        if (!texts.includes(text) && !isTold && !(wasStored && (isSeen || !isRowThere))) {
          return `"${text}" is lost without a word`;
        }
      }
    }
    return undefined;
  }

  private async end(): Promise<void> {
    await clock.pass(MOMENT);
    for (const { model, session } of Object.values(this.users)) {
      session.destroy();
      model.destroy();
    }
    await clock.pass(MOMENT);
    this.network.close();
  }
}
