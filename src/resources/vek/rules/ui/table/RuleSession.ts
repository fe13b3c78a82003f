import type Context from "vek/ui/model/Context";
import type { RequestError } from "vek/ui/model/odata/client/records";
import readMessages from "vek/ui/model/odata/messages/readMessages";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { Values } from "vek/ui/model/types";
import Lifetime from "vek/ui/util/Lifetime";
import getText from "../getText";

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

/**
 * One rule at its service. The numbers of rows and columns are both keys and positions, so a change of either goes in
 * three steps: what was edited under the old numbers is saved, then the change, and then the rule is read again.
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
  private requests: Promise<RequestError | undefined>[] = [];

  constructor(readonly context: Context) {
    this.model = context.getModel() as ODataModel;
  }

  /** The members by which a record belongs to the rule. */
  get owner(): { RuleId: string; Version: string } {
    return { RuleId: this.context.getProperty("Id"), Version: this.context.getProperty("Version") };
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
   * @param apply Calls `create` and `remove`.
   * @returns Whether the change was made and is on show.
   */
  change(apply: () => void): Promise<boolean> {
    return this.run(async () => {
      if (!(await this.saveEdits()) || this.lifetime.hasEnded) return;
      const before = new Set(this.pendingKeys());
      apply();
      const made = this.pendingKeys().filter((key) => !before.has(key));
      if (made.length) this.model.submitChanges();
      const answers = Promise.all(this.requests.splice(0));
      lastChanges.set(this.context, answers);
      const error = (await answers).find(Boolean);
      if (error) {
        this.drop(made);
        this.failure = describe("changeFailed", error);
      }
      // Also after a failure: it may have been the answer that was lost.
      await this.load();
    });
  }

  create(set: string, properties: Values): void {
    this.track((callbacks) => this.model.createEntry(set, { properties, ...callbacks }));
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
      for (const watcher of this.watchers) watcher.onEnd();
    }
    return !this.failure && !this.lifetime.hasEnded;
  }

  private async load(): Promise<void> {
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
    this.isRead = !error;
    if (error) this.failure = [this.failure, describe("readFailed", error)].join(" ").trim();
  }

  /** Edits that the service refuses are dropped; those that have not reached it stay for the next try. */
  private async saveEdits(): Promise<boolean> {
    const { model } = this;
    await this.answersToEdits();
    const edits = this.pendingKeys().filter((key) => this.isPartOfTable(key));
    if (!edits.length) return true;
    let lost: RequestError | undefined;
    let refusal: RequestError | undefined;
    const note = (event: { getParameter(name: string): unknown }) => {
      refusal ??= event.getParameter("response") as RequestError;
    };
    model.attachEvent("requestFailed", note);
    await model.submitChanges({ error: (error) => (lost = error) }).completed;
    // The user may have pressed the app's own button meanwhile, which sends the same edits once more.
    await this.answersToEdits();
    model.detachEvent("requestFailed", note);

    const unsaved = edits.filter((key) => model.mChangedEntities[key]);
    if (!unsaved.length || (!lost && !refusal)) return true;
    if (lost) this.failure = describe("editsNotSent", lost);
    else await this.dropRefused(unsaved, refusal as RequestError);
    return !this.failure;
  }

  /** An edit that is still on its way could be overtaken, and land in the row that has its number by then. */
  private async answersToEdits(): Promise<void> {
    const { model } = this;
    while (Object.keys(model.mLaunderingState).some((path) => this.isPartOfTable(path.slice(1)))) {
      await new Promise((resolve) => model.attachEventOnce("requestCompleted", resolve));
    }
  }

  /** A service refuses all edits that come together for the sake of one. So each gets a second try by itself. */
  private async dropRefused(edits: string[], refusal: RequestError): Promise<void> {
    const errors = this.pendingKeys().length > 1 ? await this.sendSingly(edits) : [refusal];
    const lost = errors.find((error) => error && !error.statusCode);
    const error = lost ?? errors.find(Boolean);
    if (!error) return;
    this.drop(edits.filter((_, at) => errors[at]?.statusCode));
    const isPartial = errors.includes(undefined);
    this.failure = describe(lost ? "editsNotSent" : isPartial ? "someEditsRefused" : "editsRefused", error);
  }

  private sendSingly(edits: string[]): Promise<(RequestError | undefined)[]> {
    for (const key of edits) {
      const { __metadata: _, ...members } = this.model.mChangedEntities[key];
      this.track((callbacks) => this.model.update(`/${key}`, members, { ...callbacks, merge: true, changeSetId: key }));
    }
    return Promise.all(this.requests.splice(0));
  }

  private pendingKeys(): string[] {
    return Object.keys(this.model.mChangedEntities);
  }

  private isPartOfTable(key: string): boolean {
    const record = this.model.getProperty(`/${key}`);
    return Object.entries(this.owner).every(([name, value]) => record?.[name] === value);
  }

  private drop(keys: string[]): void {
    this.model.resetChanges(keys.filter((key) => this.model.mChangedEntities[key]).map((key) => `/${key}`));
  }

  private track(send: (callbacks: { success(): void; error(error: RequestError): void }) => void): void {
    this.requests.push(new Promise((resolve) => send({ success: () => resolve(undefined), error: resolve })));
  }

  private recordsOf(list: string): Values[] {
    const keys: string[] = this.context.getProperty(`DecisionTable/${list}`) ?? [];
    return keys.flatMap((key) => this.model.getProperty(`/${key}`) ?? []);
  }
}

/** Our own text, and then the service's if it has given one. */
function describe(textKey: string, { responseText }: Partial<RequestError>): string {
  const kind = responseText?.startsWith("<?xml") ? "xml" : responseText?.startsWith("{") && "json";
  const message = kind ? readMessages.fromBody(responseText as string, kind)[0]?.message : undefined;
  return [getText(textKey), typeof message === "string" ? message : message?.value].join(" ").trim();
}
