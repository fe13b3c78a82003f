/*
 * Builds a tile out of child controls that it creates itself, and keeps its accessible name and
 * tooltip current between drawings. init makes the title, the failure text, the warning icon and
 * the busy overlay; onBeforeRendering copies the properties into them, and the renderer then reads
 * them from the fields. Focus and hover recompute the label, and hover also adds a title attribute
 * for texts that are cut, which is taken away when the mouse leaves.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import HTML from "vek/ui/core/HTML";
import Icon from "vek/ui/core/Icon";
import IconPool from "vek/ui/core/IconPool";
import setAttribute from "vek/ui/core/util/setAttribute";
import type { ControlEvent } from "vek.util.events";
import getText from "./helpers/getText";
import type { Picture } from "./helpers/ImageHelper";
import Image from "./Image";
import Text from "./Text";

interface GenericTile extends Declared<typeof GenericTile> {
  /**
   * This and the failure text are also hidden aggregations, so the tile need not destroy them in
   * exit.
   */
  _oTitle: Text;
  _oFailedText: Text;
  /**
   * Held by this field alone, like the overlay and the image, so exit has to destroy it.
   */
  _oWarningIcon: Icon;
  _oBusy: HTML;
  _oImage?: Picture;
  /** Whether the title attribute was made of texts that are cut. */
  _bTooltipFromControl?: boolean;
}

/**
 * Leaves out empty parts, so that lines("Sales", "") is "Sales" without a trailing break.
 */
const lines = (...texts: unknown[]) => texts.filter(Boolean).join("\n");

/** Two pixels are the rounding of line heights. */
const isCut = (node: Element | null) =>
  node !== null && (node.scrollHeight > node.clientHeight + 2 || node.scrollWidth > node.clientWidth);

/** A tile that launches something: a header above a key figure or another glimpse of it. */
const GenericTile = defineClass("vek.m.GenericTile").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      header: { type: "string" },
      subheader: { type: "string" },
      headerImage: { type: "vek.ui.core.URI" },
      /** "HeaderMode" gives the room of the contents to a longer header. */
      mode: { type: "vek.m.GenericTileMode", defaultValue: "ContentMode" },
      frameType: { type: "vek.m.FrameType", defaultValue: "OneByOne" },
      state: { type: "vek.m.LoadState", defaultValue: "Loaded" },
      failedText: { type: "string" },
    },
    defaultAggregation: "tileContent",
    aggregations: {
      tileContent: { type: "vek.m.TileContent", singularName: "tileContent" },
      _titleText: { type: "vek.m.Text", multiple: false, visibility: "hidden" },
      _failedMessageText: { type: "vek.m.Text", multiple: false, visibility: "hidden" },
    },
    events: { press: {} },
  },
  {
    init() {
      const id = this.getId();
      this._oTitle = new Text(`${id}-title`).addStyleClass("vekMGTTitle");
      this._oFailedText = new Text(`${id}-failed-txt`, { maxLines: 2 }).addStyleClass("vekMGTFailed");
      this.setAggregation("_titleText", this._oTitle, true).setAggregation(
        "_failedMessageText",
        this._oFailedText,
        true,
      );
      this._oWarningIcon = new Icon(`${id}-warn-icon`, { src: "vek-icon://notification", size: "1.37rem" });
      this._oWarningIcon.addStyleClass("vekMGTFtrFldIcnMrk");
      this._oBusy = new HTML(`${id}-overlay`, {
        content: "<div inert></div>",
        preferDOM: false,
        busyIndicatorDelay: 0,
      });
      this._oBusy.addStyleClass("vekMGenericTileLoading");
      // The two handlers are a pair: the second takes away only what the first has added.
      this.attachBrowserEvent("mouseenter", () => this._updateAriaAndTitle());
      this.attachBrowserEvent("mouseleave", () => this._removeTooltipFromControl());
    },

    setHeaderImage<This>(this: This, src?: string | null): This {
      const tile = this as GenericTile;
      const former = tile.getHeaderImage();
      // Compares with the value read back, not with src, so that whatever setProperty makes of
      // null or undefined counts. An unchanged address keeps its image control.
      if (tile.setProperty("headerImage", src).getHeaderImage() === former) return this;
      // The former image has to go before the new one is made, because both use the same id.
      tile._oImage?.destroy();
      tile._oImage = src ? IconPool.createControlByURI({ id: `${tile.getId()}-icon-image`, src }, Image) : undefined;
      (tile._oImage as Control | undefined)?.addStyleClass("vekMGTHdrIconImage");
      return this;
    },

    // Brings the parts in line with the properties before the renderer draws them. A subheader
    // costs the title one line: 2 instead of 3 here, 4 instead of 5 in "HeaderMode".
    onBeforeRendering() {
      const hasSubheader = this.getSubheader() !== "";
      if (this.getMode() === "HeaderMode") this._applyHeaderMode(hasSubheader);
      else this._oTitle.setMaxLines(hasSubheader ? 2 : 3);
      for (const content of this.getTileContent()) content.setDisabled(this.getState() === "Disabled");
      this._oTitle.setText(this.getHeader());
      // Has to be set before the renderer asks for the label, which quotes this text when the
      // state is "Failed".
      this._oFailedText.setText(this.getFailedText() || getText("INFOTILE_CANNOT_LOAD_TILE"));
      this._oBusy.setBusy(this.getState() === "Loading");
      // The drawing writes the title attribute afresh from the tile's own tooltip, so none made of
      // cut texts remains.
      this._bTooltipFromControl = false;
    },

    /** The tile contents see the mode themselves, and draw only their footers. */
    _applyHeaderMode(hasSubheader: boolean): void {
      this._oTitle.setMaxLines(hasSubheader ? 4 : 5);
    },

    /** A tooltip of blanks asks for none at all. */
    _isTooltipSuppressed(): boolean {
      // An empty tooltip does not match, as at least one blank is needed.
      return /^\s+$/.test(this.getTooltip_AsString() ?? "");
    },

    _getOwnTooltip(): string | undefined {
      return this._isTooltipSuppressed() ? undefined : this.getTooltip_AsString();
    },

    // Header "Sales", subheader "Europe" and one content with the text "5 EUR" give "Sales",
    // "Europe" and "5 EUR" on a line each; "Loading" and "Failed" add a further line. The tile's
    // own tooltip replaces the texts, but one of blanks does not. A tile without texts yields only
    // line breaks, which the default case turns into an empty string.
    _getAriaAndTooltipText(): string {
      const contents = this.getTileContent().map((content) => content.getAltText());
      const text = this._getOwnTooltip() || `${lines(this.getHeader(), this.getSubheader())}\n${lines(...contents)}`;
      switch (this.getState()) {
        case "Disabled":
          return "";
        case "Loading":
          return `${text}\n${getText("INFOTILE_LOADING")}`;
        case "Failed":
          return `${text}\n${this._oFailedText.getText()}`;
        default:
          return text.trim() ? text : "";
      }
    },

    /** The contents change without the tile being drawn. */
    _updateAriaLabel(): void {
      setAttribute(this.getDomRef(), "aria-label", this._getAriaAndTooltipText());
    },

    onfocusin() {
      this._updateAriaLabel();
    },

    _updateAriaAndTitle(): void {
      this._updateAriaLabel();
      this._setTooltipFromControl();
    },

    _setTooltipFromControl(): void {
      // Charts are recognized by the name of their library, so it need not be imported. A content
      // without a control drops out here too.
      const charts = this.getTileContent()
        .map((content) => content.getContent())
        .filter((control) => control?.getMetadata().getLibraryName() === "vek.suite.ui.microchart");
      const title = lines(
        isCut(this._oTitle.getDomRef()) && this.getHeader(),
        isCut(this.getDomRef("subHdr-text")) && this.getSubheader(),
        ...charts.map((chart) => chart?.getTooltip_AsString()),
      );
      // Asks for the raw tooltip and not for _getOwnTooltip, so that a tooltip of blanks also
      // keeps the title away.
      if (!title || this.getTooltip_AsString()) return;
      this.getDomRef()?.setAttribute("title", title);
      this._bTooltipFromControl = true;
    },

    _removeTooltipFromControl(): void {
      // The flag protects a title that comes from the tile's own tooltip.
      if (this._bTooltipFromControl) this.getDomRef()?.removeAttribute("title");
      this._bTooltipFromControl = false;
    },

    ontap(event: ControlEvent) {
      // A marked event has already been handled by a control inside the tile, and marking it here
      // tells those further out the same.
      if (this.getState() === "Disabled" || event.isMarked()) return;
      event.setMarked();
      this.firePress();
    },

    onvekselect(event: ControlEvent) {
      // Keys pressed while the focus is on something inside the tile are left to that element.
      if (event.target !== this.getDomRef()) return;
      event.preventDefault();
      // Goes through ontap, so that the check for "Disabled" and the marking hold for the keyboard
      // as well.
      this.ontap(event);
    },

    exit() {
      for (const part of [this._oWarningIcon, this._oBusy, this._oImage]) part?.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.GenericTile": GenericTile;
  }
}

export default GenericTile;
