import type ManagedObject from "vek/ui/base/ManagedObject";
import type UIComponent from "vek/ui/core/UIComponent";
import FlexController from "./FlexController";
import Utils from "./Utils";

const controllers = new WeakMap<UIComponent, FlexController>();

export default {
  /** Each running app has one controller. Outside of an app, changes can be made and applied, but not stored. */
  createForControl(control: ManagedObject): FlexController {
    const component = Utils.getAppComponentForControl(control);
    if (!component) return new FlexController();
    if (!controllers.has(component)) controllers.set(component, new FlexController(component));
    return controllers.get(component) as FlexController;
  },
};
