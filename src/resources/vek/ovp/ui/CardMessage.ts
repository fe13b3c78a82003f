import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import failureNotice from "vek/ui/core/util/failureNotice";
import getText from "../getText";

interface CardMessage extends Declared<typeof CardMessage> {
  /** After an error that may pass: asks for the card's data once more. */
  _fTryAgain?: () => void;
}

/** Stands in for a card's body while that is loading, has failed or is empty. */
const CardMessage = defineClass("vek.ovp.ui.CardMessage").extends(
  Control,
  {
    library: "vek.ovp",
    properties: {
      /** "Loading", "Error", "Forbidden" or "Empty"; with "None" the body shows. */
      kind: { type: "string", defaultValue: "None" },
      /** Takes the place of the usual advice under the message. */
      hint: { type: "string", defaultValue: "" },
    },
  },
  {
    onAfterRendering(): void {
      if (this.getKind() !== "Error") return;
      this.getDomRef()?.append(failureNotice(getText("cannotLoadCard"), this._fTryAgain, this.getHint()));
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ovp.ui.CardMessage": CardMessage;
  }
}

export default CardMessage;
