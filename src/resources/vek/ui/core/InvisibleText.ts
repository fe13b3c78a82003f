import defineClass, { type Declared } from "vek/ui/base/defineClass";
import dom from "vek.util.dom";
import log from "vek.util.log";
import Control from "./Control";
import type RenderManager from "./RenderManager";

interface InvisibleText extends Declared<typeof InvisibleText> {}

/** A text that is not seen, but that ARIA attributes of other controls can refer to. */
const InvisibleText = defineClass("vek.ui.core.InvisibleText").extends(
  Control,
  {
    library: "vek.ui.core",
    publicMethods: ["toStatic"],
    properties: { text: { type: "string", defaultValue: "" } },
  },
  {
    renderer(output: RenderManager, control: InvisibleText): void {
      output.element("span", { root: control, class: "vekUiInvisibleText", "aria-hidden": true }, control.getText());
    },

    setText<This>(this: This, text?: string | null): This {
      const control = this as InvisibleText;
      const node = control.setProperty("text", text, true).getDomRef();
      if (node) dom.setText(node, control.getText());
      return this;
    },

    setBusy: unsupported("Property busy"),
    setBusyIndicatorDelay: unsupported("Property busyIndicatorDelay"),
    setVisible: unsupported("Property visible"),
    setTooltip: unsupported("Aggregation tooltip"),

    /** Draws the text into the static area at once, so that one text can serve many controls. */
    toStatic<This extends Control>(this: This): This {
      const core = vek.ui.getCore();
      try {
        const output = core.createRenderManager();
        output.render(this, core.getStaticAreaRef());
        output.destroy();
      } catch {
        // The page has no body yet.
        this.placeAt("vek-ui-static");
      }
      return this;
    },
  },
);

function unsupported(member: string) {
  return function <This>(this: This, ..._ignored: unknown[]): This {
    log.warning(`${member} is not supported by control vek.ui.core.InvisibleText.`);
    return this;
  };
}

declare global {
  interface VekTypes {
    "vek.ui.core.InvisibleText": InvisibleText;
  }
}

export default InvisibleText;
