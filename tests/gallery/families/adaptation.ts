import ComponentContainer from "vek/ui/core/ComponentContainer";
import type UIComponent from "vek/ui/core/UIComponent";
import RuntimeAuthoring from "vek/ui/rta/RuntimeAuthoring";
import type { Sample } from "../page";

export default (): Sample[] => {
  vek.util.registerModulePath("launchpad", "/launchpad");
  const Component = vek.ui.requireSync<new () => UIComponent>("launchpad/apps/adaptation/Component");
  const component = new Component();
  const container = new ComponentContainer({ component, height: "100%" });
  new RuntimeAuthoring({ rootControl: component.getRootControl()?.getId() }).start();
  return [{ title: "Adaptation mode", layout: "edge", height: "52rem", controls: [container] }];
};
