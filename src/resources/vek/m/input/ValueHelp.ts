import Icon from "vek/ui/core/Icon";
import type { ControlEvent } from "vek.util.events";
import type Input from "../Input";

/** The way to values that are looked for elsewhere: the icon in an input, or all of the input if nothing can be typed. */
export default class ValueHelp {
  readonly #input: Input;
  #icon?: Icon;

  constructor(input: Input) {
    this.#input = input;
  }

  get isOffered(): boolean {
    return this.#input.getShowValueHelp() && this.#input._isChangeable();
  }

  /** Then the input takes no typing. */
  get isOnlyWay(): boolean {
    return this.isOffered && this.#input.getValueHelpOnly();
  }

  get icon(): Icon | undefined {
    return this.#icon;
  }

  getIcon(): Icon {
    this.#icon ??= new Icon(`${this.#input.getId()}__vhi`, {
      src: "vek-icon://value-help",
      useIconTooltip: false,
      noTabStop: true,
      press: () => this.#input.getValueHelpOnly() || this.#request(),
    })
      .addStyleClass("vekMInputValHelpInner")
      .setParent(this.#input, null, true);
    return this.#icon;
  }

  #request(): void {
    this.#input.fireValueHelpRequest({ fromSuggestions: false });
  }

  onTap(): void {
    if (this.isOnlyWay) this.#request();
  }

  onShowKey(event: ControlEvent): void {
    if (!this.isOffered) return;
    event.preventDefault();
    event.setMarked();
    this.#request();
  }

  onSelectKey(event: ControlEvent): void {
    if (this.isOnlyWay) this.#input.onvekshow(event);
  }

  destroy(): void {
    this.#icon?.destroy();
  }
}
