/*
 * Defines a SemanticButton with a text property of its own, null until the app sets it; DetailPage
 * shows it ahead of its other actions.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SemanticButton from "./SemanticButton";

interface MainAction extends Declared<typeof MainAction> {}

/** What the page is chiefly for; the app names it. */
const MainAction = defineClass("vek.m.semantic.MainAction").extends(
  SemanticButton,
  { library: "vek.m", properties: { text: { type: "string", group: "Misc", defaultValue: null } } },
  { renderer: {} },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.MainAction": MainAction;
  }
}

export default MainAction;
