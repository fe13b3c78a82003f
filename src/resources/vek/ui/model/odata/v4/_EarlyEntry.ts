import leftEntries, { type Shower } from "vek/ui/base/leftEntries";
import type SimpleType from "../../SimpleType";
import type { Value } from "../../types";
import Helper from "./lib/_Helper";
import type SyncPromise from "./lib/_SyncPromise";
import type ODataMetaModel from "./ODataMetaModel";

/** For the field's binding, as long as the entry is its latest. */
interface Outcome {
  take(value: Value): void;
  refuse(): void;
}

/**
 * What a user has entered before the service has described the type that can read it. The model keeps it as an edit, which
 * is sent once it is read.
 */
export default class EarlyEntry {
  /** Rejected if the type refuses the entry. It halts while the metadata can't be read. */
  readonly check: Promise<void>;
  private end = (_refusal?: unknown): void => {};

  constructor(
    private readonly metaModel: ODataMetaModel,
    private readonly path: string,
    private readonly given: Value,
    private readonly internalType: string | undefined,
    private readonly outcome: Outcome,
    private readonly shower?: Shower,
  ) {
    this.check = new Promise((resolve, reject) => {
      this.end = (refusal) => (refusal ? reject(refusal) : resolve());
    });
  }

  /** @returns What the entry means. Canceled if that is nothing. */
  readonly read = (): SyncPromise<Value> => {
    leftEntries.resume(this.check);
    return this.metaModel.fetchPeltoType(this.path).then(
      (type) => this.readWith(type),
      (error) => {
        if (this.metaModel._hasFailed()) {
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
      const value = type.parseValue(given, this.internalType, []);
      type.validateValue(value);
      this.outcome.take(value);
      this.end();
      return value;
    } catch (refusal) {
      this.end(refusal);
      this.outcome.refuse();
      throw Helper.createCanceledError();
    }
  }
}
