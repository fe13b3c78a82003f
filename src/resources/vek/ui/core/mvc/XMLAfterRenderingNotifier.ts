import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "../Control";

interface XMLAfterRenderingNotifier extends Declared<typeof XMLAfterRenderingNotifier> {}

/** Writes nothing. Drawn ahead of a view's controls, it hears of the end of the drawing before they do. */
const XMLAfterRenderingNotifier = defineClass("vek.ui.core.mvc.XMLAfterRenderingNotifier").extends(
  Control,
  { library: "vek.ui.core" },
  { renderer() {} },
);

declare global {
  interface VekTypes {
    "vek.ui.core.mvc.XMLAfterRenderingNotifier": XMLAfterRenderingNotifier;
  }
}

export default XMLAfterRenderingNotifier;
