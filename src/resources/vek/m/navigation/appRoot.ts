import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import log from "vek.util.log";
import mobile from "vek.util.mobile";
import BackgroundHelper from "../helpers/BackgroundHelper";

interface WithBackground extends Control {
  getBackgroundColor(): string | null;
  getBackgroundImage(): string | null;
  getBackgroundRepeat(): boolean;
  getBackgroundOpacity(): number;
}

/** What the controls share that fill the whole window. */
export default {
  backgroundProperties: {
    backgroundColor: { type: "string", group: "Appearance", defaultValue: null },
    backgroundImage: { type: "vek.ui.core.URI", group: "Appearance", defaultValue: null },
    backgroundRepeat: { type: "boolean", group: "Appearance", defaultValue: false },
    /** Of the image, from 0 to 1. */
    backgroundOpacity: { type: "float", group: "Appearance", defaultValue: 1 },
  } as const,

  setBackgroundOpacity(root: Control, className: string, opacity?: number | null): void {
    if (typeof opacity === "number" && (opacity > 1 || opacity < 0)) {
      log.warning(
        `Invalid value ${opacity} for ${className}.setBackgroundOpacity() ignored. Valid values are: floats between 0 and 1.`,
      );
      return;
    }
    const background = root.setProperty("backgroundOpacity", opacity, true).getDomRef("BG");
    background?.style.setProperty("opacity", String(opacity ?? 1));
  },

  /** The two hooks of a renderer that draw the background. */
  backgroundHooks: (imageClass: string) => ({
    renderAttributes(output: RenderManager, control: Control): void {
      const root = control as WithBackground;
      BackgroundHelper.addBackgroundColorStyles(output, root.getBackgroundColor(), root.getBackgroundImage());
    },

    renderBeforeContent(output: RenderManager, control: Control): void {
      const root = control as WithBackground;
      const picture = [root.getBackgroundImage(), root.getBackgroundRepeat(), root.getBackgroundOpacity()] as const;
      BackgroundHelper.renderBackgroundImageTag(output, root, imageClass, ...picture);
    },
  }),

  preparePage(root: Control & { _debugZoomAndScroll?: boolean }): void {
    const isFixed = !root._debugZoomAndScroll;
    mobile.initMobile({
      viewport: isFixed,
      preventScroll: isFixed,
      statusBar: "default",
      hideBrowser: true,
      rootId: root.getId(),
    });
  },

  /** Gives the nodes around the root the full height, up to where a host page says that its own begin. */
  stretchAncestors(root: Control): void {
    // Their heights are parts of this one.
    document.documentElement.style.height ||= "100%";
    let node = root.getDomRef()?.parentElement;
    for (; node && node !== document.documentElement; node = node.parentElement) {
      if (node.hasAttribute("data-vek-ui-root-content")) return;
      node.style.height ||= "100%";
    }
  },
};
