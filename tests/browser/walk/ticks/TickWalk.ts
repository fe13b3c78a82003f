import type Context from "vek/ui/model/Context";
import Filter from "vek/ui/model/Filter";
import Sorter from "vek/ui/model/Sorter";
import { type Backend, ROOT } from "../backends";
import clock from "../clock";
import Network from "../Network";
import Page, { type Control, type Shown } from "../Page";
import user from "../user";
import { KEYS, type Step } from "./steps";

const MOMENT = 30;
/** A record whose name begins so is closed, and not listed any more. Digits come before letters, however they are compared. */
const CLOSED = "0 closed";

export interface Scene {
  create(): Backend;
  control: Control;
  /** What the app replaces when it searches: all conditions, or just the search. */
  filterType: "Application" | "Control";
}

/** Somebody ticks records on many pages and has the app act on them, while a colleague closes some. */
export default class TickWalk {
  readonly story: string[] = [];
  private readonly faults: string[] = [];
  private readonly network = new Network(ROOT);
  private readonly backend: Backend;
  private readonly page: Page;
  private ticked = new Set<string>();
  /** What the app is deleting: whether that succeeds is told by an answer. */
  private readonly doubtful = new Set<string>();
  /** Their ticks can come back: the service refuses to delete unseen what a colleague has renamed, and pages may pass over one. */
  private readonly returning = new Set<string>();
  /** Other rows, or another order, have been asked for, and may have yet to come. */
  private isArranging = false;
  /** Since the rows were read, a colleague has added or closed some: pages that are read now may pass over one. */
  private mayMiss = false;
  /** By the box that ticks all rows of a grid, of which some have yet to be read. */
  private isTickingAll = false;
  private above?: string;
  private last = Number(KEYS.at(-1));

  constructor(private readonly scene: Scene) {
    const backend = scene.create();
    this.backend = { ...backend, rows: { ...backend.rows, filters: [isOpen(backend)] } as Backend["rows"] };
    for (const key of KEYS.slice(backend.read().length)) this.insert(key);
    if (backend.service) this.network.connect(backend.service, { onCarriedOut: () => () => {}, onFailed() {} });
    this.page = new Page(this.backend, scene.control);
  }

  async run(steps: Step[]): Promise<string | undefined> {
    await clock.pass(100);
    if (!this.rows().length) return "the table is empty";
    for (const step of steps) {
      const told = this.carryOut(step);
      if (!told) continue;
      this.story.push(told + (step.isHasty ? ", and at once:" : ""));
      await clock.pass(step.isHasty ? 1 : MOMENT);
      if (!step.isHasty) this.look();
      if (this.faults.length) return this.faults[0];
    }
    await this.readAll();
    return this.faults[0];
  }

  private carryOut(step: Step): string | undefined {
    const { backend, network, page } = this;
    switch (step.do) {
      case "tick": {
        const rows = this.rows();
        const row = rows[step.place % rows.length];
        if (!row?.tickBox) return undefined;
        // Who has asked a grid for others doesn't mean its former rows.
        if (!page.isOutdated) this.ticks(row.key, !row.isTicked);
        user.click(row.tickBox);
        return `record ${row.key} is ${row.isTicked ? "unticked" : "ticked"}`;
      }
      case "tick all":
        return this.tickAll();
      case "go on":
        page.scroll(step.row);
        // Where pages from before and after that meet, nobody can tell a record that has been sorted away from a closed one.
        if (this.mayMiss) for (const key of this.returning) this.ticked.delete(key);
        return page.isGrid ? `the grid is scrolled to row ${step.row + 1}` : "more rows are asked for";
      case "act":
        return this.act(step.by);
      case "search":
        this.above = step.above;
        this.isArranging = true;
        this.search();
        return step.above ? `a search finds those above ${step.above}` : "the search is taken away";
      case "sort":
        this.isArranging = true;
        page.binding.sort(new Sorter(backend.members[step.member], step.descending));
        return `the rows are sorted by field ${step.member + 1}, ${step.descending ? "descending" : "ascending"}`;
      case "refresh":
        this.refresh();
        this.mayMiss = false;
        return "the app refreshes the model";
      case "close":
        if (!this.isListed(step.key)) return undefined;
        backend.change(step.key, 0, `${CLOSED} ${step.key}`);
        this.mayMiss = true;
        return `a colleague closes record ${step.key}`;
      case "remove":
        if (!this.isListed(step.key)) return undefined;
        backend.remove(step.key);
        this.mayMiss = true;
        return `a colleague deletes record ${step.key}`;
      case "rename":
        if (!this.isListed(step.key)) return undefined;
        backend.change(step.key, step.member, `${step.letter}${step.key}`);
        this.returning.add(step.key);
        if (this.isInDoubt(step.key)) this.ticked.delete(step.key);
        this.mayMiss = true;
        return `a colleague gives field ${step.member + 1} of record ${step.key} the value ${step.letter}${step.key}`;
      case "insert":
        this.insert(String(++this.last));
        this.mayMiss = true;
        return `a colleague adds record ${this.last}`;
      case "slow down":
        network.slowDown();
        return "from now on answers wait";
      case "speed up":
        network.speedUp();
        return "all answers arrive";
      case "deliver":
        if (!network.isBusy) return undefined;
        network.deliver(step.which);
        return `the ${step.which} waiting answer arrives`;
      case "fail":
        network.failNext(step.failure);
        return `the next request ${step.failure}`;
    }
  }

  private ticks(key: string, isTicked: boolean): void {
    if (isTicked && !this.isInDoubt(key)) this.ticked.add(key);
    else this.ticked.delete(key);
  }

  /** Of what a colleague has renamed behind a search, nobody can tell whether it still belongs to the list. It may come back unticked. */
  private isInDoubt(key: string): boolean {
    return !!this.above && key <= this.above && this.returning.has(key);
  }

  private tickAll(): string | undefined {
    const { backend, isArranging, page } = this;
    const box = page.allTicker;
    const rows = this.rows();
    if (!box || !rows.length) return undefined;
    const isAny = box.ariaChecked !== "false";
    const isOutdated = page.isGrid ? page.isOutdated : isArranging && backend.service;
    user.click(box);
    const told = "the box for all rows is clicked";
    // The rows on show aren't those that were asked for last.
    if (isOutdated) return told;
    const takesBack = page.isGrid ? isAny : rows.every(({ isTicked }) => isTicked);
    if (takesBack && (page.isGrid || !this.above)) this.ticked.clear();
    else for (const { key } of rows) this.ticks(key, !takesBack);
    this.isTickingAll = page.isGrid && !takesBack;
    return told;
  }

  private act(by: "deleting" | "closing"): string | undefined {
    const { backend, page } = this;
    const contexts: Context[] = page.selectedContexts;
    const keys = this.keysOf(contexts);
    this.judge(new Set(keys));
    if (!keys.length) return undefined;
    for (const key of keys) this.doubtful.add(key);
    if (by === "deleting") backend.delete(contexts);
    else {
      for (const key of keys) if (this.isListed(key)) backend.change(key, 0, `${CLOSED} ${key}`);
      this.refresh();
    }
    return `the app gets the ticked records ${keys.join(", ")}, ${by} them`;
  }

  /** What the app gets has been ticked, and what is ticked is there unless somebody has closed it. */
  private judge(given: Set<string>): void {
    if (this.isTickingAll) return;
    for (const key of given)
      if (![this.ticked, this.doubtful, this.returning].some((keys) => keys.has(key)))
        this.faults.push(`the app gets record ${key}, which isn't ticked`);
    if (this.page.isGrid && this.isArranging) return;
    const shown = this.rows().map(({ key }) => key);
    const isMissed = (key: string) => this.mayMiss && this.scene.control !== "table" && !shown.includes(key);
    for (const key of this.ticked)
      if (!given.has(key) && !this.doubtful.has(key) && this.isListed(key) && !isMissed(key))
        this.faults.push(`record ${key} is ticked, and the app doesn't get it`);
  }

  private look(): void {
    const { network, page } = this;
    const given = new Set(this.keysOf(page.selectedContexts));
    this.judge(given);
    if (network.isBusy) return;
    for (const { key, isTicked } of this.rows())
      if (isTicked !== given.has(key))
        this.faults.push(`record ${key} looks ${isTicked ? "" : "un"}ticked, and the app is told otherwise`);
    if (page.isGrid && (this.isArranging || this.isTickingAll)) {
      if (this.mayMiss) for (const key of this.ticked) this.returning.add(key);
      this.ticked = given;
    }
    for (const key of this.doubtful) this.ticks(key, given.has(key));
    this.doubtful.clear();
    this.isArranging = this.isTickingAll = false;
  }

  /** Once the page knows all records, the app gets none that have been closed. */
  private async readAll(): Promise<void> {
    const { network, page } = this;
    network.failNext();
    network.speedUp();
    await clock.pass(MOMENT);
    this.look();
    if (!page.isGrid && this.above) {
      this.above = undefined;
      this.search();
      await clock.pass(MOMENT);
    }
    this.refresh();
    await clock.pass(MOMENT);
    for (let row = 0; row < 40; row += 4) {
      page.scroll(row);
      await clock.pass(MOMENT);
    }
    this.look();
    for (const key of this.keysOf(page.selectedContexts))
      if (!this.isListed(key))
        this.faults.push(`at the end the app gets record ${key}, which has been closed or deleted`);
  }

  private rows(): Shown[] {
    return this.page.look().filter(({ place }) => place.endsWith("row"));
  }

  private isListed(key: string): boolean {
    return this.backend.read().some((record) => record.key === key && !record.texts[0].startsWith(CLOSED));
  }

  private keysOf(contexts: Context[]): string[] {
    return contexts.map((context) => String(context.getProperty(this.backend.id) ?? "").slice(-2));
  }

  /** That of a client's data also turns them around, and then nobody can tell a row that has moved to another page from a closed one. */
  private refresh(): void {
    if (this.backend.service) this.backend.refresh();
    else this.backend.model.refresh(true);
  }

  private search(): void {
    const { above, backend, page, scene } = this;
    const found = above ? [new Filter(backend.id, "GT", above)] : [];
    page.binding.filter(scene.filterType === "Control" ? found : [isOpen(backend), ...found], scene.filterType);
  }

  private insert(key: string): void {
    const letter = String.fromCharCode(97 + ((Number(key) * 7) % 26));
    this.backend.insert(key, [`${letter}${key}`, `${letter}${Number(key) * 2}`]);
  }

  async end(): Promise<void> {
    this.network.speedUp();
    this.page.close();
    this.backend.model.destroy();
    await clock.pass(1000);
    this.network.close();
  }
}

const isOpen = ({ members }: Backend) => new Filter(members[0], "GT", "A");
