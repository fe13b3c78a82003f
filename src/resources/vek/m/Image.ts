/*
 * Shows a picture, either as an image element or as a background, and reports when it has loaded
 * or failed. On dense screens it first asks for a sharper variant of the source; if that fails, it
 * remembers the source and draws itself again with the plain address. Only a failure of the plain
 * address reaches the app as an error.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control, { type AccessibilityInfo } from "vek/ui/core/Control";
import pressMembers from "vek/ui/core/pressMembers";
import type { ControlEvent } from "vek.util.events";
import cssUrl from "./helpers/cssUrl";
import getText from "./helpers/getText";

interface Image extends Declared<typeof Image> {
  /** The source for which the server has no sharper variant. */
  _sWithoutVariant?: string;
  /**
   * The latest picture loaded for a background. Events of an earlier one are ignored, because
   * _watch compares against this field.
   */
  _oPreloaded?: HTMLImageElement;
}

const FILE_TYPE = /^(?!data:|blob:)([^?#]+)(\.(?:png|jpe?g|gif|webp|avif))(?=$|[?#])/i;

/** A picture. With a listener for "press" it acts as a button. */
const Image = defineClass("vek.m.Image").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      src: { type: "vek.ui.core.URI" },
      /** Shown while the picture is pressed. */
      activeSrc: { type: "vek.ui.core.URI" },
      width: { type: "vek.ui.core.CSSSize" },
      height: { type: "vek.ui.core.CSSSize" },
      decorative: { type: "boolean", defaultValue: true },
      alt: { type: "string" },
      useMap: { type: "string" },
      /** On a dense screen, "logo@2.png" is tried before "logo.png". */
      densityAware: { type: "boolean", defaultValue: true },
      mode: { type: "vek.m.ImageMode", defaultValue: "Image" },
      backgroundSize: { type: "string", defaultValue: "cover" },
      backgroundPosition: { type: "string", defaultValue: "initial" },
      backgroundRepeat: { type: "string", defaultValue: "no-repeat" },
    },
    events: { tap: { deprecated: true }, press: {}, load: {}, error: {} },
  },
  {
    ...pressMembers,

    onAfterRendering() {
      const node = this.getDomRef();
      // After a redraw with a new node, late events of the old one no longer count.
      if (node instanceof HTMLImageElement) this._watch(node, () => node === this.getDomRef());
    },

    ontouchstart(event: ControlEvent) {
      if (this.hasListeners("press") || this.hasListeners("tap")) event.setMarked();
      this._showActiveSrc(true);
    },

    ontouchend() {
      this._showActiveSrc(false);
    },

    ontouchcancel() {
      this._showActiveSrc(false);
    },

    ontap(event: ControlEvent) {
      this.fireTap();
      pressMembers.ontap.call(this, event);
    },

    _getDensityAwareSrc(): string {
      const src = this.getSrc();
      // The failed source is compared by its address, so a new src gets its own try at a variant.
      const wantsVariant = this.getDensityAware() && devicePixelRatio > 1.5 && src !== this._sWithoutVariant;
      return wantsVariant ? src.replace(FILE_TYPE, "$1@2$2") : src;
    },

    /** Tells the browser that a variant has twice the pixels, not twice the size. */
    _getSrcset(address: string): string | null {
      const isVariant = address !== this.getSrc() && address === this._getDensityAwareSrc();
      return isVariant ? `${address.replaceAll(" ", "%20")} 2x` : null;
    },

    /** A background tells nobody when it has loaded or failed; a picture outside the page does. */
    _preLoadImage(address: string): void {
      // The attribute holds the address as it was given, while the src property would return it
      // resolved to a full one and never equal a relative address.
      if (!address || this._oPreloaded?.getAttribute("src") === address) return;
      const picture = Object.assign(document.createElement("img"), { src: address });
      this._oPreloaded = picture;
      this._watch(picture, () => picture === this._oPreloaded);
    },

    _watch(picture: HTMLImageElement, isCurrent: () => boolean): void {
      picture.onload = () => isCurrent() && this.fireLoad();
      picture.onerror = () => {
        if (!isCurrent()) return;
        // If no variant was asked for, the failure is final. Otherwise the source is noted first
        // and then drawn again; both addresses are now equal, so a second failure ends here and
        // cannot loop.
        if (this._getDensityAwareSrc() === this.getSrc()) return void this.fireError();
        this._sWithoutVariant = this.getSrc();
        this.invalidate();
      };
    },

    _showActiveSrc(active: boolean): void {
      if (!this.getActiveSrc()) return;
      const address = active ? this.getActiveSrc() : this._getDensityAwareSrc();
      if (this.getMode() === "Image") this.$().attr({ src: address, srcset: this._getSrcset(address) });
      else this.getDomRef()?.style.setProperty("background-image", cssUrl(address));
    },

    getAccessibilityInfo(): AccessibilityInfo | null {
      const focusable = this.hasListeners("press");
      if (this.getDecorative() && !this.getUseMap() && !focusable) return null;
      return {
        role: focusable ? "button" : "img",
        type: getText(focusable ? "ACC_CTR_TYPE_BUTTON" : "ACC_CTR_TYPE_IMAGE"),
        description: this.getAlt() || this.getTooltip_AsString() || "",
        focusable,
      };
    },

    exit() {
      // Makes a picture that is still loading count as outdated, so it fires no events after the
      // end of the control.
      this._oPreloaded = undefined;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.Image": Image;
  }
}

export default Image;
