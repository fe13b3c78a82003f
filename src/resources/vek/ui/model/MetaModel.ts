import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Context from "./Context";
import createBindingContext from "./createBindingContext";
import Model from "./Model";

interface MetaModel extends Declared<typeof MetaModel> {}

/** The base of the models whose data describes another model's data. */
const MetaModel = defineClass("vek.ui.model.MetaModel").extends(
  Model,
  { abstract: true },
  {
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
