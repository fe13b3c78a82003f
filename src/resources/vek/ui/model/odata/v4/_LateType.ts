import log from "vek.util.log";
import type SimpleType from "../../SimpleType";
import ODataHelper from "./_ODataHelper";
import type ODataPropertyBinding from "./ODataPropertyBinding";

/** The type of a binding that was given none: the service describes it. */
export default class LateType {
  private found?: SimpleType;
  /** Where the service describes the value. */
  private place?: string;

  constructor(private readonly binding: ODataPropertyBinding) {}

  /**
   * Gives the binding the type. A form can go on to another kind of entity, whose value of the same name has another one.
   * @returns Whether an entry can be read now. False while the service has yet to describe the type.
   */
  take(): boolean {
    const { binding } = this;
    const { oMetaModel: metaModel } = binding.oModel;
    const path = binding._getResolvedPath();
    const place = path && ODataHelper.toMetaPath(path);
    if (!place || place === this.place || (binding.oType && binding.oType !== this.found)) return true;
    const type = metaModel.fetchPeltoType(path);
    if (!type.isFulfilled() && (!type.isRejected() || metaModel._hasFailed())) return false;
    // Whoever hears of what it means may enter the next value.
    binding._oEarly?.read();
    this.place = place;
    this.found = type.isFulfilled() ? type.getResult() : undefined;
    if (!this.found) log.warning(type.getResult().message, path, binding.getMetadata().getName());
    binding.setType(this.found, binding.sInternalType);
    return true;
  }
}
