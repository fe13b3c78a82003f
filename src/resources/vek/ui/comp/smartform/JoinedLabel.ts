import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SmartField from "../smartfield/SmartField";
import SmartLabel from "../smartfield/SmartLabel";
import type GroupElement from "./GroupElement";

interface JoinedLabel extends Declared<typeof JoinedLabel> {
  _sDrawnText: string | undefined;
}

/** Names all fields of its row as the service does, in the user's language, unless it has a text of its own. */
const JoinedLabel = defineClass("vek.ui.comp.smartform.JoinedLabel").extends(
  SmartLabel,
  { library: "vek.ui.comp" },
  {
    renderer: "vek.m.LabelRenderer",

    getText(): string {
      const fields = (this.getParent() as Partial<GroupElement> | null)?.getFields?.() ?? [];
      const names = fields.map((field) => (field instanceof SmartField ? field.getComputedTextLabel() : ""));
      return this.getProperty("text") || names.filter(Boolean).join("/");
    },

    onAfterRendering() {
      this._sDrawnText = this.getText();
    },

    /** Each field learns its name from the service in its own time. */
    followFields(): void {
      if (this.getText() !== this._sDrawnText) this.invalidate();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.comp.smartform.JoinedLabel": JoinedLabel;
  }
}

export default JoinedLabel;
