import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ClientContextBinding from "./ClientContextBinding";
import ClientListBinding from "./ClientListBinding";
import ClientPropertyBinding from "./ClientPropertyBinding";
import type Context from "./Context";
import createBindingContext from "./createBindingContext";
import Model from "./Model";
import makes from "./makes";

interface MetaModel extends Declared<typeof MetaModel> {}

/** The base of the models whose data describes another model's data. These are shown like a client's, and never changed. */
const MetaModel = defineClass("vek.ui.model.MetaModel").extends(
  Model,
  { abstract: true },
  {
    constructor: function (this: MetaModel) {
      Model.call(this);
      this.mSupportedBindingModes = { OneWay: true, OneTime: true };
    },

    bindContext: makes(() => ClientContextBinding),
    bindList: makes(() => ClientListBinding),
    bindProperty: makes(() => ClientPropertyBinding),
    createBindingContext,

    destroyBindingContext(_context: Context): void {},
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.MetaModel": MetaModel;
  }
}

export default MetaModel;
