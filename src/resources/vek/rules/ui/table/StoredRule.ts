import type Context from "vek/ui/model/Context";
import type { RequestError } from "vek/ui/model/odata/client/records";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { Values } from "vek/ui/model/types";
import type Lifetime from "vek/ui/util/Lifetime";
import TableContent from "./TableContent";

const EXPAND = ["DecisionTableColumns/Condition", "DecisionTableColumns/Result", "DecisionTableRows/Cells"]
  .map((path) => `DecisionTable/${path}`)
  .join();

/** A rule as it lies in the model. */
export default class StoredRule {
  private lastOwner = { RuleId: "", Version: "" };

  constructor(
    private readonly model: ODataModel,
    private readonly context: Context,
    private readonly lifetime: Lifetime,
  ) {}

  /** The members by which a record belongs to the rule. They outlast a refresh that has the model forget the rule. */
  get owner(): { RuleId: string; Version: string } {
    const { Id, Version } = this.context.getObject() ?? {};
    if (Id !== undefined) this.lastOwner = { RuleId: Id, Version };
    return this.lastOwner;
  }

  /** The records of a list of the table's. */
  recordsOf(list: string): Values[] {
    const keys: string[] = this.context.getProperty(`DecisionTable/${list}`) ?? [];
    return keys.flatMap((key) => this.model.getProperty(`/${key}`) ?? []);
  }

  /** As the service has told it; undefined before that. */
  get content(): TableContent | undefined {
    const original = (path: string) => this.model.getOriginalProperty(`/${path}`);
    const listed = (path: string): string[] => (original(path) ?? []).filter(original);
    const rule = this.context.getPath().slice(1);
    const table = `${rule}/DecisionTable`;
    const columns = listed(`${table}/DecisionTableColumns`).map((key) => ({
      ...original(key),
      Condition: original(`${key}/Condition`),
      Result: original(`${key}/Result`),
    }));
    const rows = listed(`${table}/DecisionTableRows`).map((key) => listed(`${key}/Cells`).map(original));
    const own = { ...original(rule), HitPolicy: original(`${table}/HitPolicy`) };
    return original(rule) ? TableContent.of(columns, rows, own) : undefined;
  }

  /** Until the answer nobody can tell whether it was the user who has changed what is read. */
  get isBeingSaved(): boolean {
    const { model, owner } = this;
    const isOurs = (path: string) => {
      const record = model.getProperty(path);
      return Object.entries(owner).every(([name, value]) => record?.[name] === value);
    };
    return Object.keys(model.mLaunderingState).some(isOurs);
  }

  /** An edit that is still on its way could be overtaken, and land in the row that has its number by then. */
  async answersToEdits(): Promise<void> {
    while (this.isBeingSaved) {
      await new Promise((resolve) => this.model.attachEventOnce("requestCompleted", resolve));
    }
  }

  /** @returns What went wrong. */
  async read(): Promise<Partial<RequestError> | undefined> {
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
}
