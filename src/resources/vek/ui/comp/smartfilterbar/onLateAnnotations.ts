import type Control from "vek/ui/core/Control";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";

/** Acts once annotations that are missing now have come, and nobody is typing in the control. */
export default function onLateAnnotations(control: Control, model: ODataModel, act: () => void): void {
  if (!model.oAnnotations.isIncomplete()) return;
  const actUnlessTyping = () => {
    if (control.bIsDestroyed) return;
    const field = document.activeElement?.closest("input");
    if (!field || !control.getDomRef()?.contains(field)) act();
    else field.addEventListener("focusout", () => setTimeout(actUnlessTyping), { once: true });
  };
  // The meta model hears of them at the same time.
  model.attachEventOnce("annotationsLoaded", () => queueMicrotask(actUnlessTyping));
}
