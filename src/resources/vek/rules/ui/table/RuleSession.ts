import type { VekEvent } from "vek/ui/base/Event";
import type Context from "vek/ui/model/Context";
import type { RequestError } from "vek/ui/model/odata/client/records";
import readMessages from "vek/ui/model/odata/messages/readMessages";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { Values } from "vek/ui/model/types";
import Lifetime from "vek/ui/util/Lifetime";
import getText from "../getText";
import TableContent from "./TableContent";

/** A control that shows the rule. */
export interface Watcher {
  /** Until `onEnd` the numbers of rows and columns cannot be trusted. */
  onStart(): void;
  onEnd(): void;
}

const EXPAND = ["DecisionTableColumns/Condition", "DecisionTableColumns/Result", "DecisionTableRows/Cells"]
  .map((path) => `DecisionTable/${path}`)
  .join();

/** The last change of each rule. It outlasts its session if the user turns to another rule and back. */
const lastChanges = new WeakMap<Context, Promise<unknown>>();

/** An edit that waits for its submission, with the record that it is for. */
interface Edit {
  key: string;
  record: Values;
  members: Values;
}

/** By these a service says that a record is no longer what, or where, it was. */
const CONFLICTS = [404, 412];

/**
 * One rule at its service. The numbers of rows and columns are both keys and positions, so a change of either goes in
 * these steps: the rule is read, to see whether others have changed it; what was edited under the old numbers is saved,
 * then the change, and then the rule is read again.
 */
export default class RuleSession {
  readonly model: ODataModel;
  isBusy = false;
  /** The model holds the rule as the service has numbered it. */
  isRead = true;
  /** What the user is to know about the last read or change. */
  failure = "";
  private readonly lifetime = new Lifetime();
  private readonly watchers = new Set<Watcher>();
  /** The table that the user sees, and edits. */
  private known?: TableContent;
  private lastOwner = { RuleId: "", Version: "" };
  private requests: Promise<RequestError | undefined>[] = [];

  constructor(readonly context: Context) {
    this.model = context.getModel() as ODataModel;
    const onFailure = (event: VekEvent) => this.followConflict(event);
    this.model.attachRequestFailed(onFailure);
    this.lifetime.own(() => this.model.detachRequestFailed(onFailure));
    const onCompletion = (event: VekEvent) => this.followRefresh(event);
    this.model.attachRequestCompleted(onCompletion);
    this.lifetime.own(() => this.model.detachRequestCompleted(onCompletion));
  }

  /** The members by which a record belongs to the rule. They outlast a refresh that has the model forget the rule. */
  get owner(): { RuleId: string; Version: string } {
    const { Id, Version } = this.context.getObject() ?? {};
    if (Id !== undefined) this.lastOwner = { RuleId: Id, Version };
    return this.lastOwner;
  }

  get columns(): Values[] {
    return this.recordsOf("DecisionTableColumns");
  }

  get rows(): Values[] {
    return this.recordsOf("DecisionTableRows");
  }

  /** @returns The function that ends the watching. */
  watch(watcher: Watcher): () => void {
    this.watchers.add(watcher);
    return () => this.watchers.delete(watcher);
  }

  async read(): Promise<void> {
    await this.run(async () => {
      await lastChanges.get(this.context);
      await this.load();
    });
  }

  /**
   * One change at a time: another that is asked for meanwhile was meant for numbers that no longer hold.
   * @param apply Calls `create`, `update` and `remove`.
   * @returns Whether the change was made and is on show.
   */
  change(apply: () => void): Promise<boolean> {
    return this.run(async () => {
      await this.answersToEdits();
      const { error: unread, hasChanged } = await this.fetch();
      if (unread) this.tell(describe("changeFailed", unread));
      if (hasChanged) this.tell(getText("changedByOthers"));
      if (this.failure || !(await this.saveEdits()) || this.lifetime.hasEnded) return;
      const content = this.content;
      apply();
      const answers = this.answers();
      lastChanges.set(this.context, answers);
      const error = await answers;
      if (error) this.tell(describe("changeFailed", error));
      // Also after a failure: it may have been the answer that was lost.
      await this.load(content);
    });
  }

  create(set: string, properties: Values): void {
    this.track((callbacks) => this.model.create(set, properties, callbacks));
  }

  update(path: string, members: Values): void {
    this.track((callbacks) => this.model.update(path, members, { ...callbacks, merge: true }));
  }

  remove(path: string): void {
    this.track((callbacks) => this.model.remove(path, callbacks));
  }

  /** What is on its way to the service is seen through, unwatched. */
  destroy(): void {
    this.lifetime.end();
    this.watchers.clear();
  }

  private async run(work: () => Promise<void>): Promise<boolean> {
    if (this.isBusy) return false;
    this.isBusy = true;
    this.failure = "";
    for (const watcher of this.watchers) watcher.onStart();
    try {
      await work();
    } finally {
      this.isBusy = false;
      this.known = this.content;
      for (const watcher of this.watchers) watcher.onEnd();
    }
    return !this.failure && !this.lifetime.hasEnded;
  }

  private tell(text: string): void {
    this.failure = [this.failure, text].join(" ").trim();
  }

  /** Without the answer the numbers cannot be trusted. */
  private async load(known?: TableContent): Promise<boolean> {
    const { error, hasChanged } = await this.fetch(known);
    this.isRead = !error;
    if (error) this.tell(describe("readFailed", error));
    return hasChanged;
  }

  /**
   * Reads the rule, and lets pending edits follow their rows and columns.
   * @param known The table as the edits were made in it.
   */
  private async fetch(known = this.content) {
    const edits = this.edits;
    const error = await this.request();
    const { content } = this;
    const hasChanged = !error && !!content && !known?.equals(content);
    if (hasChanged && known) this.move([...edits, ...this.edits], known.follow(content));
    return { error, hasChanged };
  }

  private async request(): Promise<Partial<RequestError> | undefined> {
    const { model } = this;
    const reading = this.lifetime.renew("read");
    const error = await new Promise<Partial<RequestError> | undefined>((resolve) => {
      if (model.oMetadata.isFailed()) model.refreshMetadata()?.catch(() => {});
      // A request waits for the metadata, however long.
      const giveUp = () => {
        resolve({});
        request.abort();
      };
      const parameters = { urlParameters: { $expand: EXPAND }, success: () => resolve(undefined), error: resolve };
      const request = model.read(this.context.getPath(), parameters);
      model.oMetadata.attachFailed(giveUp);
      reading.own(() => model.oMetadata.detachFailed(giveUp));
    });
    reading.end();
    return error;
  }

  /** The table as the service has told it; undefined before that. */
  private get content(): TableContent | undefined {
    const original = (path: string) => this.model.getOriginalProperty(`/${path}`);
    const listed = (path: string): string[] => (original(path) ?? []).filter(original);
    const table = `${this.context.getPath().slice(1)}/DecisionTable`;
    const columns = listed(`${table}/DecisionTableColumns`).map((key) => ({
      ...original(key),
      Condition: original(`${key}/Condition`),
      Result: original(`${key}/Result`),
    }));
    const rows = listed(`${table}/DecisionTableRows`).map((key) => listed(`${key}/Cells`).map(original));
    return columns.length ? TableContent.of(columns, rows) : undefined;
  }

  /** Those of the table. */
  private get edits(): Edit[] {
    const { model, owner } = this;
    return Object.entries(model.mChangedEntities).flatMap(([key, { __metadata: _, ...members }]) => {
      const record: Values = model.getOriginalProperty(`/${key}`);
      const isOurs = Object.entries(owner).every(([name, value]) => record?.[name] === value);
      return isOurs ? { key, record, members } : [];
    });
  }

  /** The later of two edits of one record counts. Those whose row or column is gone are dropped. */
  private move(edits: Edit[], { row, column }: ReturnType<TableContent["follow"]>): void {
    const { model } = this;
    const moved = new Map<string, Values>();
    for (const { key, record, members } of edits) {
      const { RowId, ColId, Id } = record;
      const place = ColId ? { RowId: row(RowId), ColId: column(ColId) } : { Id: Id && column(Id) };
      const later = model.createKey(key.split("(")[0], { ...record, ...place });
      if (later !== key) moved.set(later, members);
      if (later !== key && model.mChangedEntities[key]) model.resetChanges([`/${key}`]);
    }
    for (const [key, members] of moved) {
      for (const [name, value] of Object.entries(members)) model.setProperty(`/${key}/${name}`, value);
    }
  }

  /** An edit was refused since its record has moved. The user can save it again where it belongs now. */
  private followConflict(event: VekEvent): void {
    const { statusCode } = (event.getParameter("response") ?? {}) as Partial<RequestError>;
    const isConflict = event.getParameter("method") !== "GET" && CONFLICTS.includes(Number(statusCode));
    if (!isConflict || this.isBusy || !this.edits.length) return;
    this.run(async () => {
      await this.answersToEdits();
      if (await this.load()) this.tell(getText("changedByOthers"));
    });
  }

  /** The app has had the model refreshed, and what was edited under a number may belong to another row by now. */
  private followRefresh(event: VekEvent): void {
    if (this.isBusy || !this.isRead) return;
    const { known, content, edits } = this;
    const isRead = event.getParameter("method") === "GET";
    if (isRead && known && (!content || (edits.length && known.hasMoved(content)))) {
      this.run(async () => {
        await this.answersToEdits();
        if (await this.load(known)) this.tell(getText("changedByOthers"));
      });
    } else {
      this.known = content;
    }
  }

  private async saveEdits(): Promise<boolean> {
    const { edits } = this;
    for (const { key, members } of edits) this.update(`/${key}`, members);
    const error = await this.answers();
    // The user may have pressed the app's own button meanwhile, which sends the same edits once more.
    await this.answersToEdits();
    if (!error || !this.edits.length) return true;
    this.tell(describe("editsNotSaved", error));
    return false;
  }

  /** An edit that is still on its way could be overtaken, and land in the row that has its number by then. */
  private async answersToEdits(): Promise<void> {
    const { model } = this;
    const isOurs = (path: string) => {
      const record = model.getProperty(path);
      return Object.entries(this.owner).every(([name, value]) => record?.[name] === value);
    };
    while (Object.keys(model.mLaunderingState).some(isOurs)) {
      await new Promise((resolve) => model.attachEventOnce("requestCompleted", resolve));
    }
  }

  private track(send: (callbacks: { success(): void; error(error: RequestError): void }) => void): void {
    this.requests.push(new Promise((resolve) => send({ success: () => resolve(undefined), error: resolve })));
  }

  /** @returns The first error among the answers to all that was tracked. */
  private async answers(): Promise<RequestError | undefined> {
    return (await Promise.all(this.requests.splice(0))).find(Boolean);
  }

  private recordsOf(list: string): Values[] {
    const keys: string[] = this.context.getProperty(`DecisionTable/${list}`) ?? [];
    return keys.flatMap((key) => this.model.getProperty(`/${key}`) ?? []);
  }
}

/** Our own text, and then the service's if it has given one. */
const describe = (textKey: string, failure: Partial<RequestError>): string =>
  [getText(textKey), readMessages.reasonOf(failure)].join(" ").trim();
