import Configuration from "vek/ui/core/Configuration";
import isComposing from "vek/ui/core/input/isComposing";

type Stroke = Pick<KeyboardEvent, "key" | "keyCode" | "ctrlKey" | "metaKey" | "altKey" | "shiftKey">;

/**
 * Such as "Ctrl+Home". "Next" and "Previous" are the arrows in the direction of reading. A key that only composes a word
 * has no name.
 */
export default function keyName(stroke: Stroke): string {
  if (isComposing(stroke)) return "";
  const { key, ctrlKey, metaKey, altKey, shiftKey } = stroke;
  const [next, previous] = Configuration.current.getRTL() ? ["ArrowLeft", "ArrowRight"] : ["ArrowRight", "ArrowLeft"];
  const name = { [next]: "Next", [previous]: "Previous" }[key] ?? key;
  return [(ctrlKey || metaKey) && "Ctrl", altKey && "Alt", shiftKey && "Shift", name].filter(Boolean).join("+");
}
