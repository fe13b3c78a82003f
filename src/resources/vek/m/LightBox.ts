/*
 * Shows a picture in a modal popup and switches between a busy sign, the fitted picture and an
 * error text. `open` resets a failed item and opens the popup; drawing then starts the load and a
 * timer. The item reports its new state through `_imageStateChanged`, which draws the box again,
 * now with a size or an error view. When the popup has closed, `_release` drops the timer and the
 * resize handler.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Control from "vek/ui/core/Control";
import Icon from "vek/ui/core/Icon";
import Popup from "vek/ui/core/Popup";
import Device from "vek/ui/Device";
import VerticalLayout from "vek/ui/layout/VerticalLayout";
import BusyIndicator from "./BusyIndicator";
import Button from "./Button";
import getText from "./helpers/getText";
import type LightBoxItem from "./LightBoxItem";
import library from "./library";
import Text from "./Text";

interface LightBox extends Declared<typeof LightBox> {
  _oPopup: Popup;
  /** The size of the box around a loaded picture, in pixels. */
  _width: number;
  _height: number;
  _fnResize: () => void;
}

/**
 * In milliseconds: after ten seconds of loading the picture counts as timed out.
 */
const LOAD_TIMEOUT = 10_000;
const LEAST = { width: 320, height: 288 };
/**
 * Pixels per rem, used for the footer's height. A base size of "16px" parses to 16; a value that
 * cannot be parsed falls back to 16.
 */
const REM = Number.parseFloat(library.BaseFontSize) || 16;
/**
 * The order matters: `_createErrorView` pairs these names with its items by index.
 */
const ERROR_PARTS = ["_errorIcon", "_errorTitle", "_errorSubtitle"];

/** Shows one picture as large as the window allows, over a darkened page. */
const LightBox = defineClass("vek.m.LightBox").extends(
  Control,
  {
    library: "vek.m",
    interfaces: ["vek.ui.core.PopupInterface"],
    defaultAggregation: "imageContent",
    aggregations: {
      /** Only the first is shown. */
      imageContent: { type: "vek.m.LightBoxItem", singularName: "imageContent", bindable: "bindable" },
      _closeButton: { type: "vek.m.Button", multiple: false, visibility: "hidden" },
      _busy: { type: "vek.m.BusyIndicator", multiple: false, visibility: "hidden" },
      _errorIcon: { type: "vek.ui.core.Icon", multiple: false, visibility: "hidden" },
      _errorTitle: { type: "vek.m.Text", multiple: false, visibility: "hidden" },
      _errorSubtitle: { type: "vek.m.Text", multiple: false, visibility: "hidden" },
      _verticalLayout: { type: "vek.ui.layout.VerticalLayout", multiple: false, visibility: "hidden" },
    },
  },
  {
    init(): void {
      this._width = this._height = 0;
      // Kept in a field because detaching needs the very function that was attached.
      this._fnResize = () => this.invalidate();
      this.setAggregation("_busy", new BusyIndicator(), true);
      const popup = new Popup(this).setModal(true, "vekMLightBoxBlockLayer");
      // Cleaning up waits for the popup's closed event, so it also happens when the popup is
      // closed by other means than `close` below.
      this._oPopup = popup.attachClosed(() => this._release());
      popup._onBlockLayerPress = () => this.close();
      popup.onvekescape = (event) => {
        event.stopPropagation();
        this.close();
      };
    },

    invalidate(origin?: ManagedObject): LightBox {
      // A closed box has nothing to redraw. An open one that has lost its item or its source
      // closes instead of showing an empty frame.
      if (!this.isOpen()) return this;
      if (this._getImageContent()?.getImageSrc()) this.forceInvalidate(origin);
      else this.close();
      return this;
    },

    forceInvalidate: Control.prototype.invalidate,

    _getImageContent(): LightBoxItem | undefined {
      return this.getImageContent()[0];
    },

    _getCloseButton(): Button {
      // Made on first use and kept for later drawings, unlike the error parts, which are made
      // anew.
      if (!this.getAggregation("_closeButton")) {
        const button = new Button(`${this.getId()}-closeButton`, { type: "Transparent", press: () => this.close() });
        this.setAggregation("_closeButton", button.setText(getText("LIGHTBOX_CLOSE_BUTTON")), true);
      }
      return this.getAggregation<Button>("_closeButton");
    },

    onBeforeRendering(): void {
      const item = this._getImageContent();
      const state = item?._getImageState();
      // Each drawing stops the former timer, so a redraw while loading, for instance after a
      // resize, starts the ten seconds again.
      this.lifetime.cancel("load");
      this._getCloseButton();
      // Clears the former error view. The renderer takes an existing `_verticalLayout` as the sign
      // of an error, so a leftover would hide that loading has begun again.
      for (const name of ["_verticalLayout", ...ERROR_PARTS]) this.destroyAggregation(name, true);
      this.removeStyleClass("vekMLightBoxMinSize");
      if (!item || !this._oPopup._isShown()) return;
      item._load();
      // Running out of time changes the state just as a failed load does and leads to a redraw
      // with the error view. If the picture still arrives while the box is open, its "Loaded"
      // state replaces the error.
      if (state === "Loading") this.lifetime.start("load", LOAD_TIMEOUT, () => item._setImageState("TimeOutError"));
      else if (state === "Loaded") this._fitTo(item);
      else this._createErrorView(state === "Error" ? "LIGHTBOX_IMAGE_ERROR" : "LIGHTBOX_IMAGE_TIMED_OUT");
    },

    _fitTo(item: LightBoxItem): void {
      const { naturalWidth, naturalHeight } = item._getNativeImage();
      const margin = Device.system.desktop ? 64 : Device.system.phone ? 0 : 32;
      const isCompact = this.hasStyleClass("vekUiSizeCompact") || document.body.closest(".vekUiSizeCompact");
      // In pixels: compact with a subtitle gives (2.5 + 1.5) * 16 = 64, the normal size without
      // one 3 * 16 = 48.
      const footer = ((isCompact ? 2.5 : 3) + (item.getSubtitle() ? 1.5 : 0)) * REM;
      const mostWidth = Math.max(innerWidth - margin, LEAST.width);
      const mostHeight = Math.max(innerHeight - margin, LEAST.height) - footer;
      // The 1 keeps small pictures from being enlarged. A 1920 by 1080 picture in a 1024 by 768
      // desktop window, with a footer of 48, has 960 by 656 to fill; the ratios are 2 and about
      // 1.65, so it is halved to 960 by 540.
      const scale = Math.max(naturalWidth / mostWidth, naturalHeight / mostHeight, 1);
      const [width, height] = [Math.round(naturalWidth / scale), Math.round(naturalHeight / scale)];
      const image = item._getImage().setWidth(`${width}px`).setHeight(`${height}px`);
      image.setSrc(item.getImageSrc()).setAlt(item.getAlt() || item.getTitle());
      // The box has a least size even if the picture is smaller. A picture of 100 by 50 with a
      // footer of 48 gets a box of 320 by 288, and the class below is set because 50 is less than
      // 240.
      this._width = Math.max(width, LEAST.width);
      this._height = Math.max(height + footer, LEAST.height);
      this.toggleStyleClass("vekMLightBoxMinSize", height < LEAST.height - footer);
    },

    _createErrorView(key: string): void {
      const line = (text: string, name: string) => new Text({ textAlign: "Center" }).setText(text).addStyleClass(name);
      const items = [
        new Icon({ src: "vek-icon://picture" }).addStyleClass("vekMLightBoxErrorIcon"),
        line(getText(key), "vekMLightBoxErrorTitle"),
        line(getText(`${key}_DETAILS`), "vekMLightBoxErrorSubtitle"),
      ];
      for (const [index, name] of ERROR_PARTS.entries()) this.setAggregation(name, items[index], true);
      // The layout only shows them.
      const layout = new VerticalLayout().addStyleClass("vekMLightBoxVerticalLayout");
      // Replacing `getContent` lets the layout draw the parts while they remain aggregations of
      // the box, which destroys them by name before the next view.
      Object.assign(layout, { getContent: () => items });
      this.setAggregation("_verticalLayout", layout, true);
    },

    _imageStateChanged(state: VekTypes["vek.m.LightBoxLoadingStates"]): void {
      if (state !== "Loading") this.invalidate();
    },

    open(): LightBox {
      const item = this._getImageContent();
      // Does nothing without an item, without a source or while the popup is already shown.
      if (!item?.getImageSrc() || this._oPopup._isShown()) return this;
      // A picture that did not come gets another chance.
      if (item._getImageState() !== "Loaded") item._forget();
      this._oPopup.open(300, "center center", "center center", document, "0 0", "fit");
      // Attached for as long as the box is open, since the picture's size depends on the window;
      // `_release` takes it off.
      Device.resize.attachHandler(this._fnResize);
      return this;
    },

    isOpen(): boolean {
      // The optional access covers a call made before `init` has created the popup, as
      // `invalidate` asks this first.
      return Boolean(this._oPopup?.isOpen());
    },

    close(): LightBox {
      this._oPopup.close();
      return this;
    },

    _release(): void {
      this.lifetime.cancel("load");
      Device.resize.detachHandler(this._fnResize);
    },

    exit(): void {
      this._oPopup.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.LightBox": LightBox;
  }
}

export default LightBox;
