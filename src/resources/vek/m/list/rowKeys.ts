import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import type ListItemBase from "../ListItemBase";

/** The key handlers of all rows. */
const rowKeys = {
  onvekspace(this: ListItemBase, event: ControlEvent): void {
    if (!isOnRow(this, event)) return;
    event.preventDefault();
    if (event.isMarked() || !this.isSelectable()) return;
    event.setMarked();
    this._selectByUser();
  },

  onvekenter(this: ListItemBase, event: ControlEvent): void {
    const list = this.getList();
    if (!list || event.isMarked()) return;
    if (!isOnRow(this, event)) {
      if (list.getKeyboardMode() !== "Edit") return;
      list.setKeyboardMode("Navigation");
      switchFocus(this, event);
      return;
    }
    if (this.isIncludedIntoSelection()) {
      this.onvekspace(event);
    } else if (this.hasActiveType()) {
      event.setMarked();
      this._getPress().press();
    }
    list.onItemPress(this, event.srcControl);
  },

  onvekdelete(this: ListItemBase, event: ControlEvent): void {
    if (event.isMarked() || !isOnRow(this, event) || this.getMode() !== "Delete") return;
    take(event);
    this.informList("Delete");
  },

  onkeydown(this: ListItemBase, event: ControlEvent): void {
    if (event.isMarked()) return;
    if (event.keyCode === KeyCodes.F7) switchFocus(this, event);
    if (event.keyCode !== KeyCodes.F2) return;
    const list = this.getList();
    const hasDetail = isOnRow(this, event) && this.getType().startsWith("Detail") && this.hasListeners("detailPress");
    if (hasDetail || this.hasListeners("detailTap")) {
      take(event);
      this._pressDetail();
    } else if (list) {
      this.getDomRef()?.setAttribute("tabindex", "-1");
      list.setKeyboardMode(list.getKeyboardMode() === "Edit" ? "Navigation" : "Edit");
      switchFocus(this, event);
    }
  },

  onvektabnext(this: ListItemBase, event: ControlEvent): void {
    if (!isOneStop(this, event) || event.target !== (this.getTabbables().get(-1) ?? this.getDomRef())) return;
    this.getList()?.forwardTab(true);
    event.setMarked();
  },

  onvektabprevious(this: ListItemBase, event: ControlEvent): void {
    if (!isOneStop(this, event) || !isOnRow(this, event)) return;
    this.getList()?.forwardTab(false);
    event.setMarked();
  },

  onfocusin(this: ListItemBase, event: ControlEvent): void {
    if (!isOneStop(this, event) || event.srcControl === this || !dom.isFocusable(event.target)) return;
    this._getPress().timers.start("focus", 0, () => this.getList()?.setItemFocusable(this));
    event.setMarked();
  },

  onvekup: leaveField,
  onvekdown: leaveField,
};

const isOnRow = (item: ListItemBase, { target }: ControlEvent): boolean => target === item.getDomRef();

/** Whether the event is still free, in a list that the tab key passes as a whole. */
function isOneStop(item: ListItemBase, event: ControlEvent): boolean {
  return !event.isMarked() && item.getList()?._tabsThroughRows() === false;
}

function leaveField(this: ListItemBase, event: ControlEvent): void {
  const isEditing = this.getListProperty("keyboardMode") === "Edit";
  if (isEditing && !event.isMarked() && !isOnRow(this, event)) this.informList("ArrowUpDown", event);
}

/** From a control to its row, and from a row to the control in the same place. */
function switchFocus(item: ListItemBase, event: ControlEvent): void {
  const list = item.getList();
  if (!list) return;
  const controls = item.getTabbables();
  if (isOnRow(item, event)) {
    (controls[list._iLastFocusPosOfItem ?? 0] ?? controls.get(-1))?.focus();
  } else {
    list._iLastFocusPosOfItem = controls.index(event.target);
    item.focus();
  }
  take(event);
}

function take(event: ControlEvent): void {
  event.preventDefault();
  event.setMarked();
}

export default rowKeys;
