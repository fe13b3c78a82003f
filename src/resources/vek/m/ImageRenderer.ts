import type RenderManager from "vek/ui/core/RenderManager";
import cssUrl from "./helpers/cssUrl";
import type Image from "./Image";

export default {
  render(output: RenderManager, image: Image): void {
    const isBackground = image.getMode() === "Background";
    const src = image._getDensityAwareSrc();
    const map = image.getUseMap();
    const tooltip = image.getTooltip_AsString();
    const name = image.getAlt() || tooltip;
    const isButton = image.hasListeners("press");
    const isSilent = image.getDecorative() && !map && !isButton;
    const role = isButton ? "button" : isSilent ? "presentation" : isBackground && "img";

    output.openStart(isBackground ? "span" : "img", {
      root: image,
      class: [
        "vekMImg",
        (isButton || image.hasListeners("tap")) && "vekMPointer",
        (map || !image.getDecorative()) && "vekMImgFocusable",
      ],
      style: { width: image.getWidth(), height: image.getHeight() },
      usemap: map ? map.replace(/^#?/, "#") : null,
      role,
      "aria-hidden": isSilent || null,
      "aria-label": name,
      title: tooltip,
      tabindex: isButton && 0,
    });
    if (!isBackground) {
      output.attributes({ src: src || null, srcset: image._getSrcset(src), alt: isSilent ? "" : name }).openEnd();
      return;
    }
    image._preLoadImage(src);
    const style = {
      "background-image": src && cssUrl(src),
      "background-size": image.getBackgroundSize(),
      "background-position": image.getBackgroundPosition(),
      "background-repeat": image.getBackgroundRepeat(),
    };
    output.attributes({ style }).openEnd().close("span");
  },
};
