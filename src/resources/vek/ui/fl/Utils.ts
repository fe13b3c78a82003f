import type ManagedObject from "vek/ui/base/ManagedObject";
import type { Placeholder } from "vek/ui/base/stash";
import Component from "vek/ui/core/Component";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type View from "vek/ui/core/mvc/View";
import UIComponent from "vek/ui/core/UIComponent";
import log from "vek.util.log";

type Maybe = ManagedObject | null | undefined;

/** The framework begins an id of its own making with two underscores; views and clones put other ids around it. */
const GENERATED = /(^|-)__/;

const Utils = {
  log,

  VENDOR_LAYER: "VENDOR",

  /** A component that says that it is only a part leaves its changes to the app around it. */
  getAppComponentForControl(control: Maybe): UIComponent | undefined {
    if (!control) return undefined;
    const outer = () => Utils.getAppComponentForControl(Component.getOwnerComponentFor(control) ?? parentOf(control));
    if (!(control instanceof UIComponent)) return outer();
    return (control.getManifestEntry("/vek.app/type") === "component" && outer()) || control;
  },

  getComponentClassName: (control: Maybe): string =>
    Utils.getAppComponentForControl(control)?.getMetadata().getName() ?? "",

  getViewForControl(control: Maybe): View | undefined {
    if (!control || control.getMetadata().isKindOf("vek.ui.core.mvc.View")) return (control as View) ?? undefined;
    return Utils.getViewForControl(parentOf(control));
  },

  /** Key users work in the customer's layer; the page parameter "vek-ui-layer" chooses another. */
  getCurrentLayer: (): string => new URLSearchParams(location.search).get("vek-ui-layer")?.toUpperCase() || "CUSTOMER",

  isVendorLayer: (): boolean => Utils.getCurrentLayer() === Utils.VENDOR_LAYER,

  /** Whether the control gets the same id at each start of the app. The component's own id doesn't count. */
  checkControlId(control: Maybe): boolean {
    if (!control) return false;
    const id = control.getId();
    return !GENERATED.test(Utils.getAppComponentForControl(control)?.getLocalId(id) ?? id);
  },
};

/** The placeholder of a stashed control only knows its parent's id. */
function parentOf(control: ManagedObject): Maybe {
  return control.getParent() ?? ElementRegistry.byId((control as Partial<Placeholder>).sParentId);
}

export default Utils;
