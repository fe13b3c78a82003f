/*
 * Draws the popover as a dialog: a focus guard at each end, the arrow, and between them a wrapper
 * with title bar or custom header, sub-header, content and footer. The ids and classes written
 * here are what the popover later looks up to place, size, fade and resize itself, so both have to
 * change together.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import getText from "./helpers/getText";
import type Popover from "./Popover";
import popupParts from "./popupParts";

const PopoverRenderer = {
  render(output: RenderManager, popover: Popover): void {
    const id = popover.getId();
    const header = popover.getCustomHeader();
    const buttons = [popover.getBeginButton(), popover.getEndButton()].filter((button) => !!button);
    // The two buttons have one place at a time: the title bar, or a row of their own at the
    // bottom.
    const hasHeaderButtons = buttons.length > 0 && !popover._bButtonsInFooter;
    // A custom header displaces the title bar and with it the buttons, unless these stand in the
    // footer.
    const hasTitleBar = !header && popover.getShowHeader() && Boolean(popover.getTitle() || hasHeaderButtons);
    // The id of what names the dialog: the custom header, else the title if it is drawn, else
    // nothing.
    const label = header?.getId() ?? (hasTitleBar && popover.getTitle() ? `${id}-title` : null);
    // Without any such element the name goes into aria-label. With showHeader off and the title
    // "Details", that label is "Details"; with no title either, it is the general text.
    const isNamed = label || popover.getAriaLabelledBy().length > 0;
    output.open("div", {
      root: popover,
      class: [
        "vekMPopover vekMPopup-CTX",
        popover.oPopup._isShown() && popover.oPopup._oLastPosition ? "vekMPopoverOpaque" : "vekMPopoverTransparent",
        popover._hasSingleScrollableContent() && "vekMPopoverWithScrollCont",
        popover.getBounce() && "vekMPopoverBounce",
      ],
      style: { display: !popover.isOpen() && "none" },
      aria: {
        role: "dialog",
        modal: popover.getModal() || null,
        label: isNamed ? null : popover.getTitle() || getText("POPOVER_LABEL"),
        labelledby: label ? { value: label, append: true } : undefined,
      },
      title: popover.getTooltip_AsString(),
      tabindex: -1,
    });
    // When the focus reaches a guard, onfocusin() of the popover passes it on.
    popupParts.renderGuard(output, popover, "firstfe");
    if (popover.getShowArrow()) output.element("span", { id: `${id}-arrow`, class: "vekMPopoverArr" });

    output.open("div", { class: "vekMPopoverWrapper" });
    if (hasTitleBar) PopoverRenderer.renderTitleBar(output, popover);
    popupParts.renderBar(output, header, "header", "vekMPopoverHeader");
    popupParts.renderBar(output, popover.getSubHeader(), "subheader", "vekMPopoverSubHeader");
    PopoverRenderer.renderContent(output, popover);
    popupParts.renderBar(output, popover.getFooter(), "footer", "vekMPopoverFooter");
    // These are the same controls that the title bar would show, and hasHeaderButtons is false
    // here, so they are not drawn twice.
    if (buttons.length > 0 && popover._bButtonsInFooter) {
      output.open("div", { class: "vekMPopoverButtons" }).renderControls(buttons).close("div");
    }
    output.close("div");

    if (popover.getResizable())
      output.writeIcon("vek-icon://resize-corner", ["vekMPopoverResizeHandle"], { title: "", "aria-hidden": true });
    popupParts.renderGuard(output, popover, "lastfe");
    output.close("div");
  },

  renderTitleBar(output: RenderManager, popover: Popover): void {
    const id = popover.getId();
    const hasButtons = !popover._bButtonsInFooter;
    output.open("div", { id: `${id}-header`, class: "vekMPopoverHeader vekMPopoverTitle" });
    if (hasButtons) output.renderControl(popover.getBeginButton());
    // An empty title is drawn as a span, because an empty h2 would be announced as a heading
    // without text. This happens when only the buttons call for the bar.
    output.element(
      popover.getTitle() ? "h2" : "span",
      { id: `${id}-title`, class: "vekMPopoverTitleText" },
      popover.getTitle(),
    );
    if (hasButtons) output.renderControl(popover.getEndButton());
    output.close("div");
  },

  renderContent(output: RenderManager, popover: Popover): void {
    const id = popover.getId();
    // The content lays itself out before the popover does.
    const unlessRelative = (size: string) => !size.endsWith("%") && size;
    // Percentages are left out here and set as absolute sizes by _clearCSSStyles(): "20rem" is
    // written at once, "50%" is not.
    const style = {
      width: unlessRelative(popover.getContentWidth()),
      height: unlessRelative(popover.getContentHeight()),
    };
    output.open("div", { id: `${id}-cont`, class: "vekMPopoverCont", style });
    output.open("div", { id: `${id}-scroll`, class: "vekMPopoverScroll" });
    output.renderControls(popover.getContent()).close("div").close("div");
  },
};

export default PopoverRenderer;
