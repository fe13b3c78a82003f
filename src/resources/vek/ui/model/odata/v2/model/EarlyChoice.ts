import type { Shower } from "vek/ui/base/leftEntries";
import type { Value } from "../../../types";
import type ODataPropertyBinding from "../ODataPropertyBinding";

/**
 * What a user has chosen before the service has described itself. Until then no record can take it. Fields bring back their
 * texts by themselves, but what has no text, such as a switch, would go back to the record's value.
 */
export default class EarlyChoice {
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

  static isMeant({ oModel: model, oContext: context }: ODataPropertyBinding, value: Value, shower?: Shower): boolean {
    const isText = shower && "_enterAgain" in shower && typeof value !== "number";
    return !!shower && !isText && !!context && !model.oMetadata.isLoaded();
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
