import type Control from "vek/ui/core/Control";
import Popup from "vek/ui/core/Popup";
import RenderManager from "vek/ui/core/RenderManager";
import ValueStateSupport from "vek/ui/core/ValueStateSupport";
import getText from "../helpers/getText";

interface Field extends Control {
  getValueState(): VekTypes["vek.ui.core.ValueState"];
  getValueStateText(): string;
}

/** The bubble under a field that says what is wrong, or right, with its value. */
export default class ValueStateMessage {
  private readonly field: Field;
  private popup?: Popup;
  private node?: HTMLElement;

  /** @param textOf For a field that keeps its text elsewhere. */
  constructor(
    field: Field,
    private readonly textOf = () => field.getValueStateText(),
  ) {
    this.field = field;
  }

  getId(): string {
    return `${this.field.getId()}-message`;
  }

  /** Shows the field's present state and text, in place of what was shown. */
  open(): void {
    this.close();
    const root = this.field.getDomRef();
    if (!root) return;
    this.node = this.draw();
    this.node.style.maxWidth = `min(max(${root.offsetWidth}px, 16rem), 100vw)`;
    this.popup ??= this.createPopup();
    this.popup
      .setContent(this.node)
      .open(0, Popup.Dock.BeginTop, Popup.Dock.BeginBottom, this.field, "0 4", "flipfit", true);
    if (this.node) this.describeField(true);
  }

  close(): void {
    this.popup?.close(0);
  }

  destroy(): void {
    this.popup?.destroy();
  }

  private createPopup(): Popup {
    const popup = new Popup().setShadow(false).setDurations(0, 0);
    popup.restoreFocus = false;
    return popup.attachClosed(() => {
      this.node?.remove();
      this.node = undefined;
      this.describeField(false);
    });
  }

  private draw(): HTMLElement {
    const state = this.field.getValueState();
    const holder = document.createElement("div");
    new RenderManager()
      .open("div", {
        id: this.getId(),
        class: ["vekMInputBaseMessage", `vekMInputBaseMessage${state}`],
        role: "tooltip",
        "aria-live": "assertive",
      })
      .element("span", { class: "vekUiInvisibleText" }, getText(`INPUTBASE_VALUE_STATE_${state.toUpperCase()}`))
      .element(
        "span",
        { id: `${this.getId()}-text`, class: "vekMInputBaseMessageText" },
        this.textOf() || ValueStateSupport.getAdditionalText(state),
      )
      .close("div")
      .flush(holder);
    return holder.firstElementChild as HTMLElement;
  }

  private describeField(isShown: boolean): void {
    const target = this.field.getFocusDomRef();
    const others =
      target
        ?.getAttribute("aria-describedby")
        ?.split(" ")
        .filter((id) => id !== this.getId()) ?? [];
    const ids = isShown ? [...others, this.getId()] : others;
    if (ids.length > 0) target?.setAttribute("aria-describedby", ids.join(" "));
    else target?.removeAttribute("aria-describedby");
  }
}
