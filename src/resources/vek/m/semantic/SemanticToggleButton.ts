/*
 * Combines ToggleButton with the members that semantic buttons share. The renderer is named after
 * the spread, so it wins over one that buttonMembers might bring.
 */
import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ToggleButton from "../ToggleButton";
import buttonMembers from "./buttonMembers";

interface SemanticToggleButton extends Declared<typeof SemanticToggleButton> {}

/** The base of the actions that are on or off. */
const SemanticToggleButton = defineClass("vek.m.semantic.SemanticToggleButton").extends(
  ToggleButton,
  { library: "vek.m" },
  { ...buttonMembers, renderer: "vek.m.ToggleButtonRenderer" },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.SemanticToggleButton": SemanticToggleButton;
  }
}

export default SemanticToggleButton;
