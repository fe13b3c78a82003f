import type Control from "vek/ui/core/Control";
import Popup from "vek/ui/core/Popup";
import RenderManager from "vek/ui/core/RenderManager";
import setAttribute from "vek/ui/core/util/setAttribute";
import ValueStateSupport from "vek/ui/core/ValueStateSupport";
import getText from "../helpers/getText";

interface Field extends Control {
  getValueState(): VekTypes["vek.ui.core.ValueState"];
  getValueStateText(): string;
}

/**
 * What is wrong, or right, with a field's value: a bubble under it while the user is there, and a hidden text that describes it
 * once he has left. So who comes back hears it once, with all else, and on a phone also who only feels for the field.
 */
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
    this.hide();
    const root = this.field.getDomRef();
    if (!root) return;
    this.node = this.draw();
    this.node.style.maxWidth = `min(max(${root.offsetWidth}px, 16rem), 100vw)`;
    this.popup ??= this.createPopup();
    this.popup
      .setContent(this.node)
      .open(0, Popup.Dock.BeginTop, Popup.Dock.BeginBottom, this.field, "0 4", "flipfit", true);
  }

  close(): void {
    this.hide();
    this.describeField();
  }

  destroy(): void {
    this.popup?.destroy();
  }

  private hide(): void {
    this.popup?.close(0);
  }

  private createPopup(): Popup {
    const popup = new Popup().setShadow(false).setDurations(0, 0);
    popup.restoreFocus = false;
    return popup.attachClosed(() => {
      this.node?.remove();
      this.node = undefined;
    });
  }

  private get text(): string {
    const state = this.field.getValueState();
    return state === "None" ? "" : this.textOf() || ValueStateSupport.getAdditionalText(state) || "";
  }

  private draw(): HTMLElement {
    const { field, text } = this;
    const state = field.getValueState();
    const isDescribed = field.getDomRef("state")?.textContent === text;
    const toldText = {
      id: `${this.getId()}-text`,
      class: "vekMInputBaseMessageText",
      // Of the whole bubble, a screen reader would tell its name, its text and each part.
      "aria-live": isDescribed ? null : "assertive",
    };
    const holder = document.createElement("div");
    new RenderManager()
      .open("div", {
        id: this.getId(),
        class: ["vekMInputBaseMessage", `vekMInputBaseMessage${state}`],
        role: "tooltip",
      })
      .element("span", { class: "vekUiInvisibleText" }, getText(`INPUTBASE_VALUE_STATE_${state.toUpperCase()}`))
      .element("span", toldText, text)
      .close("div")
      .flush(holder);
    return holder.firstElementChild as HTMLElement;
  }

  private describeField(): void {
    const { field, text } = this;
    const id = `${field.getId()}-state`;
    const target = field.getFocusDomRef();
    const ids = (target?.getAttribute("aria-describedby") ?? "").split(" ").filter((one) => one && one !== id);
    field.getDomRef("state")?.remove();
    if (text) {
      const note = Object.assign(document.createElement("span"), { id, className: "vekUiInvisibleText" });
      Object.assign(note, { ariaHidden: "true", textContent: text });
      field.getDomRef()?.append(note);
      ids.push(id);
    }
    setAttribute(target, "aria-describedby", ids.join(" "));
  }
}
