/*
 * Writes the page as a fixed top area, a scrolling wrapper and a footer behind it. Header content
 * and anchor bar each have a place in the top area and one in the wrapper; the header's isFixed
 * decides which of the two is filled. The ids written here are those the page looks up after
 * drawing, so the containers are written even when empty. A separate method redraws the header
 * content alone.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import Device from "vek/ui/Device";
import type AnchorBar from "./AnchorBar";
import getText from "./getText";
import type ObjectPageLayout from "./ObjectPageLayout";

const darkIn = (page: ObjectPageLayout) => page._getHeaderDesign() === "Dark" && "vekContrast";

const ObjectPageLayoutRenderer = {
  render(output: RenderManager, page: ObjectPageLayout): void {
    const id = page.getId();
    const title = page.getHeaderTitle();
    const hasContent = page._hasHeaderContent();
    // Settled before rendering, when the page resets its header, and steady during the drawing. If
    // true, content and bar go above the wrapper and do not scroll.
    const isFixed = page._oHeader.isFixed;
    const bar = page._oOutline.hasAnchorBar ? page._oABHelper._getAnchorBar() : null;
    const hasSelectorInContent = page.getShowTitleInHeaderContent() && title?.getShowTitleSelector();

    output.open("div", {
      root: page,
      class: "vekUxAPObjectPageLayout",
      style: { height: page.getHeight() },
      role: title && "region",
      "aria-label": title?.getObjectTitle(),
    });
    if (Device.system.desktop) output.renderControl(page._getCustomScrollBar());

    output.open("header", {
      id: `${id}-headerTitle`,
      class: ["vekUxAPObjectPageHeaderTitle vekContrastPlus", darkIn(page)],
    });
    output.renderControl(title);
    // Called here and again inside the wrapper with the opposite condition, so the content appears
    // at most once while both containers exist.
    this._renderHeaderContentDOM(output, page, hasContent && isFixed, "-stickyHeaderContent", false);
    output.open("div", {
      id: `${id}-stickyAnchorBar`,
      class: "vekUxAPObjectPageStickyAnchorBar vekUxAPObjectPageNavigation",
    });
    this._renderAnchorBar(output, page, bar, isFixed);
    output.close("div").close("header");

    output.open("div", {
      id: `${id}-opwrapper`,
      class: ["vekUxAPObjectPageWrapper", !hasSelectorInContent && "vekUxAPObjectPageWrapperTransform"],
    });
    output.open("div", { id: `${id}-scroll`, class: "vekUxAPObjectPageScroll" });
    this._renderHeaderContentDOM(output, page, hasContent && !isFixed, "-headerContent", true);
    output.open("section", {
      id: `${id}-anchorBar`,
      class: ["vekUxAPObjectPageNavigation vekContrastPlus", darkIn(page)],
      role: "navigation",
      "aria-label": [title?.getObjectTitle(), getText("ANCHOR_BAR_LABEL")].filter(Boolean).join(", "),
    });
    this._renderAnchorBar(output, page, bar, !isFixed);
    output.close("section");
    output.element("h2", { class: "vekUxAPObjectPageOutline", "aria-label": getText("ANCHOR_BAR_LABEL") });
    output.open("section", {
      id: `${id}-sectionsContainer`,
      class: ["vekUxAPObjectPageContainer ui-helper-clearfix", !bar && "vekUxAPObjectPageContainerNoBar"],
    });
    output.renderControls(page.getSections()).close("section");
    this.renderFooterContent(output, page);
    // The spacer is the last thing inside the scrolling part, so its height extends how far the
    // page can scroll. The two closing tags end "-scroll" and "-opwrapper".
    output
      .element("div", { id: `${id}-spacer` })
      .close("div")
      .close("div");

    // Outside the wrapper, so the footer does not scroll with the sections.
    this._renderFooterContentInternal(output, page);
    output.close("div");
  },

  // Returns before the child page stripe as well, which keeps its id from being written twice.
  _renderAnchorBar(output: RenderManager, page: ObjectPageLayout, bar: AnchorBar | null, isHere: boolean): void {
    if (!isHere) return;
    if (page.getIsChildPage()) {
      // Counts all sections, shown or not: one gives a bar without the class, two give it.
      const stripe = page.getSections().length > 1 && "vekUxAPObjectChildPage";
      output.element("div", { id: `${page.getId()}-childPageBar`, class: stripe });
    }
    output.renderControl(bar);
  },

  _renderHeaderContentDOM(
    output: RenderManager,
    page: ObjectPageLayout,
    isHere: boolean,
    suffix: string,
    contrast: boolean,
  ): void {
    const name = "vekUxAPObjectPageHeaderDetails";
    output.open("header", {
      id: page.getId() + suffix,
      class: [
        "ui-helper-clearfix",
        name,
        `${name}Design-${page._getHeaderDesign()}`,
        contrast && ["vekContrastPlus", darkIn(page)],
      ],
      "data-vek-ui-customfastnavgroup": "true",
    });
    // Only the inside depends on the place; the element around it is needed in any case, for the
    // page observes and measures it.
    if (isHere) this.renderHeaderContent(output, page);
    output.close("header");
  },

  renderHeaderContent(output: RenderManager, page: ObjectPageLayout): void {
    output.renderControl(page._getHeaderContent());
  },

  /** Hook: may write behind the sections, inside what scrolls. */
  renderFooterContent(_output: RenderManager, _page: ObjectPageLayout): void {},

  _renderFooterContentInternal(output: RenderManager, page: ObjectPageLayout): void {
    // With a footer present, the wrapper is written even while showFooter is off, and merely
    // hidden. That lets the page show it later by changing classes, without a redraw.
    if (!page.getFooter()) return;
    output.open("footer", {
      id: `${page.getId()}-footerWrapper`,
      class: [
        "vekUxAPObjectPageFooter vekMFooter-CTX vekContrast vekContrastPlus",
        !page.getShowFooter() && "vekUiHidden",
      ],
    });
    output.renderControl(page.getFooter()).close("footer");
  },

  /** Draws the header content anew, without the page. */
  _rerenderHeaderContentArea(output: RenderManager, page: ObjectPageLayout): void {
    // An expanded header has its content in the top area just as a fixed one does; otherwise it is
    // in the scrolling part. If the page has not been drawn, there is no target and nothing is
    // written.
    const isAtTop = page._oHeader.isFixed || page._oHeader.isExpanded;
    const target = page.getDomRef(isAtTop ? "stickyHeaderContent" : "headerContent");
    if (!target) return;
    this.renderHeaderContent(output, page);
    output.flush(target);
  },
};

export default ObjectPageLayoutRenderer;
