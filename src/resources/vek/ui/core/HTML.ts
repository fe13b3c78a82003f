import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "./Control";
import RenderManager from "./RenderManager";
import type sanitizer from "./sanitizer";

interface HTML extends Declared<typeof HTML> {
  /** The nodes of the last drawing, and the markup that they were made of. */
  _oKept?: { root: HTMLElement; markup: string };
}

/** Shows markup as it is. For markup that the app has not written itself, set `sanitizeContent`, which also boxes it in. */
const HTML = defineClass("vek.ui.core.HTML").extends(
  Control,
  {
    library: "vek.ui.core",
    properties: {
      content: { type: "string" },
      /** Keeps the nodes, with all that has been done to them, until the content changes. */
      preferDOM: { type: "boolean", defaultValue: true },
      sanitizeContent: { type: "boolean", defaultValue: false },
    },
    events: { afterRendering: { parameters: { isPreservedDOM: { type: "boolean" } } } },
  },
  {
    renderer(output: RenderManager, control: HTML): void {
      const template = Object.assign(document.createElement("template"), { innerHTML: control._getMarkup().trim() });
      const only = template.content.childNodes.length === 1 ? template.content.firstElementChild : null;
      const inner = (node: Element) => (control._getKeptRoot() ? "" : node.innerHTML);
      if (control.getSanitizeContent()) {
        output.open("div", { root: control, class: "vekUiForeignMarkup" }).write(inner(template)).close("div");
        return;
      }
      if (!only || (only.id && only.id !== control.getId())) {
        // The control needs one root with its id; this one takes no part in the layout.
        const style = { display: template.innerHTML && "contents" };
        output.open("div", { root: control, style }).write(inner(template)).close("div");
        return;
      }
      output.openStart(only.localName, { root: control, class: only.getAttribute("class") });
      for (const { name, value } of only.attributes) {
        if (name !== "id" && name !== "class") output.writeAttributeEscaped(name, value);
      }
      output.openEnd();
      if (!RenderManager.isVoidTag(only.localName)) output.write(inner(only)).close(only.localName);
    },

    _getMarkup(): string {
      if (!this.getSanitizeContent()) return this.getContent();
      // It is large, and a page that shows only its own markup does without it.
      return vek.ui.requireSync<typeof sanitizer>("vek/ui/core/sanitizer").sanitize(this.getContent());
    },

    _getKeptRoot(): HTMLElement | undefined {
      return this.getPreferDOM() && this._oKept?.markup === this._getMarkup() ? this._oKept.root : undefined;
    },

    onAfterRendering(): void {
      const drawn = this.getDomRef();
      const kept = this._getKeptRoot();
      if (!drawn) return;
      if (kept) {
        kept.classList.add(...drawn.classList);
        drawn.replaceWith(kept);
      }
      this._oKept = { root: kept ?? drawn, markup: this._getMarkup() };
      this.fireAfterRendering({ isPreservedDOM: Boolean(kept) });
    },

    exit(): void {
      this._oKept = undefined;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.core.HTML": HTML;
  }
}

export default HTML;
