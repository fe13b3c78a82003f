import RenderManager from "vek/ui/core/RenderManager";
import type InputBase from "../InputBase";

/** Adds or removes the classes by which a drawn field shows its present state, as its renderer writes them. */
export default function toggleStateClasses(field: InputBase, isOn: boolean): void {
  if (field.getValueState() === "None") return;
  const nodes = { addValueStateClasses: field.getDomRef(), addValueStateInnerClasses: field._getInput() };
  for (const [hook, node] of Object.entries(nodes)) {
    if (!node) continue;
    const output = new RenderManager();
    field.getRenderer()[hook](output, field);
    for (const name of output._sClasses.match(/\S+/g) ?? []) node.classList.toggle(name, isOn);
  }
}
