/*
 * Draws a carousel as one focusable group: a strip of pages and, where there is more than one
 * page, the means to move between them. `render` settles the side of the page indicator once and
 * passes it down, so that the controls and the strip's offset classes agree. Controls at the top
 * are written before the strip, those at the bottom after it and after any arrows laid over the
 * content. The pages and arrows themselves are controls that the carousel hands out during the
 * drawing. The markup is written in order, so each method has to close what it opens.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import Device from "vek/ui/Device";
import Carousel from "./Carousel";
import getText from "./helpers/getText";

const CarouselRenderer = {
  render(output: RenderManager, carousel: Carousel): void {
    const side = carousel.getPageIndicatorPlacement() === "Top" ? "Top" : "Bottom";
    // With one page or none there is nowhere to go, so neither arrows nor an indicator are drawn.
    const hasChoice = carousel.getPages().length > 1;
    output.open("div", {
      root: carousel,
      "data-vek-ui-customfastnavgroup": "true",
      class: "vekMCrsl vekMCrslFluid",
      style: { width: carousel.getWidth(), height: carousel.getHeight() },
      title: carousel.getTooltip_AsString(),
      tabindex: 0,
      // The list is the strip alone: a list may hold no arrows, and name no active descendant.
      aria: { role: "group", roledescription: getText("CAROUSEL_LABEL") },
    });
    if (hasChoice && side === "Top") this.renderControls(output, carousel, side);
    this.renderStrip(output, carousel, side);
    if (hasChoice && Device.system.desktop && carousel.getArrowsPlacement() === "Content") {
      // Arrows over the content follow the indicator's side if it is shown, and stand in the
      // middle otherwise: "Bottom" gives `vekMCrslHudBottom` with an indicator and
      // `vekMCrslHudMiddle` without.
      const place = carousel.getShowPageIndicator() ? side : "Middle";
      output.open("div", { id: `${carousel.getId()}-hud`, class: `vekMCrslHud vekMCrslHud${place}` });
      this.renderArrow(output, carousel, "prev");
      this.renderArrow(output, carousel, "next");
      output.close("div");
    }
    if (hasChoice && side === "Bottom") this.renderControls(output, carousel, side);
    output.close("div");
  },

  renderStrip(output: RenderManager, carousel: Carousel, side: string): void {
    const pages = carousel.getPages();
    const hasArrows = carousel.getArrowsPlacement() === "PageIndicator";
    const offsets = [`vekMCrsl${side}Offset`, hasArrows && `vekMCrsl${side}ArrowsOffset`];
    const isOffset = pages.length > 1 && (carousel.getShowPageIndicator() || hasArrows);
    output.open("div", { class: ["vekMCrslInner", isOffset && offsets], role: "list" });
    // Has to come before the loop, which asks the carousel for a new scroll container for each
    // page.
    carousel._cleanUpScrollContainer();
    pages.forEach((page, index) => {
      output.open("div", {
        id: `${carousel.getId()}-${page.getId()}-slide`,
        class: "vekMCrslItem",
        aria: { role: "listitem", posinset: index + 1, setsize: pages.length },
      });
      output.renderControl(carousel._createScrollContainer(page, index)).close("div");
    });
    output.close("div");
  },

  // Arrows beside the indicator are for desktops. There the indicator is drawn between them even
  // if it is not to be shown, and `renderIndicator` makes it transparent. Without such arrows, a
  // hidden indicator is not drawn at all.
  renderControls(output: RenderManager, carousel: Carousel, side: string): void {
    const place = `vekMCrslControls${side}`;
    if (Device.system.desktop && carousel.getArrowsPlacement() === "PageIndicator") {
      output.open("div", { class: ["vekMCrslControls", place] });
      output.open("div", { class: ["vekMCrslControlsContainer", place] });
      this.renderArrow(output, carousel, "prev");
      this.renderIndicator(output, carousel);
      this.renderArrow(output, carousel, "next");
      output.close("div").close("div");
    } else if (carousel.getShowPageIndicator()) {
      this.renderIndicator(output.open("div", { class: ["vekMCrslControlsNoArrows", place] }), carousel);
      output.close("div");
    }
  },

  renderIndicator(output: RenderManager, carousel: Carousel): void {
    const count = carousel.getPages().length;
    // A count equal to the threshold already gives the numeric form; bullets need a count below
    // it.
    const hasBullets = count < Carousel._BULLETS_TO_NUMBERS_THRESHOLD;
    output.open("div", {
      id: `${carousel.getId()}-pageIndicator`,
      class: hasBullets ? "vekMCrslBulleted" : "vekMCrslNumeric",
      style: { opacity: !carousel.getShowPageIndicator() && "0" },
    });
    if (hasBullets) {
      // Slides count from 1 here, while the pages' array counts from 0: three pages give bullets
      // 1, 2 and 3, each labelled with its place and the total.
      for (let number = 1; number <= count; number++) {
        const label = getText("CAROUSEL_POSITION", [number, count]);
        output.element("span", { role: "img", "data-slide": number, "aria-label": label }, String(number));
      }
    } else {
      output.element("span", { id: `${carousel.getId()}-slide-number`, dir: "auto" }, carousel._getPositionText());
    }
    output.close("div");
  },

  // The link stays out of the tab order, as the root is the carousel's tab stop. Its `data-slide`
  // holds "prev" or "next", where a bullet's holds a number, so code that reads the attribute has
  // to expect both.
  renderArrow(output: RenderManager, carousel: Carousel, action: "prev" | "next"): void {
    const isNext = action === "next";
    output.open("a", {
      class: isNext ? "vekMCrslNext" : "vekMCrslPrev",
      href: "#",
      "data-slide": action,
      tabindex: -1,
      "aria-label": getText(isNext ? "PAGINGBUTTON_NEXT" : "PAGINGBUTTON_PREVIOUS"),
    });
    output.open("div", { class: "vekMCrslArrowInner" });
    output
      .renderControl(carousel._getNavigationArrow(isNext ? "right" : "left"))
      .close("div")
      .close("a");
  },
};

export default CarouselRenderer;
