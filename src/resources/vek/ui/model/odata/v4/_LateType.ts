import log from "vek.util.log";
import type SimpleType from "../../SimpleType";
import ODataHelper from "./_ODataHelper";
import type SyncPromise from "./lib/_SyncPromise";
import type ODataPropertyBinding from "./ODataPropertyBinding";

/** The type of a binding that was given none: the service describes it. */
export default class LateType {
  /** The service describes no such value. */
  isUnknown = false;
  /** The type is to come once the metadata can be read. */
  private lacksMetadata = false;
  private found?: SimpleType;
  /** Where the service describes the value. */
  private place?: string;

  constructor(private readonly binding: ODataPropertyBinding) {}

  /** Fulfilled once the binding has its type, or will have none. Nothing if that is so already. */
  request(path: string): Promise<void> | undefined {
    const { binding } = this;
    const { oMetaModel: metaModel } = binding.oModel;
    this.forgetOther(path);
    if (binding.oType || this.isUnknown) return undefined;
    return metaModel.requestPeltoType(path).then(
      (type) => {
        this.found = type;
        binding._oEarly?.read();
        binding.setType(type, binding.sInternalType);
      },
      (error) => {
        this.lacksMetadata = metaModel._hasFailed();
        // The model has told already.
        if (this.lacksMetadata) return;
        this.isUnknown = true;
        log.warning(error.message, path, binding.getMetadata().getName());
      },
    );
  }

  /** A form can go on to another kind of entity, whose value of the same name has another type. */
  private forgetOther(path: string): void {
    const { binding, place } = this;
    this.place = ODataHelper.toMetaPath(path);
    if (place === undefined || place === this.place || (!this.found && !this.isUnknown)) return;
    const type = binding.oModel.oMetaModel.fetchPeltoType(path);
    if (type.isFulfilled() && type.getResult() === this.found) return;
    if (binding.oType === this.found) binding.oType = undefined;
    this.found = undefined;
    this.isUnknown = false;
  }

  /** The metadata have been read. */
  retry(): void {
    const path = this.lacksMetadata && this.binding._getResolvedPath();
    this.lacksMetadata = false;
    if (path) this.request(path);
  }

  /** Whether an entry can be read now. False while the service has yet to describe the type. */
  canRead(): boolean {
    const { binding } = this;
    const type = binding.oType || this.isUnknown ? undefined : this.fetch();
    if (type?.isFulfilled()) {
      this.found = type.getResult();
      binding.setType(this.found, binding.sInternalType);
    }
    return !type || type.isFulfilled() || (type.isRejected() && !binding.oModel.oMetaModel._hasFailed());
  }

  /** Nothing where the metadata could not say it anyway. */
  private fetch(): SyncPromise | undefined {
    const { oModel: model, oContext: context, sPath: path } = this.binding;
    const resolved = context && model.resolve(path, context);
    return resolved ? model.oMetaModel.fetchPeltoType(resolved) : undefined;
  }
}
