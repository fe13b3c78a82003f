import type Button from "vek/m/Button";
import OverflowToolbarLayoutData from "vek/m/OverflowToolbarLayoutData";
import Popover from "vek/m/Popover";
import type Control from "vek/ui/core/Control";
import InvisibleText from "vek/ui/core/InvisibleText";
import Device from "vek/ui/Device";
import getText from "../../getText";
import isRTL from "../../misc/isRTL";
import type AssociateContainer from "../AssociateContainer";
import type Toolbar from "../Toolbar";
import iconButton from "./iconButton";
import legendOffset from "./legendOffset";

/** The popover that shows a toolbar's legend. It outlives the buttons that open it. */
export default class LegendPopover {
  readonly popover: Popover;

  constructor(private readonly toolbar: Toolbar) {
    const name = toolbar.lifetime.own(new InvisibleText({ text: getText("LEGEND_TITLE") }).toStatic());
    this.popover = new Popover(`${toolbar.getId()}-legendPopover`, {
      placement: "Bottom",
      showArrow: false,
      showHeader: false,
      ariaLabelledBy: name,
    });
    toolbar.addAggregation("_popups", this.popover, true);
  }

  createButton(): Button {
    const legend = this.toolbar.getLegend();
    if (this.popover.getContent()[0] !== legend) {
      this.popover.close().removeAllContent();
      if (legend) this.popover.addContent(legend);
    }
    const button: Button = iconButton(
      `${this.toolbar.getId()}-legend`,
      "vek-icon://legend",
      getText("TLTP_SHOW_LEGEND"),
      () => this.toggle(button),
    );
    return button
      .setVisible(Boolean(legend))
      .setLayoutData(new OverflowToolbarLayoutData({ closeOverflowOnInteraction: false }));
  }

  private toggle(button: Button): void {
    this.popover.setOffsetX(this._calcOffsetForLegendPopover());
    if (this.popover.isOpen()) this.popover.close();
    else this.popover.openBy(button);
  }

  private _calcOffsetForLegendPopover(): number {
    if (isRTL()) return 140;
    const content = this.popover.getContent()[0] as Partial<AssociateContainer> | undefined;
    const legend: (Control & { getWidth?(): string }) | undefined = content?._getShown?.();
    const width = Number.parseInt(legend?.getWidth?.() ?? "", 10);
    if (Number.isNaN(width)) return 0;
    const pixelRatio = window.devicePixelRatio || 1;
    return legendOffset(
      width,
      Device.browser.name === "cr" ? window.outerWidth / window.innerWidth : pixelRatio,
      pixelRatio,
    );
  }
}
