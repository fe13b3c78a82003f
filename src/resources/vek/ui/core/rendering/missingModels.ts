import bindingFaults from "vek/ui/base/bindingFaults";
import type Control from "../Control";

/** An app may draw a view first and give it a model once the data are there. */
const PATIENCE = 5000;

/** Tells which of the drawn controls still wait for a model after a while: its name is misspelt, most likely. */
export default function watchForModels(drawn: Control[]): void {
  const waiting = drawn.filter((control) => bindingFaults.missingModels(control).length > 0);
  if (waiting.length > 0) setTimeout(() => waiting.forEach(tell), PATIENCE);
}

function tell(control: Control): void {
  const node = control.getDomRef();
  // The spare rows of a grid have no records yet, and may never need a model.
  if (control.bIsDestroyed || !node || getComputedStyle(node).visibility === "hidden") return;
  for (const [setting, model] of bindingFaults.missingModels(control)) {
    bindingFaults.tell(control, setting, model ? `There is no model "${model}"` : "There is no model without a name");
  }
}
