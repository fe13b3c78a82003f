import isComposing from "vek/ui/core/input/isComposing";
import type Lifetime from "vek/ui/util/Lifetime";
import getText from "../getText";

/** @param text None where the user has cancelled or changed nothing. */
type OnEnd = (text: string | undefined, byKey: boolean) => void;

/** Gives an empty label a size. */
const FILLER = "_?_";
const TYPOGRAPHY = ["font-family", "font-size", "font-weight", "font-style", "line-height", "letter-spacing"];
/** The overlays beneath would select, drag, remove or open their menu. */
const OWN_EVENTS = ["dragstart", "drag", "dragend", "click", "mousedown", "keydown", "contextmenu"];

/** A field that lies over a label's text, until Enter, Escape, the loss of the focus, or the end of its lifetime. */
export default class LabelEditor {
  readonly oldText: string;
  private readonly field = document.createElement("div");

  /** @param label None for a part whose label is empty and not drawn: the field then lies at its top. */
  constructor(
    label: HTMLElement | undefined,
    host: HTMLElement,
    private readonly lifetime: Lifetime,
    private readonly onEnd: OnEnd,
  ) {
    const { field } = this;
    const wrapper = Object.assign(document.createElement("div"), { className: "vekUiRtaEditableField" });
    const filler = new Text(FILLER);
    field.textContent = label?.textContent ?? "";
    this.oldText = this.read();
    if (!this.oldText) label?.append(filler);

    Object.assign(field, {
      contentEditable: "true",
      role: "textbox",
      ariaLabel: getText("RENAME_LABEL"),
      enterKeyHint: "done",
    });
    const style = getComputedStyle(label ?? host);
    for (const name of TYPOGRAPHY) field.style.setProperty(name, style.getPropertyValue(name));
    wrapper.append(field);
    host.append(wrapper);
    if (label) {
      place(wrapper, label, host);
      label.style.visibility = "hidden";
    }

    for (const type of OWN_EVENTS) lifetime.listen(wrapper, type, (event) => event.stopPropagation());
    lifetime.listen(field, "keydown", (event) => this.onKeyDown(event));
    lifetime.listen(field, "blur", () => this.commit());
    lifetime.own(() => {
      wrapper.remove();
      filler.remove();
      if (label) label.style.visibility = "";
    });
    field.focus();
    getSelection()?.selectAllChildren(field);
  }

  commit(byKey = false): void {
    const text = this.read();
    this.end(text === this.oldText ? undefined : text, byKey);
  }

  private onKeyDown(event: KeyboardEvent): void {
    if (isComposing(event) || (event.key !== "Enter" && event.key !== "Escape")) return;
    event.preventDefault();
    if (event.key === "Enter") this.commit(true);
    else this.end(undefined, true);
  }

  private end(text: string | undefined, byKey: boolean): void {
    if (this.lifetime.hasEnded) return;
    this.lifetime.end();
    this.onEnd(text, byKey);
  }

  /** One line, whatever was pasted. */
  private read(): string {
    return (this.field.textContent ?? "").replace(/\s+/g, " ").trim();
  }
}

/** Over the text itself, which a label may indent or align to its end. */
function place(wrapper: HTMLElement, label: HTMLElement, host: HTMLElement): void {
  const range = new Range();
  range.selectNodeContents(label);
  const [text, frame] = [range.getBoundingClientRect(), host.getBoundingClientRect()];
  const start = getComputedStyle(host).direction === "rtl" ? frame.right - text.right : text.left - frame.left;
  wrapper.style.insetInlineStart = `${start}px`;
  wrapper.style.top = `${text.top - frame.top + (text.height - wrapper.offsetHeight) / 2}px`;
}
