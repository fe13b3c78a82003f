/*
 * Draws the page as title bar, scrolling area and footer, in that order. The ids ending in
 * `-contentWrapper`, `-content`, `-spacer` and `-footerWrapper` are what the page later uses to
 * find the elements it listens to, measures or toggles. Changing one here breaks that lookup.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import Device from "vek/ui/Device";
import type DynamicPage from "./DynamicPage";

const DynamicPageRenderer = {
  render(output: RenderManager, page: DynamicPage): void {
    const id = page.getId();
    const isPreserved = page._preserveHeaderStateOnScroll();
    output.open("article", { root: page, class: "vekFDynamicPage", title: page.getTooltip_AsString() });
    // The same condition guards the page's updates of the bar, so elsewhere it is never created by
    // them.
    if (Device.system.desktop) output.renderControl(page._getScrollBar().addStyleClass("vekFDynamicPageScrollBar"));

    output.open("header", { id: `${id}-header`, class: "vekContrastPlus vekFDynamicPageTitleWrapper" });
    output.renderControl(page.getTitle());
    // A preserved header stands outside the scrolling area, which is why the page counts its
    // scrolling height as 0.
    if (isPreserved) output.renderControl(page.getHeader());
    output.close("header");

    output.open("div", { id: `${id}-contentWrapper`, class: "vekFDynamicPageContentWrapper" });
    if (!isPreserved) output.renderControl(page.getHeader());
    DynamicPageRenderer.renderContent(output, page);
    output.close("div");

    DynamicPageRenderer.renderFooter(output, page);
    output.close("article");
  },

  renderContent(output: RenderManager, page: DynamicPage): void {
    const id = page.getId();
    const showsFooter = page.getFooter() && page.getShowFooter();
    output.open("div", { id: `${id}-content`, class: "vekFDynamicPageContent" });
    output.open("div", {
      id: `${id}-contentFitContainer`,
      class: ["vekFDynamicPageContentFitContainer", showsFooter && "vekFDynamicPageContentFitContainerFooterVisible"],
    });
    output.renderControl(page.getContent());
    // The spacer is there for a hidden footer too, just without its class, so that `setShowFooter`
    // can switch it without a rendering.
    if (page.getFooter()) {
      output.element("div", { id: `${id}-spacer`, class: showsFooter && "vekFDynamicPageContentWrapperSpacer" });
    }
    output.close("div").close("div");
  },

  renderFooter(output: RenderManager, page: DynamicPage): void {
    const footer = page.getFooter();
    // Without a footer there is no wrapper; a footer that is merely not shown is drawn with the
    // hiding class.
    if (!footer) return;
    output.open("footer", {
      id: `${page.getId()}-footerWrapper`,
      class: [
        "vekContrast vekContrastPlus vekFDynamicPageFooter vekFFooter-CTX",
        !page.getShowFooter() && "vekUiHidden",
      ],
    });
    output.renderControl(footer.addStyleClass("vekFDynamicPageActualFooterControl")).close("footer");
  },
};

export default DynamicPageRenderer;
