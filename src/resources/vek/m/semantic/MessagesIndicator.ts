import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SemanticButton from "./SemanticButton";

interface MessagesIndicator extends Declared<typeof MessagesIndicator> {}

/** Counts the messages of the app, while there are any. */
const MessagesIndicator = defineClass("vek.m.semantic.MessagesIndicator").extends(
  SemanticButton,
  { library: "vek.m" },
  { renderer: {} },
);

declare global {
  interface VekTypes {
    "vek.m.semantic.MessagesIndicator": MessagesIndicator;
  }
}

export default MessagesIndicator;
