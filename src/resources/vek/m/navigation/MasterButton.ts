import type Control from "vek/ui/core/Control";
import Bar from "../Bar";
import Button from "../Button";
import getText from "../helpers/getText";
import Page from "../Page";
import Toolbar from "../Toolbar";

/** The button that brings a hidden master area into view. It stands in the header of the present detail page. */
export default class MasterButton {
  /** Stands at the edge of a detail page that shows no such header: a launchpad may have one of its own for all apps. */
  readonly handle: Button;
  private button?: Button;

  constructor(
    private readonly id: string,
    private readonly onPress: () => void,
  ) {
    const settings = { icon: "vek-icon://slim-arrow-right", tooltip: getText("SPLITCONTAINER_NAVIGATION") };
    this.handle = new Button(`${id}Handle`, { ...settings, press: onPress });
    this.handle.addStyleClass("vekMSplitContainerHandle");
  }

  /** The one that users see. */
  get shown(): Button {
    return this.control.getDomRef()?.checkVisibility() ? this.control : this.handle;
  }

  /** Made anew where it has been destroyed with the page that held it. */
  get control(): Button {
    if (!this.button || this.button.bIsDestroyed) {
      this.button = new Button(this.id, { icon: "vek-icon://menu-2", type: "Transparent", press: this.onPress });
      this.button.addStyleClass("vekMSplitContainerBtn");
    }
    return this.button;
  }

  /** @param detail A page, or something that holds one, such as a view. Without one the button leaves. */
  showIn(detail: Control | undefined): void {
    const page = detail instanceof Page ? detail : detail?.findElements(true).find((inner) => inner instanceof Page);
    const header = (page as Page | undefined)?._getAnyHeader();
    const button = this.control;
    const holder = button.getParent();
    if (holder === header) return;
    holder?.removeAggregation(button.sParentAggregationName as string, button);
    button.setTooltip(getText("SPLITCONTAINER_NAVIGATION"));
    if (header instanceof Bar) header.insertContentLeft(button, 0);
    else if (header instanceof Toolbar) header.insertContent(button, 0);
  }

  destroy(): void {
    this.button?.destroy();
  }
}
