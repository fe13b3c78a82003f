import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ListBinding from "../ListBinding";
import ODataUtils, { type AnyFilter } from "./ODataUtils";
import V2ListBinding from "./v2/ODataListBinding";

interface ODataListBinding extends Declared<typeof ODataListBinding> {}

/** The older model's list binding. The server sorts and filters, and both kinds of filters must hold. */
const ODataListBinding = defineClass("vek.ui.model.odata.ODataListBinding").extends(
  V2ListBinding,
  {},
  {
    createFilterParams(controlFilters: AnyFilter[], applicationFilters?: AnyFilter[]): void {
      const [control, application] = [controlFilters, applicationFilters].map((filters) =>
        ODataUtils._createFilterParams(filters, this.oModel.oMetadata, this.oEntityType),
      );
      const expression = control && application ? `(${control})%20and%20(${application})` : control || application;
      this.sFilterParams = expression && `$filter=${expression}`;
    },

    _takeExpandedKeys(keys: string[]): boolean {
      if (this.aSorters.length || this.aFilters.length || this.aApplicationFilters.length) return false;
      this._takeAllKeys(keys);
      return true;
    },

    resume(): void {
      this.bIgnoreSuspend = false;
      ListBinding.prototype.resume.call(this);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.odata.ODataListBinding": ODataListBinding;
  }
}

export default ODataListBinding;
