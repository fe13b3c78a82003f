import type { VekEvent } from "vek/ui/base/Event";
import type Context from "vek/ui/model/Context";
import keyOf from "vek/ui/model/odata/client/keyOf";
import type { RequestError } from "vek/ui/model/odata/client/records";
import kindOfStatus from "vek/ui/model/odata/kindOfStatus";
import readMessages from "vek/ui/model/odata/messages/readMessages";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { Values } from "vek/ui/model/types";
import Lifetime from "vek/ui/util/Lifetime";
import getText from "../getText";
import cellOf from "./cellOf";
import isNumbered from "./isNumbered";
import PendingEdits, { type Edit } from "./PendingEdits";
import type Reversal from "./Reversal";
import SeenTable from "./SeenTable";
import StoredRule from "./StoredRule";
import type TableContent from "./TableContent";
import UnansweredEdits from "./UnansweredEdits";
import Writes from "./Writes";

/** A control that shows the rule. */
export interface Watcher {
  /** Until `onEnd` the numbers of rows and columns cannot be trusted. */
  onStart(): void;
  onEnd(): void;
  /** There is something else to tell or to take back, though no row or column has changed. */
  onNews?(): void;
}

/** The last change of each rule. It outlasts its session if the user turns to another rule and back. */
const lastChanges = new WeakMap<Context, Promise<unknown>>();

/**
 * One rule at its service. The numbers of rows and columns are both keys and positions, so a change of either goes in
 * these steps: the rule is read, to see whether others have changed it; what was edited under the old numbers is saved,
 * then the change, and then the rule is read again.
 */
export default class RuleSession {
  readonly model: ODataModel;
  readonly seen: SeenTable;
  isBusy = false;
  /** The model holds the rule as the service has numbered it. */
  isRead = true;
  /** What the user is to know about the last read or change. */
  failure = "";
  /** The failure is that edits were refused. */
  private isOfEdits = false;
  /** The last change has saved what was edited before it. */
  hasSavedEdits = false;
  private readonly lifetime = new Lifetime();
  private readonly watchers = new Set<Watcher>();
  private isLookingAround = false;
  /** Edits that others' changes stand against, as they were then: the model may give some up. */
  private refused: Edit[] = [];
  /** Since the rule was last read. Rows and columns have got other ETags with what was saved in them. */
  private hasSaved = false;
  private readonly edits: PendingEdits;
  private readonly unanswered: UnansweredEdits;
  private readonly rule: StoredRule;
  private readonly writes: Writes;

  constructor(readonly context: Context) {
    this.model = context.getModel() as ODataModel;
    this.edits = new PendingEdits(this.model, context);
    this.unanswered = new UnansweredEdits(this.edits);
    this.seen = new SeenTable(this.edits, this.unanswered);
    this.rule = new StoredRule(this.model, context, this.lifetime);
    this.writes = new Writes(this.model);
    this.listen("requestSent", (event) => this.unanswered.noteRequest(keyOf(event.getParameter("url") as string)));
    this.listen("requestCompleted", (event) => this.followRequest(event));
  }

  private listen(type: string, handler: (event: VekEvent) => void): void {
    this.model.attachEvent(type, handler);
    this.lifetime.own(() => this.model.detachEvent(type, handler));
  }

  /** The members by which a record belongs to the rule. */
  get owner(): { RuleId: string; Version: string } {
    return this.rule.owner;
  }

  get columns(): Values[] {
    return this.rule.recordsOf("DecisionTableColumns");
  }

  get rows(): Values[] {
    return this.rule.recordsOf("DecisionTableRows");
  }

  get hasEdits(): boolean {
    return this.edits.all.length > 0;
  }

  get rowKeys(): string[] {
    return this.context.getProperty("DecisionTable/DecisionTableRows") ?? [];
  }

  /** @returns The function that ends the watching. */
  watch(watcher: Watcher): () => void {
    this.watchers.add(watcher);
    return () => this.watchers.delete(watcher);
  }

  async read(): Promise<void> {
    await this.run(async (edits) => {
      await lastChanges.get(this.context);
      const news = await this.load(edits);
      if (news) this.tell(getText("changedByOthers"), ...news);
    });
  }

  /**
   * One change at a time: another that is asked for meanwhile was meant for numbers that no longer hold.
   * @param apply Calls `create`, `update` and `remove`, and gives what takes that back.
   * @param isHarmless Judges what others have changed, as it is told to users. Without it, nothing is.
   * @returns Whether the change was made and is on show.
   */
  change(
    apply: (() => Reversal | undefined) | (() => void),
    isHarmless?: (news: string[]) => boolean,
  ): Promise<boolean> {
    return this.run(async (edits) => {
      await this.makeSure(edits, isHarmless);
      if (this.failure || !(await this.saveEdits())) return;
      if (this.hasSaved) await this.makeSure([], isHarmless);
      if (this.failure || this.lifetime.hasEnded) return;
      const attempt = this.seen.change(() => {
        this.guardNumbers();
        return apply() as Reversal | undefined;
      });
      const answers = this.writes.answers();
      lastChanges.set(this.context, answers);
      attempt.error = await answers;
      const news = await this.load(this.edits.all);
      const { error } = attempt;
      if (news && (this.failure || isConflict(error))) this.tell(getText("changedByOthers"), ...news);
      else if (isConflict(error) && !this.failure) this.tell(describe("changeFailed", error));
      await this.addMissingCells();
    });
  }

  /** New rows come also if others have written elsewhere, or added rows behind all that the user knows. */
  add(apply: () => Reversal | undefined): Promise<boolean> {
    return this.change(apply, (news) => !news.length && !!this.seen.moves?.areNone);
  }

  /** New records have no ETag. With the table's they are refused if others have moved rows or columns since. */
  private guardNumbers(): void {
    const HitPolicy = this.context.getProperty("DecisionTable/HitPolicy");
    if (HitPolicy) this.update(`/${this.model.createKey("DecisionTables", this.owner)}`, { HitPolicy });
  }

  /** Others may have added a column while a row was being made, or a row while a column was. */
  private async addMissingCells(): Promise<void> {
    if (!this.isRead || this.lifetime.hasEnded) return;
    const { model, columns, owner } = this;
    for (const key of this.rowKeys) {
      const RowId: number = model.getProperty(`/${key}/Id`);
      const missing = columns.filter(({ Id }) => !cellOf(model, key, Id));
      for (const { Id: ColId } of missing)
        this.create("/DecisionTableRowCells", { ...owner, RowId, ColId, Content: "" });
    }
    if (this.writes.areNone) return;
    // The others may have been faster.
    await this.writes.answers();
    await this.load(this.edits.all);
  }

  /** Reads the rule before it is changed. What others have done since then the service tells by its ETags. */
  private async makeSure(edits: Edit[], isHarmless = (_news: string[]) => false): Promise<void> {
    const { error, news } = await this.fetch(edits);
    if (error) this.tell(describe("changeFailed", error));
    if (news && isHarmless(news)) this.seen.moves = undefined;
    else if (news) this.tell(getText("changedByOthers"), ...news);
  }

  /** Also when the table has changed since. If this fails, it stays on offer. */
  async takeBack(): Promise<boolean> {
    const { undo } = this.seen;
    if (!undo || this.isBusy) return false;
    if (!undo.isEdit) return this.change(() => this.seen.undo?.apply(this));
    this.offer(undo.apply(this));
    return true;
  }

  /** Has the user take back an edit that was just made. */
  offer(undo?: Reversal): void {
    this.seen.undo = undo;
    for (const watcher of this.watchers) watcher.onNews?.();
  }

  create(set: string, properties: Values): void {
    this.seen.content?.add(set, properties);
    this.writes.create(set, properties);
  }

  update(path: string, members: Values): void {
    this.writes.update(path, members);
  }

  remove(path: string): void {
    this.seen.content?.remove(path, this.model.getProperty(path));
    this.writes.remove(path);
  }

  /** What is on its way to the service is seen through, unwatched. */
  destroy(): void {
    this.lifetime.end();
    this.watchers.clear();
  }

  /** @param work Gets what is pending: by the time that the rule has been read, the model may have given some up. */
  private async run(work: (edits: Edit[]) => Promise<void>): Promise<boolean> {
    if (this.isBusy) return false;
    this.isBusy = true;
    this.failure = "";
    this.isOfEdits = false;
    this.seen.ownMoves = this.seen.moves = undefined;
    this.hasSavedEdits = false;
    const edits = [...this.unanswered.takeAbandoned(), ...this.edits.all];
    for (const watcher of this.watchers) watcher.onStart();
    try {
      await work(edits);
    } finally {
      this.isBusy = false;
      for (const watcher of this.watchers) watcher.onEnd();
    }
    return !this.failure && !this.lifetime.hasEnded;
  }

  private tell(...texts: string[]): void {
    this.failure = [this.failure, ...texts].join("\n").trim();
  }

  /** Without the answer the numbers cannot be trusted. @returns What others have changed, as `fetch` does. */
  private async load(edits: Edit[]): Promise<string[] | undefined> {
    const { error, news } = await this.fetch(edits);
    this.isRead = !error;
    if (error) this.tell(describe("readFailed", error));
    return news;
  }

  /**
   * Reads the rule, and lets pending edits follow their rows and columns.
   * @returns The `news` are there if the table is no longer the one that the user knows.
   */
  private async fetch(edits: Edit[]): Promise<{ error?: Partial<RequestError>; news?: string[] }> {
    let error: Partial<RequestError> | undefined;
    // The model drops an answer that may not know of what was saved meanwhile.
    do {
      await this.rule.answersToEdits();
      this.hasSaved = false;
      error = await this.rule.read();
    } while (!error && (this.hasSaved || this.rule.isBeingSaved));
    const { content } = this.rule;
    return error || !content ? { error } : { news: this.takeOver(content, edits) };
  }

  private takeOver(content: TableContent, edits: Edit[]): string[] | undefined {
    const error = this.seen.settle(content);
    if (error && !isConflict(error)) this.tell(describe("changeFailed", error));
    return this.seen.renew(content, edits);
  }

  /** If a record has moved or changed, the user can save the edit again where it belongs now. */
  private followRefusal(event: VekEvent): void {
    const refusal = (event.getParameter("response") ?? {}) as Partial<RequestError>;
    if (event.getParameter("method") === "GET" || this.isBusy || !this.edits.all.length) return;
    const isOurs = this.isRead && this.edits.of(keyOf(event.getParameter("url") as string));
    if (isConflict(refusal)) {
      this.refused = this.edits.all;
      this.lookAround();
    } else if (isOurs && readMessages.reasonOf(refusal)) {
      this.setFailure(describe("changeFailed", refusal));
    }
  }

  /** To be called when the user may have given up edits. What was said of them is over then. */
  forgetRefusal(): void {
    if (this.isOfEdits && this.isRead && !this.isBusy && !this.hasEdits) this.failure = "";
  }

  private setFailure(text: string): void {
    this.isOfEdits = true;
    if (text === this.failure) return;
    this.failure = text;
    for (const watcher of this.watchers) watcher.onNews?.();
  }

  /** The app has saved something, or has had the model refreshed. */
  private followRequest(event: VekEvent): void {
    const key = keyOf(event.getParameter("url") as string);
    const isSuccess = event.getParameter("success");
    const [edit, record] = [this.edits.of(key), this.edits.recordOf(key)];
    const isReading = event.getParameter("method") === "GET";
    const saved = isSuccess && record && (isReading ? this.unanswered.storedIn(key, record) : record);
    if (saved) {
      this.hasSaved = true;
      if (isReading && isNumbered(record)) this.unanswered.doubt(key);
      else {
        this.unanswered.noteSaved(key);
        this.seen.content?.take(record, saved);
      }
      if (this.isBusy) return;
      // It is no longer true that edits could not be sent.
      if (this.isRead) this.setFailure("");
      this.lookAround();
    } else if (isReading) {
      const isGone = this.unanswered.noteRead(key, isSuccess);
      if (!this.isBusy && isGone) this.read();
      else if (!this.isBusy && this.isRead) this.followRefresh(!!record && isNumbered(record));
    } else {
      if (edit) this.unanswered.add(edit);
      // The model may try again, and then fires no "requestFailed".
      this.followRefusal(event);
    }
  }

  /**
   * What was edited under a number may belong to another row by now.
   * @param isPart A single record was read. What it tells may be another row's, and all around it is older.
   */
  private followRefresh(isPart: boolean): void {
    if (this.isLookingAround) return;
    const { seen } = this;
    const { content } = this.rule;
    const isForgotten = !content || (seen.content?.heads.length && !content.heads.length);
    const edits = this.edits.all;
    if (!seen.content || (!isForgotten && seen.isExpected(content, edits))) seen.content = content;
    // What has come may be what is being saved, and the user has written on since.
    else if (!isForgotten && this.rule.isBeingSaved) this.lookAround();
    else if (isForgotten || isPart || edits.length) this.read();
    else seen.content = content;
  }

  /**
   * What was just saved may stand under a head that means something else by now, and what was refused belong to another
   * row. The user writes on meanwhile, so what has come is shown at once.
   */
  private async lookAround(): Promise<void> {
    if (this.isLookingAround) return;
    this.isLookingAround = true;
    const mayRead = () => !this.isBusy && this.isRead && !this.lifetime.hasEnded;
    const refused: Edit[] = [];
    let former: Edit[];
    let error: Partial<RequestError> | undefined;
    do {
      await this.rule.answersToEdits();
      refused.push(...this.refused.splice(0));
      former = [...refused, ...this.edits.all];
      error = mayRead() ? await this.rule.read() : {};
    } while (this.refused.length || this.rule.isBeingSaved);
    this.isLookingAround = false;
    if (error && refused.length && mayRead()) this.read();
    const { content } = this.rule;
    if (error || !content || !mayRead()) return;
    if (this.seen.isExpected(content, this.edits.all)) {
      this.seen.content = content;
      this.unanswered.renew();
    } else
      this.run(async (edits) => {
        const news = this.takeOver(content, [...former, ...edits]);
        const areOpen = edits.length && (this.hasEdits || this.seen.lostTexts.length);
        if (news) this.tell(getText(areOpen ? "changedByOthers" : "changedWhileSaving"), ...news);
      });
  }

  private async saveEdits(): Promise<boolean> {
    const { all } = this.edits;
    for (const { key, members } of all) this.update(`/${key}`, members);
    const error = await this.writes.answers();
    // The user may have pressed the app's own button meanwhile, which sends the same edits once more.
    await this.rule.answersToEdits();
    if (!error || !this.edits.all.length) {
      this.hasSavedEdits = all.length > 0;
      return true;
    }
    this.tell(describe("editsNotSaved", error));
    this.isOfEdits = true;
    return false;
  }
}

/** By this a service says that a record is no longer what, or where, it was. */
const isConflict = (error?: Partial<RequestError>): error is Partial<RequestError> =>
  ["conflict", "gone"].includes(kindOfStatus(error?.statusCode));

/** Our own text, and then the service's if it has given one. */
const describe = (textKey: string, failure: Partial<RequestError>): string =>
  [getText(textKey), readMessages.reasonOf(failure)].join(" ").trim();
