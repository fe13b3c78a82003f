/*
 * Finds the object page around a control by climbing its parents, and tells whether the display
 * counts as a phone or a tablet. It keeps no state: each size check reads the device and its
 * current media range anew.
 */
import type ManagedObject from "vek/ui/base/ManagedObject";
import Device from "vek/ui/Device";
import type ObjectPageLayout from "./ObjectPageLayout";

const Utilities = {
  /** The object page that the control is, or lies in. */
  getClosestOPL(control?: ManagedObject | null): ObjectPageLayout | null {
    if (!control) return null;
    if (control.getMetadata().isKindOf("vek.uxap.ObjectPageLayout")) return control as ObjectPageLayout;
    return Utilities.getClosestOPL(control.getParent());
  },

  isPhoneScenario: (): boolean => Device.system.phone || Utilities._isCurrentMediaSize("Phone"),

  isTabletScenario: (): boolean =>
    (Device.system.tablet && !Device.system.desktop) || Utilities._isCurrentMediaSize("Tablet"),

  _isCurrentMediaSize(name: string): boolean {
    const set = Device.media.RANGESETS.VEK_STANDARD_EXTENDED;
    if (Device.media.hasRangeSet(set) && Device.media.getCurrentRange(set)?.name === name) return true;
    // If the range set is absent or its current range has another name, the class on the root
    // element decides.
    return document.documentElement.classList.contains(`vekUiMedia-Std-${name}`);
  },
};

export default Utilities;
