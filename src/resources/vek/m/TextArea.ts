import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { ControlEvent } from "vek.util.events";
import InputBase from "./InputBase";
import pasteText from "./input/pasteText";

interface TextArea extends Declared<typeof TextArea> {}

/** A field for several lines of text. Enter begins a new line; the text is committed when the focus leaves. */
const TextArea = defineClass("vek.m.TextArea").extends(
  InputBase,
  {
    library: "vek.m",
    properties: {
      rows: { type: "int", defaultValue: 2 },
      cols: { type: "int", defaultValue: 20 },
      /** Takes the place of `rows`. */
      height: { type: "vek.ui.core.CSSSize" },
      maxLength: { type: "int", defaultValue: 0 },
      /** Makes every keystroke the value at once. */
      valueLiveUpdate: { type: "boolean", defaultValue: false },
    },
    events: { liveChange: { parameters: { value: { type: "string" }, newValue: { type: "string" } } } },
  },
  {
    /** What the user sees, even if it has not been committed yet. */
    getValue(): string {
      return this._getInputValue();
    },

    oninput(event: ControlEvent) {
      InputBase.prototype.oninput.call(this, event);
      if (!event.isMarked("invalid")) this._reportTyping(this.getValueLiveUpdate());
    },

    onpaste(event: ControlEvent) {
      pasteText(this, event);
    },

    onvekenter(event: ControlEvent) {
      event.setMarked();
    },

    /** A finger that scrolls the text is not meant for the containers around. */
    ontouchmove(event: ControlEvent) {
      if (event.target.scrollHeight > event.target.clientHeight) event.setMarked();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.TextArea": TextArea;
  }
}

export default TextArea;
