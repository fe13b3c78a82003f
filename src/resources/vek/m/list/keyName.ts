import Configuration from "vek/ui/core/Configuration";

type Stroke = Pick<KeyboardEvent, "key" | "ctrlKey" | "metaKey" | "altKey" | "shiftKey">;

/** Such as "Ctrl+Home". "Next" and "Previous" are the arrows in the direction of reading. */
export default function keyName({ key, ctrlKey, metaKey, altKey, shiftKey }: Stroke): string {
  const [next, previous] = Configuration.current.getRTL() ? ["ArrowLeft", "ArrowRight"] : ["ArrowRight", "ArrowLeft"];
  const name = { [next]: "Next", [previous]: "Previous" }[key] ?? key;
  return [(ctrlKey || metaKey) && "Ctrl", altKey && "Alt", shiftKey && "Shift", name].filter(Boolean).join("+");
}
