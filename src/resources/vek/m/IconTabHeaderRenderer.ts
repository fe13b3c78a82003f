/*
 * Writes the markup of the tab strip: an arrow, the scrolling container with tabs and separators,
 * the second arrow and, if wanted, the button for the list of all tabs. Traits that concern all
 * tabs are worked out once in render and handed down as a Look. The markup does not show which tab
 * is selected; the header marks it after the drawing. Arrows, icons and the overflow button are
 * controls that the header and its items keep between drawings.
 */
import Configuration from "vek/ui/core/Configuration";
import type RenderManager from "vek/ui/core/RenderManager";
import dirOf from "./helpers/dirOf";
import getText from "./helpers/getText";
import IconTabFilter from "./IconTabFilter";
import type IconTabHeader from "./IconTabHeader";
import type IconTabSeparator from "./IconTabSeparator";

/** What all tabs of a header have in common. */
interface Look {
  isTextOnly: boolean;
  isInLine: boolean;
  upperCaseClass: string | false | undefined;
}

/**
 * These colours carry a meaning, so they are also written out as a hidden text that the label of
 * the tab refers to.
 */
const DESCRIBED_COLORS = ["Positive", "Critical", "Negative"];
/**
 * Passed as the classes to take off an icon. Its control is kept between drawings, and the class
 * of a former colour would otherwise stay beside the new one.
 */
const COLOR_CLASSES = [...DESCRIBED_COLORS, "Default", "Neutral"].map((color) => `vekMITBFilter${color}`);

const IconTabHeaderRenderer = {
  render(output: RenderManager, header: IconTabHeader): void {
    const id = header.getId();
    const upperCaseClass = header._getBar()?.getUpperCase() && "vekMITBTextUpperCase";
    const look = { isTextOnly: header._isTextOnly(), isInLine: header._isInLine(), upperCaseClass };
    // Taken from the last overflow check, so that a redraw does not lose the arrows until the
    // header has measured again.
    const scrollClasses = [
      "vekMITBScrollable",
      header._bPreviousScrollForward ? "vekMITBScrollForward" : "vekMITBNoScrollForward",
      header._bPreviousScrollBack ? "vekMITBScrollBack" : "vekMITBNoScrollBack",
    ];
    output.open("div", {
      root: header,
      role: "tablist",
      class: [
        "vekMITH vekContrastPlus",
        header.getShowOverflowSelectList() && "vekMITHOverflowList",
        header._scrollable ? scrollClasses : "vekMITBNotScrollable",
        upperCaseClass,
      ],
    });
    // Both arrows stand outside the container and so do not move with the tabs.
    output.renderControl(header._getScrollingArrow("left"));
    output.open("div", { id: `${id}-scrollContainer`, class: "vekMITBScrollContainer" });
    output.open("div", {
      id: `${id}-head`,
      class: [
        "vekMITBHead",
        look.isTextOnly && "vekMITBTextOnly",
        header._hasNoText() && "vekMITBNoText",
        look.isInLine && "vekMITBInLine",
      ],
    });
    for (const item of header.getItems()) {
      if (!(item instanceof IconTabFilter)) this.renderSeparator(output, header, item);
      else if (item.getVisible()) this.renderFilter(output, header, item, look);
    }
    output.close("div").close("div").renderControl(header._getScrollingArrow("right"));
    if (header.getShowOverflowSelectList()) this.renderOverflowButton(output, header, look);
    output.close("div");
  },

  renderSeparator(output: RenderManager, header: IconTabHeader, separator: IconTabSeparator): void {
    const hasIcon = separator.getIcon() !== "";
    output.open("div", {
      root: separator,
      class: ["vekMITBItem vekMITBSep", !hasIcon && "vekMITBSepLine"],
      role: hasIcon ? "img" : "separator",
      "aria-label": hasIcon ? getText("ICONTABBAR_NEXTSTEP") : null,
      // To a screen reader, a tab list holds nothing but tabs.
      "aria-hidden": true,
    });
    if (hasIcon) output.renderControl(separator._getImageControl(["vekMITBSepIcon"], header));
    output.close("div");
  },

  renderFilter(output: RenderManager, header: IconTabHeader, filter: IconTabFilter, look: Look): void {
    const id = filter.getId();
    const bar = header._getBar();
    const isHorizontal = filter.getDesign() === "Horizontal";
    // Each tab starts out as not selected; _markSelection of the header sets the real state as
    // soon as the nodes exist.
    output.open("div", {
      root: filter,
      role: "tab",
      "aria-controls": bar && `${bar.getId()}-content`,
      "aria-labelledby": labelIds(filter),
      "aria-disabled": filter.getEnabled() ? null : true,
      "aria-selected": false,
      title: filter.getTooltip_AsString(),
      class: [
        `vekMITBItem vekMITB${filter.getDesign()}`,
        !filter.getCount() && "vekMITBItemNoCount",
        filter.getShowAll() ? "vekMITBAll" : `vekMITBFilter vekMITBFilter${filter.getIconColor()}`,
        !filter.getEnabled() && "vekMITBDisabled",
      ],
    });
    if (!look.isInLine) {
      output.open("div", { id: `${id}-tab`, class: "vekMITBTab" });
      this.renderIcon(output, header, filter, look);
      // A vertical tab has icon and count in one box and its text below. A horizontal one closes
      // the box after the icon and opens a wrapper for count and text, which ends after the text.
      // With showAll there is no second box, and the first one encloses the text instead. Either
      // way one element is open here, and it must be closed exactly once.
      if (isHorizontal && !filter.getShowAll()) output.close("div").open("div", { class: "vekMITBHorizontalWrapper" });
      // A horizontal tab without a count gets a no-break space, so that the line of the count is
      // not empty.
      const count = filter.getCount() || (isHorizontal ? "\u00a0" : "");
      output.element("span", { id: `${id}-count`, class: "vekMITBCount" }, count);
      if (!isHorizontal) output.close("div");
      if (filter.getCount()) output.write(" ");
    }
    if (filter.getText()) {
      const dir = look.isInLine ? "ltr" : dirOf(filter);
      const attributes = { id: `${id}-text`, class: ["vekMITBText", look.upperCaseClass], dir };
      output.element("div", attributes, look.isInLine ? inlineText(filter) : filter.getText());
    }
    if (isHorizontal && !look.isInLine) output.close("div");
    output.element("div", { class: "vekMITBContentArrow" }).close("div");
  },

  renderIcon(output: RenderManager, header: IconTabHeader, filter: IconTabFilter, look: Look): void {
    // A tab for all items shows its large count in place of the icon.
    if (filter.getShowAll() && filter.getIcon()) return;
    const color = filter.getIconColor();
    if (DESCRIBED_COLORS.includes(color)) {
      const attributes = { id: `${filter.getId()}-iconColor`, style: { display: "none" } };
      output.element("div", attributes, getText(`ICONTABBAR_ICONCOLOR_${color.toUpperCase()}`));
    }
    if (filter.getIcon()) {
      const classes = ["vekMITBFilterIcon", `vekMITBFilter${color}`];
      output.renderControl(filter._getImageControl(classes, header, COLOR_CLASSES));
    } else if (!filter.getShowAll() && !look.isTextOnly) {
      // Holds the place of the icon, which is needed only if some other tab has one.
      output.element("span", { class: "vekMITBFilterNoIcon" }, " ");
    }
  },

  /** A short cut for pointers; keys and screen readers reach every tab in the strip itself. */
  renderOverflowButton(output: RenderManager, header: IconTabHeader, { isInLine, isTextOnly }: Look): void {
    const isLow = header._hasNoText() || header.getTabFilters().some((filter) => filter.getDesign() === "Horizontal");
    // The button is kept between drawings, so each class has to be switched both ways, not just
    // added.
    const button = header
      ._getOverflowButton()
      .toggleStyleClass("vekMBtnInline", isInLine)
      .toggleStyleClass("vekMBtnTextOnly", !isInLine && isTextOnly)
      .toggleStyleClass("vekMBtnNoText", !isTextOnly && isLow);
    output.open("div", { class: "vekMITHOverflow", "aria-hidden": true }).renderControl(button).close("div");
  },
};

/** In the order of the markup, so that the name holds what can be read. */
function labelIds(filter: IconTabFilter): string | undefined {
  const parts = [filter.getCount() && "count", filter.getText() && "text", filter.getIcon() && "icon"].filter(Boolean);
  // Without any part to point to, the attribute is left out instead of naming nothing.
  if (parts.length === 0) return undefined;
  if (DESCRIBED_COLORS.includes(filter.getIconColor())) parts.push("iconColor");
  // For a tab with the id "t", the count "3", the text "Open", no icon and the colour "Negative",
  // this gives "t-count t-text t-iconColor".
  return parts.map((part) => `${filter.getId()}-${part}`).join(" ");
}

/** It is written from left to right, so the count changes sides by hand. */
function inlineText(filter: IconTabFilter): string {
  const [text, count] = [filter.getText(), filter.getCount()];
  if (!count) return text;
  // The text "Open" with the count "3" becomes "Open (3)", and "(3) Open" in a right-to-left page.
  return Configuration.current.getRTL() ? `(${count}) ${text}` : `${text} (${count})`;
}

export default IconTabHeaderRenderer;
