import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Button from "../Button";
import buttonMembers from "./buttonMembers";

interface SemanticButton extends Declared<typeof SemanticButton> {}

/** The base of a semantic page's actions: a button whose class says what it means. */
const SemanticButton = defineClass("vek.m.semantic.SemanticButton").extends(
  Button,
  { library: "vek.m" },
  { ...buttonMembers },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.SemanticButton": SemanticButton;
  }
}

export default SemanticButton;
