import type { FieldDescriptor } from "../../../../plugins/dortex-plugin-logon/www/common/modules/screens/types";
import { text } from "../texts";

export const labelOf = ({ label, uiKey }: FieldDescriptor): string => label || (uiKey ? text(`${uiKey}_LABEL`) : "");

export function inputTypeOf({ type }: FieldDescriptor): VekTypes["vek.m.InputType"] {
  if (type === "password") return "Password";
  return type === "number" ? "Number" : "Text";
}
