import defineClass, { type Declared } from "vek/ui/base/defineClass";
import buildRow from "vek/ui/base/managed/buildRow";
import Configuration from "vek/ui/core/Configuration";
import Control from "vek/ui/core/Control";
import Icon from "vek/ui/core/Icon";
import Popup from "vek/ui/core/Popup";
import Device from "vek/ui/Device";
import type ListBinding from "vek/ui/model/ListBinding";
import type { ControlEvent } from "vek.util.events";
import script from "vek.util.script";
import ObjectStreamKeyboardNavigation from "./ObjectStreamKeyboardNavigation";
import EdgeScroller, { type Direction } from "./stream/EdgeScroller";

type Sizable = Control & { setWidth?(size: string): unknown; setHeight?(size: string): unknown };

interface ObjectStream extends Declared<typeof ObjectStream> {
  _oPopup: Popup;
  _oKeyboard?: ObjectStreamKeyboardNavigation;
  _oScroller?: EdgeScroller;
  _oOpener?: Control;
  _mCardSize?: { width: string; height: string };
  /** Kept over a drawing, which new records may cause at any time. */
  _mPlace?: { scrollLeft: number; item: number; hasFocus: boolean };
}

/** In rem. */
const CARD_HEIGHT = 28.75;
const ROOM_AROUND_ON_PHONES = 4.5;

/** A strip of cards above the page, one for each record of a list. */
const ObjectStream = defineClass("vek.ovp.ui.ObjectStream").extends(
  Control,
  {
    library: "vek.ovp",
    defaultAggregation: "content",
    aggregations: {
      /** A control with a text. */
      title: { type: "vek.ui.core.Control", multiple: false },
      content: { type: "vek.ui.core.Control", singularName: "content" },
      /** A last card, after those of the records. */
      placeHolder: { type: "vek.ui.core.Control", multiple: false },
      _closeIcon: { type: "vek.ui.core.Icon", multiple: false, visibility: "hidden" },
    },
  },
  {
    init(): void {
      this.setAggregation("_closeIcon", new Icon({ src: "vek-icon://decline", useIconTooltip: false }), true);
      this._oPopup = this.lifetime.own(new Popup(this, false, false)).setDurations(0, 0);
      // The style sheet places the stream.
      this._oPopup._applyPosition = () => {};
      this._oPopup.attachOpened(() => this._afterOpen());
      this._oPopup.attachClosed(() => this._afterClose());
    },

    refreshContent(): void {
      this.refreshAggregation("content");
    },

    /** Cards stay at their places and get other records; only the difference is made or destroyed. */
    updateContent(reason?: string): void {
      const info = this.getBindingInfo("content");
      if (reason !== "change" || !info?.factory) return;
      const contexts = (info.binding as ListBinding).getContexts(info.startIndex, info.length);
      if (contexts.dataRequested && !contexts.length) return;
      const cards = this.getContent();
      for (const [index, context] of contexts.entries()) {
        if (cards[index]) {
          cards[index].setBindingContext(context, info.model);
          continue;
        }
        const card = buildRow(this, "content", info, context, `${this.getId()}-${script.uid()}`);
        if (card) this.addContent(this._fit(card as Control));
      }
      for (const card of cards.slice(contexts.length)) this.removeContent(card)?.destroy();
    },

    setCardsSize(width: number): void {
      const rem = Number.parseInt(getComputedStyle(document.documentElement).fontSize, 10);
      const room = Math.min(document.body.clientHeight || innerHeight, innerHeight) / rem - ROOM_AROUND_ON_PHONES;
      this._mCardSize = { width: `${width}px`, height: `${Device.system.phone ? room : CARD_HEIGHT}rem` };
      for (const card of this._getCards()) this._fit(card);
    },

    _fit(card: Sizable): Control {
      if (!this._mCardSize) return card;
      card.setWidth?.(this._mCardSize.width);
      card.setHeight?.(this._mCardSize.height);
      return card;
    },

    _getCards(): Control[] {
      return [...this.getContent(), this.getPlaceHolder() ?? []].flat();
    },

    /** @param opener Gets the focus back. */
    open(cardWidth: number, opener?: Control): void {
      if (this.isOpen()) return;
      this._oOpener = opener;
      this.setCardsSize(cardWidth);
      this._oPopup.open();
    },

    isOpen(): boolean {
      return this._oPopup.isOpen();
    },

    _afterOpen(): void {
      const opening = this.lifetime.renew("open");
      const background = Object.assign(document.createElement("div"), {
        id: "objectStreamBackgroundId",
        className: "objectStreamNoBackground",
      });
      background.style.zIndex = String(this._oPopup._iZIndex - 1);
      vek.ui.getCore().getStaticAreaRef().prepend(background);
      opening.own(() => background.remove());
      opening.listen(background, "click", () => this.close());
      for (const layout of document.querySelectorAll(".vekBrelmEasyScanLayout")) {
        layout.classList.add("bluredLayout");
        opening.own(() => layout.classList.remove("bluredLayout"));
      }
      this._wire({ scrollLeft: 0, item: 0, hasFocus: true });
    },

    onBeforeRendering(): void {
      this._mPlace = this._oKeyboard && {
        scrollLeft: this.getDomRef("cont")?.scrollLeft ?? 0,
        item: this._oKeyboard.currentIndex,
        hasFocus: Boolean(this.getDomRef()?.contains(document.activeElement)),
      };
    },

    onAfterRendering(): void {
      if (this._mPlace && this.isOpen()) this._wire(this._mPlace);
    },

    /** Brings the markup to life, after each drawing of the open stream. */
    _wire({ scrollLeft, item, hasFocus }: NonNullable<ObjectStream["_mPlace"]>): void {
      const [root, wrapper] = [this.getDomRef(), this.getDomRef("cont")];
      if (!root || !wrapper) return;
      this._oKeyboard?.destroy();
      this._oKeyboard = new ObjectStreamKeyboardNavigation(root, () => this.close());
      wrapper.scrollLeft = scrollLeft;
      this._oKeyboard.startAt(item, hasFocus);
      this._initScrollVariables();
      for (const footer of root.querySelectorAll(".vekOvpActionFooter:not(:has(button))")) {
        footer.setAttribute("tabindex", "-1");
      }
    },

    _initScrollVariables(): void {
      const root = this.getDomRef();
      const drawing = this.lifetime.renew("drawing");
      if (!root) return;
      // The page behind would scroll along.
      if (Device.os.ios) drawing.listen(root, "touchmove", (event) => event.stopPropagation());
      const { phone, tablet, combi } = Device.system;
      this._oScroller = new EdgeScroller(root, Configuration.current.getRTL(), drawing);
      this._oScroller.setUp(combi || !(phone || tablet));
    },

    onclick(event: ControlEvent): void {
      if (event.target.closest(".vekOvpObjectStreamClose")) this.close();
    },

    onkeydown(event: ControlEvent): void {
      if (!event.isMarked()) this._oKeyboard?.keydownHandler(event);
    },

    onvekescape(event: ControlEvent): void {
      if (event.isMarked()) return;
      event.setMarked();
      this.close();
    },

    close(): void {
      this._oPopup.close();
    },

    _afterClose(): void {
      for (const name of ["open", "drawing"]) this.lifetime.renew(name).end();
      this._oKeyboard?.destroy();
      this._oKeyboard = this._oScroller = undefined;
      if (!this._bIsBeingDestroyed) this._oOpener?.focus();
    },

    // For apps' subclasses: the framework calls none of these

    _mouseEnter(event: Event): void {
      this._oScroller?.enter(event);
    },

    _startScroll(direction: Direction): void {
      this._oScroller?.start(direction);
    },

    _mouseLeave(): void {
      this._oScroller?.stop();
    },

    _checkEdgesVisibility(): void {
      this._oScroller?.showEdges();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ovp.ui.ObjectStream": ObjectStream;
  }
}

export default ObjectStream;
