import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ChangeReason from "./ChangeReason";
import ContextBinding from "./ContextBinding";
import type Model from "./Model";
import type { MaybeContext, Values } from "./types";

interface ClientContextBinding extends Declared<typeof ClientContextBinding> {}

/** The context binding of a model that has its data at hand: the bound context is that of the path. */
const ClientContextBinding = defineClass("vek.ui.model.ClientContextBinding").extends(
  ContextBinding,
  {},
  {
    constructor: function (
      this: ClientContextBinding,
      model: Model,
      path: string,
      context?: MaybeContext,
      parameters?: Values,
    ) {
      ContextBinding.call(this, model, path, context, parameters);
      this.oElementContext = model.contextOf(path, context);
    },

    setContext(context: MaybeContext): void {
      if (!this._takeContext(context) || !this.isRelative()) return;
      this.oElementContext = this.oModel.contextOf(this.sPath, context);
      this._fireChange({ reason: ChangeReason.Context });
    },

    /** The path goes on meaning the place: it may be another record's now. */
    checkUpdate(force?: boolean): void {
      if (this._isPaused()) return;
      const context = this.oModel.contextOf(this.sPath, this.oContext);
      if (!force && context === this.oElementContext) return;
      this.oElementContext = context;
      this._fireChange({ reason: ChangeReason.Change });
    },

    _getWatched(): unknown[] {
      return [];
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.ClientContextBinding": ClientContextBinding;
  }
}

export default ClientContextBinding;
