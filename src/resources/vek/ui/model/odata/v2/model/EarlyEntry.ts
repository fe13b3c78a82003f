import type { Shower } from "vek/ui/base/leftEntries";
import type { Value } from "../../../types";
import type ODataPropertyBinding from "../ODataPropertyBinding";

/** What a user has entered before the service has described itself. Until then no record can take it, and saves wait. */
export default class EarlyEntry {
  /** Ends once the model has got it. */
  readonly check: Promise<void>;

  constructor(
    private readonly binding: ODataPropertyBinding,
    private readonly value: Value,
    private readonly shower: Shower,
  ) {
    // By then the record is being read, and takes it as any entry that comes before its answer.
    this.check = binding.oModel.oMetadata.loaded().then(() => this.enter());
  }

  static isMeant({ oModel: model, oContext: context }: ODataPropertyBinding, shower?: Shower): shower is Shower {
    return !!shower && !!context && !model.oMetadata.isLoaded();
  }

  private enter(): void {
    const { binding, shower, value } = this;
    if (binding._oEarly !== this) return;
    binding._oEarly = undefined;
    binding._oShower = shower;
    const isTaken = binding.setValue(value);
    binding._oShower = undefined;
    if (!isTaken) binding.checkUpdate(true);
  }
}
