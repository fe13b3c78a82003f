/*
 * Holds a picture's source and texts and tracks how far its loading has come. A native image
 * element does the loading and tells the original size, while a separate Image control is what the
 * box displays. State changes go to the parent light box, which redraws. A load starts only when
 * the box calls `_load` during drawing, not when the source is set.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import Image from "./Image";
import type LightBox from "./LightBox";
import "./library";

type State = VekTypes["vek.m.LightBoxLoadingStates"];

interface LightBoxItem extends Declared<typeof LightBoxItem> {
  _oNativeImage: HTMLImageElement;
  _sState: State;
}

/** The picture of a light box, with its texts. */
const LightBoxItem = defineClass("vek.m.LightBoxItem").extends(
  Element,
  {
    library: "vek.m",
    properties: {
      imageSrc: { type: "vek.ui.core.URI" },
      alt: { type: "string" },
      title: { type: "string" },
      subtitle: { type: "string" },
    },
    aggregations: { _image: { type: "vek.m.Image", multiple: false, visibility: "hidden" } },
  },
  {
    init(): void {
      this._sState = "Loading";
      this._oNativeImage = document.createElement("img");
      this._oNativeImage.onload = () => this._setImageState("Loaded");
      this._oNativeImage.onerror = () => this._setImageState("Error");
      this.setAggregation("_image", new Image({ decorative: false, densityAware: false }), true);
    },

    setImageSrc(source?: string | null): LightBoxItem {
      const former = this.getImageSrc();
      this.setProperty("imageSrc", source);
      // Compares the values as stored by the property, so setting the same source again does not
      // throw away a loaded picture.
      if (this.getImageSrc() !== former) this._forget();
      return this;
    },

    /** The next drawing loads the picture anew. */
    _forget(): void {
      // Set directly and not through `_setImageState`, so the parent is not told.
      this._sState = "Loading";
      this._oNativeImage.removeAttribute("src");
    },

    _load(): void {
      const source = this.getImageSrc();
      // Reads the attribute because the `src` property returns the resolved address: "img/a.png"
      // would look different each time, and every drawing would start a new load.
      if (this._oNativeImage.getAttribute("src") !== source) this._oNativeImage.src = source;
    },

    _getImage(): Image {
      return this.getAggregation<Image>("_image");
    },

    _getNativeImage(): HTMLImageElement {
      return this._oNativeImage;
    },

    _getImageState(): State {
      return this._sState;
    },

    _setImageState(state: State): void {
      // An unchanged state is not reported, which spares the box a needless redraw.
      if (state === this._sState) return;
      this._sState = state;
      // The item may have no parent, or one that does not know this method; the state is then just
      // kept.
      (this.getParent() as Partial<LightBox> | null)?._imageStateChanged?.(state);
    },

    exit(): void {
      // A load that ends after the item is destroyed must not change its state or call the parent.
      this._oNativeImage.onload = this._oNativeImage.onerror = null;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.LightBoxItem": LightBoxItem;
  }
}

export default LightBoxItem;
