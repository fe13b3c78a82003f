import type Control from "vek/ui/core/Control";
import jQuery from "vek/ui/thirdparty/jquery";
import dom from "vek.util.dom";

declare global {
  /** What the framework adds to element sets. */
  interface JQuery {
    /** For each element, the nearest control around it. */
    control(): Control[];
    control(index: number): Control | undefined;
    /** Places a new control of the class into each element. */
    vekui(className: string, id?: string, settings?: Record<string, unknown>): this;
    firstFocusableDomRef(): HTMLElement | null;
    lastFocusableDomRef(): HTMLElement | null;
    cursorPos(): number;
    cursorPos(position: number): this;
    selectText(start?: number, end?: number): this;
    getSelectedText(): string;
    /** The distance scrolled from the left edge, also where the content runs from right to left. */
    scrollLeftRTL(): number;
    scrollLeftRTL(position: number): this;
  }

  interface VekUtil {
    fn: JQuery;
  }
}

const fn = {
  control(this: JQuery, index?: number) {
    const controls = this.toArray().flatMap((node) => {
      const id = node instanceof Element && node.closest("[data-vek-ui]")?.getAttribute("data-vek-ui");
      return (id && vek.ui.getCore().byId(id)) || [];
    });
    return typeof index === "number" && !Number.isNaN(index) ? controls.at(index) : controls;
  },

  vekui(this: JQuery, className: string, id?: string, settings: Record<string, unknown> = {}) {
    const found = vek.util.getObject(className.includes(".") ? className : `vek.ui.commons.${className}`);
    if (typeof found !== "function") return this;
    const { press } = settings;
    for (const element of this) {
      const own = typeof press === "function" ? { ...settings, press: press.bind(element) } : settings;
      new (found as typeof Control)(id, own as object).placeAt(element);
    }
    return this;
  },

  firstFocusableDomRef(this: JQuery) {
    return dom.tabbables(this[0])[0] ?? null;
  },

  lastFocusableDomRef(this: JQuery) {
    return dom.tabbables(this[0]).at(-1) ?? null;
  },

  cursorPos(this: JQuery, position?: number) {
    return position === undefined ? (textField(this)?.selectionStart ?? -1) : this.selectText(position, position);
  },

  selectText(this: JQuery, start = 0, end?: number) {
    const field = textField(this);
    field?.setSelectionRange(Math.max(start, 0), Math.max(end ?? field.value.length, 0));
    return this;
  },

  getSelectedText(this: JQuery) {
    const field = textField(this);
    return field?.value.slice(field.selectionStart ?? 0, field.selectionEnd ?? 0) ?? "";
  },

  scrollLeftRTL(this: JQuery, position?: number) {
    const element = this[0];
    if (!element) return position === undefined ? undefined : this;
    const origin = getComputedStyle(element).direction === "rtl" ? element.scrollWidth - element.clientWidth : 0;
    if (position === undefined) return origin + element.scrollLeft;
    element.scrollLeft = position - origin;
    return this;
  },
};

/** Fields of some types, such as number and email, keep their selection to themselves. */
function textField(set: JQuery): HTMLInputElement | undefined {
  const field = set[0] as HTMLInputElement | undefined;
  return typeof field?.selectionStart === "number" ? field : undefined;
}

vek.util.fn = Object.assign(jQuery.fn, fn);

export default fn;
