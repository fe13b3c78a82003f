import leftEntries, { type Shower } from "vek/ui/base/leftEntries";
import type SimpleType from "../../SimpleType";
import type { Value } from "../../types";
import Helper from "./lib/_Helper";
import type SyncPromise from "./lib/_SyncPromise";
import type ODataPropertyBinding from "./ODataPropertyBinding";

/**
 * What a user has entered before the service has described the type that can read it. The model keeps it as an edit, which
 * is sent once it is read.
 */
export default class EarlyEntry {
  /** Rejected if the type refuses the entry. It halts while the metadata can't be read. */
  readonly check: Promise<void>;
  private end = (_refusal?: unknown): void => {};
  private readonly path: string;

  constructor(
    private readonly binding: ODataPropertyBinding,
    private readonly given: Value,
    private readonly shower?: Shower,
  ) {
    this.path = binding._getResolvedPath() as string;
    this.check = new Promise((resolve, reject) => {
      this.end = (refusal) => (refusal ? reject(refusal) : resolve());
    });
  }

  /** @returns What the entry means. Canceled if that is nothing. */
  readonly read = (): SyncPromise<Value> => {
    const { oMetaModel: metaModel } = this.binding.oModel;
    leftEntries.resume(this.check);
    return metaModel.fetchPeltoType(this.path).then(
      (type) => this.readWith(type),
      (error) => {
        if (metaModel._hasFailed()) {
          leftEntries.halt(this.check);
          throw error;
        }
        this.end();
        return this.given;
      },
    );
  };

  private readWith(type: SimpleType): Value {
    try {
      const given = this.shower?._writeFor?.(type, this.given) ?? this.given;
      const value = this.binding._readEntry(type, given, []);
      this.binding._endEarly(this, { value });
      this.end();
      return value;
    } catch (refusal) {
      this.end(refusal);
      this.binding._endEarly(this);
      throw Helper.createCanceledError();
    }
  }
}
