/*
 * Declares a `ResponsiveFlowLayout` that knows its group through `_oGroup`, and registers the type
 * under its class name.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ResponsiveFlowLayout from "../../ResponsiveFlowLayout";
import type FormContainer from "../FormContainer";

interface GroupFlow extends Declared<typeof GroupFlow> {
  /**
   * Must be set before rendering, since the renderer reads the rows from it.
   */
  _oGroup: FormContainer;
}

/** The flow layout that shows the rows of one group. */
const GroupFlow = defineClass("vek.ui.layout.form.responsive.GroupFlow").extends(ResponsiveFlowLayout, {
  library: "vek.ui.layout",
});

declare global {
  interface VekTypes {
    "vek.ui.layout.form.responsive.GroupFlow": GroupFlow;
  }
}

export default GroupFlow;
