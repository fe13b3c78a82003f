/*
 * Keeps what one closable tab knows and owns its close button, but never removes itself. The
 * button's press and the strip's Delete key both lead to `_requestClose`, whose bubbling event
 * leaves the closing to the strip. The class names added at the end are shared by the tab
 * renderer, the select and its list.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Item from "vek/ui/core/Item";
import Button from "./Button";
import getText from "./helpers/getText";

interface TabStripItem extends Declared<typeof itemClass> {}

const itemClass = defineClass("vek.m.TabStripItem").extends(
  Item,
  {
    library: "vek.m",
    properties: {
      /** Marks unsaved changes with a star. */
      modified: { type: "boolean", defaultValue: false },
    },
    aggregations: { _closeButton: { type: "vek.m.Button", multiple: false, visibility: "hidden" } },
    events: { itemClosePressed: { parameters: { item: { type: "vek.m.TabStripItem" } } } },
  },
  {
    init() {
      const button = new Button(`${this.getId()}-close`, {
        icon: "vek-icon://decline",
        type: "Transparent",
        press: () => this._requestClose(),
      });
      // `_requestClose` can also be reached from the keyboard through the strip, so the button
      // need not be a Tab stop of its own.
      button._bExcludeFromTabChain = true;
      button.addStyleClass("vekMTabStripItemCloseBtn").setTooltip(getText("TABSTRIP_ITEM_CLOSE"));
      this.setAggregation("_closeButton", button, true);
    },

    _getCloseButton(): Button {
      return this.getAggregation<Button>("_closeButton");
    },

    /** The event bubbles to the strip. */
    _requestClose(): void {
      // A disabled tab ignores both the button and the key. The last argument lets the event
      // bubble, and without it the strip would not hear of the request.
      if (this.getEnabled()) this.fireEvent("itemClosePressed", { item: this }, false, true);
    },
  },
);

/** A tab that can be closed, such as an open document. */
const TabStripItem = Object.assign(itemClass, {
  CSS_CLASS_STATE: "vekMTabStripSelectListItemModified",
  CSS_CLASS_STATE_INVISIBLE: "vekMTabStripSelectListItemModifiedInvisible",
  CSS_CLASS_CLOSE_BUTTON_INVISIBLE: "vekMTabStripSelectListItemCloseBtnInvisible",
  DISPLAY_TEXT_MAX_LENGTH: 25,
});

declare global {
  interface VekTypes {
    "vek.m.TabStripItem": TabStripItem;
  }
}

export default TabStripItem;
