import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";

interface CardMessage extends Declared<typeof CardMessage> {}

/** Stands in for a card's body while that is loading, has failed or is empty. */
const CardMessage = defineClass("vek.ovp.ui.CardMessage").extends(Control, {
  library: "vek.ovp",
  properties: {
    /** "Loading", "Error", "Forbidden" or "Empty"; with "None" the body shows. */
    kind: { type: "string", defaultValue: "None" },
    /** Takes the place of the usual advice under the message. */
    hint: { type: "string", defaultValue: "" },
  },
});

declare global {
  interface VekTypes {
    "vek.ovp.ui.CardMessage": CardMessage;
  }
}

export default CardMessage;
