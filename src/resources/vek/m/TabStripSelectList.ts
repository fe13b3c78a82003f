/*
 * Lists the tabs inside the select's picker and decides which close buttons are in sight. A choice
 * is announced by `_activateItem` before it takes effect, so a listener can still refuse it. With
 * a mouse, the selected item and the one under the pointer show their close buttons.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Item from "vek/ui/core/Item";
import Device from "vek/ui/Device";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import SelectList from "./SelectList";
import TabStripItem from "./TabStripItem";

interface TabStripSelectList extends Declared<typeof listClass> {}

/**
 * These serve twice: as style classes on each list and as static members of the class.
 */
const CLASSES = { CSS_CLASS_SELECTLIST: "vekMSelectList", CSS_CLASS_TABSTRIPSELECTLIST: "vekMTabStripSelectList" };

const listClass = defineClass("vek.m.TabStripSelectList").extends(
  SelectList,
  { library: "vek.m" },
  {
    init() {
      SelectList.prototype.init.call(this);
      this.addStyleClass(Object.values(CLASSES).join(" "));
    },

    onAfterRendering() {
      SelectList.prototype.onAfterRendering.call(this);
      // These two events do not bubble. Listening in the capture phase lets one listener on the
      // root hear them for every item.
      for (const type of ["mouseenter", "mouseleave"]) {
        const onHover = ({ target }: Event) => {
          const item = this._findItem((target as Element).id);
          // The selected item is left out, or its button would vanish when the pointer moves away.
          if (item !== this.getSelectedItem()) this._showCloseButton(item, type === "mouseenter");
        };
        this.getDomRef()?.addEventListener(type, onHover, true);
      }
    },

    /** Where there is no mouse, all close buttons stay in sight. */
    _showCloseButton(item: Item | null, isShown: boolean): void {
      // Plain items have no close button, so they are passed over as well.
      if (!(item instanceof TabStripItem) || !Device.system.desktop) return;
      item._getCloseButton().toggleStyleClass(TabStripItem.CSS_CLASS_CLOSE_BUTTON_INVISIBLE, !isShown);
    },

    setSelection(item?: Item | string | null): void {
      // The old item has to be asked for before the base method replaces it. If the same item is
      // selected again, its button is hidden and then shown.
      this._showCloseButton(this.getSelectedItem(), false);
      SelectList.prototype.setSelection.call(this, item);
      this._showCloseButton(this.getSelectedItem(), true);
    },

    changeItemState(itemId: string, isModified: boolean): void {
      // The star is switched directly in the page, without a new drawing. An item that is not
      // drawn is skipped.
      const mark = dom.domById(itemId)?.querySelector(`.${TabStripItem.CSS_CLASS_STATE}`);
      mark?.classList.toggle(TabStripItem.CSS_CLASS_STATE_INVISIBLE, !isModified);
    },

    ontap(event: ControlEvent) {
      // A tap on a close button must not count as choosing the item.
      if (!event.target.closest(".vekMTabStripItemCloseBtn")) SelectList.prototype.ontap.call(this, event);
    },

    _activateItem(item?: Item | null): void {
      if (!item?.getEnabled()) return;
      this.fireItemPress({ item });
      // The selection moves only if no listener has prevented the event. A disabled or missing
      // item gets no event at all.
      if (this.fireSelectionChange({ selectedItem: item })) this.setSelection(item);
    },

    fireSelectionChange(parameters?: object): boolean {
      return Boolean(this.fireEvent("selectionChange", parameters, true));
    },
  },
);

/** The list of a tab strip's select: each tab with its mark and its close button. */
const TabStripSelectList = Object.assign(listClass, CLASSES);

declare global {
  interface VekTypes {
    "vek.m.TabStripSelectList": TabStripSelectList;
  }
}

export default TabStripSelectList;
