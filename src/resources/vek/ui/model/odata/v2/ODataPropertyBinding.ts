import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ClientPropertyBinding from "../../ClientPropertyBinding";
import type { ChangedKeys } from "../../Model";
import type ODataModel from "./ODataModel";

interface ODataPropertyBinding extends Declared<typeof ODataPropertyBinding> {}

/** Shows a value of the model's store. It reads nothing itself: a list or context binding above it does. */
const ODataPropertyBinding = defineClass("vek.ui.model.odata.v2.ODataPropertyBinding").extends(
  ClientPropertyBinding,
  {},
  {
    checkUpdate(force?: boolean, changedKeys?: ChangedKeys): void {
      // A stored entity changes in place, so comparing it with itself would show nothing.
      const key = (this.oModel as ODataModel)._getKey(this.oValue);
      ClientPropertyBinding.prototype.checkUpdate.call(this, force || !!(key && changedKeys?.[key]));
      this.checkDataState();
    },

    _isUnconfirmed(): boolean {
      const model = this.oModel as ODataModel;
      return !Object.is(model.getOriginalProperty(this.sPath, this.oContext), this.getValue());
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.v2.ODataPropertyBinding": ODataPropertyBinding;
  }
}

export default ODataPropertyBinding;
