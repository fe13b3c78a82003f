import strings from "vek.util.strings";

/** The control's method that reads the setting of this name, if it has one. */
export default function getterOf(control: object, name: string): (() => unknown) | undefined {
  const getter = (control as Record<string, unknown>)[`get${strings.charToUpperCase(name)}`];
  return typeof getter === "function" ? getter.bind(control) : undefined;
}
