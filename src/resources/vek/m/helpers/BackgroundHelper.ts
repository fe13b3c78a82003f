/*
 * Writes an app's background in two parts: classes and styles for the tag being written, and a
 * separate element for the image. Both leave the theme's look in place where no colour or image is
 * given.
 */
import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import cssUrl from "./cssUrl";

const TILED = { "background-repeat": "repeat", "background-position": "left top" };
const COVERING = { "background-repeat": "no-repeat", "background-size": "cover", "background-position": "center" };

/** Draws what lies behind the pages of an app. */
export default {
  /** Adds to the tag that is being written. */
  addBackgroundColorStyles(output: RenderManager, color?: string | null, image?: string | null, name?: string): void {
    output.addClass(name || "vekUiGlobalBackgroundColor");
    // A colour or image of the app's own would otherwise mix with the theme's picture and filter.
    if (color || image) output.addStyle("background-image", "none").addStyle("filter", "none");
    // A colour that the browser does not understand is left out.
    if (color && CSS.supports("background-color", color)) output.attributes({ style: { "background-color": color } });
  },

  renderBackgroundImageTag(
    output: RenderManager,
    control: Control,
    classes: string | string[],
    image?: string | null,
    repeat?: boolean,
    opacity = 1,
  ): void {
    // Without an image nothing is spread into the style below, but the element is still written.
    const picture = image && { display: "block", "background-image": cssUrl(image), ...(repeat ? TILED : COVERING) };
    output.element("div", {
      id: `${control.getId()}-BG`,
      class: [classes, "vekUiGlobalBackgroundImage"],
      style: { ...picture, opacity: opacity !== 1 && Math.min(opacity, 1) },
    });
  },
};
