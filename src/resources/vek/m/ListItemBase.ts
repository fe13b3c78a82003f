/*
 * Gives the rows of a list their selection state, marks, pressed look and handling of touches and
 * keys. A row finds its list through its parent and reports to it by notices, while the list keeps
 * the selection as a whole. Touches pass through a RowPress that is made on first need, and a tap
 * or key then ends in `_selectByUser`, a press or a notice. A marked event counts as taken:
 * handlers look for the mark and set it when they act. Changes of state are patched into the drawn
 * row, so they must agree with what the renderer writes.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import type { AriaState } from "vek/ui/core/rendering/ariaState";
import setAttribute from "vek/ui/core/util/setAttribute";
import jQuery from "vek/ui/thirdparty/jquery";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";
import ImageHelper, { type Picture } from "./helpers/ImageHelper";
import type ListBase from "./ListBase";
import modes from "./list/modes";
import RowMark, { type MarkKind } from "./list/RowMark";
import RowPress from "./list/RowPress";

type Mode = VekTypes["vek.m.ListMode"];

interface ListItemBase extends Declared<typeof ListItemBase> {
  _active?: boolean;
  _oPress?: RowPress;
  /** The inner controls that have been needed so far, by name. */
  _mControls?: Record<string, Control | undefined>;
}

/**
 * A mode without an entry, such as SingleSelectMaster, has no mark, and `getModeControl` gives
 * undefined for it.
 */
const MODE_MARKS: Partial<Record<Mode, MarkKind>> = {
  MultiSelect: "Check",
  SingleSelect: "Radio",
  SingleSelectLeft: "Radio",
  Delete: "Delete",
};
const TYPE_MARKS: Record<string, MarkKind> = { Navigation: "Navigation", Detail: "Detail", DetailAndActive: "Detail" };
/** Keeps a touch in a list inside a row from that outer row. */
const ROW_MARK = "listItem";

/** Base class of the rows of lists, tables and trees. */
const ListItemBase = defineClass("vek.m.ListItemBase").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      /** What a press does. */
      type: { type: "vek.m.ListType", defaultValue: "Inactive" },
      selected: { type: "boolean", defaultValue: false },
      unread: { type: "boolean", defaultValue: false },
      counter: { type: "int", defaultValue: 0 },
    },
    associations: { ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" } },
    events: { tap: {}, press: {}, detailTap: {}, detailPress: {} },
  },
  {
    _bGroupHeader: false as boolean,
    /** A row of this kind makes its list a form. */
    _bFormRow: false as boolean,

    // A parent counts as a list if it has `_oSelection`, which ListBase creates in `init`. Under
    // another parent the row behaves as in mode "None".
    getList(): ListBase | undefined {
      const parent = this.oParent as ListBase | null;
      return parent?._oSelection ? parent : undefined;
    },

    // Builds the getter's name, so "activeItem" calls `getActiveItem`. Without a list or such a
    // getter the result is undefined.
    getListProperty(name: string): unknown {
      const list = this.getList() as Record<string, (() => unknown) | undefined> | undefined;
      return list?.[`get${name[0].toUpperCase()}${name.slice(1)}`]?.();
    },

    /** The notice "Press" reaches the list's `onItemPress`. */
    informList(notice: string, argument?: unknown): void {
      const list = this.getList() as Record<string, ((...args: unknown[]) => void) | undefined> | undefined;
      // A list without the method is passed over silently, and as the name is a built string, the
      // compiler does not notice when a method is renamed.
      list?.[`onItem${notice}`]?.(this, argument);
    },

    getMode(): Mode {
      return this.getList()?.getMode() ?? "None";
    },

    isGroupHeader(): boolean {
      return this._bGroupHeader;
    },

    isSelectable(): boolean {
      return modes.selects(this.getMode());
    },

    // Tells whether a tap on the row itself selects it. SingleSelectMaster has no mark to tap, so
    // there it always does; other selecting modes need `includeItemInSelection`.
    isIncludedIntoSelection(): boolean {
      const mode = this.getMode();
      return mode === "SingleSelectMaster" || (modes.selects(mode) && !!this.getList()?.getIncludeItemInSelection());
    },

    // The plain type "Detail" is left out, since there only the mark reacts and not the row.
    hasActiveType(): boolean {
      const type = this.getType();
      return type === "Active" || type === "Navigation" || type === "DetailAndActive";
    },

    isActionable(): boolean {
      return this.hasActiveType() || this.isIncludedIntoSelection();
    },

    /** In a list that does not select, no row is selected. */
    getSelected(): boolean {
      // The stored value stays as it is in a mode that does not select, so it shows again once the
      // mode selects. A row outside a list reports its stored value.
      return this.getProperty("selected") && (this.isSelectable() || !this.getList());
    },

    isSelected(): boolean {
      return this.getSelected();
    },

    setSelected<This>(this: This, selected?: boolean | null): This {
      const item = this as ListItemBase;
      // Compares stored values and not `getSelected`, so the list hears of a change even in a mode
      // that hides it. The notice follows the change, when the row already has its new state.
      const before = item.getProperty("selected");
      item._showSelected(selected);
      if (item.getProperty("selected") !== before) item.informList("SelectedChange", !before);
      return this;
    },

    /** Without telling the list. */
    _showSelected(value?: boolean | null): void {
      this.setProperty("selected", value, true);
      const row = this.bOutput ? this.getDomRef() : null;
      if (!row) return;
      const selected = this.getSelected();
      row.classList.toggle("vekMLIBSelected", selected);
      // Only a row that was drawn with aria-selected has it updated; others do not gain the
      // attribute.
      if (row.hasAttribute("aria-selected")) row.ariaSelected = String(selected);
      this.getModeControl(true);
    },

    /** Sets ARIA attributes of the drawn row, named without their prefix; null takes one away. */
    updateAccessibilityState(state: AriaState = {}): void {
      for (const [name, value] of Object.entries(state)) {
        // A null becomes an empty string, on which the helper removes the attribute.
        setAttribute(this.getDomRef(), name === "role" ? name : `aria-${name}`, String(value ?? ""));
      }
    },

    getTabbables(): JQuery {
      return jQuery(dom.tabbables(this.getDomRef()));
    },

    _writePlaceholder(output: RenderManager): void {
      const renderer = this.getRenderer();
      (renderer.renderInvisible ?? renderer.render).call(renderer, output, this);
    },

    // Inner controls

    getModeControl(update?: boolean): RowMark | undefined {
      const kind = MODE_MARKS[this.getMode()];
      const mark = kind && this._getMark(kind);
      return update ? mark?.setSelected(this.getSelected()) : mark;
    },

    getTypeControl(): RowMark | undefined {
      const kind = TYPE_MARKS[this.getType()];
      return kind && this._getMark(kind);
    },

    // The press handler is attached inside the factory, which runs once per mark, so asking for a
    // mark repeatedly does not add handlers. A Navigation mark gets none, and a tap on it is left
    // to the row.
    _getMark(kind: MarkKind): RowMark {
      return this._getControl(kind, () => {
        const mark = new RowMark(`${this.getId()}-mark${kind}`).setKind(kind);
        if (kind === "Navigation") return mark;
        return mark.attachPress(() => {
          if (kind === "Delete") this.informList("Delete");
          else if (kind === "Detail") this._pressDetail();
          else this._selectByUser();
        });
      });
    },

    /** An inner control that is made on first use, and ends with the row. */
    _getControl<Inner extends Control>(name: string, create: () => Inner): Inner {
      this._mControls ??= {};
      // The factory runs only while the slot is empty. After `destroyControls` has deleted the
      // entry, the next call makes a new control.
      this._mControls[name] ??= create().setParent(this, null, true);
      return this._mControls[name] as Inner;
    },

    /** The row's glyph or image, brought up to date. */
    _getPicture(suffix: string, settings: { src: string; [name: string]: unknown }, ...classes: string[][]): Picture {
      this._mControls ??= {};
      const current = this._mControls.Picture as Picture | undefined;
      const all = { useIconTooltip: false, ...settings };
      const picture = ImageHelper.getImageControl(`${this.getId()}-${suffix}`, current, this, all, ...classes);
      // Whatever the helper returns goes back into the slot, so the next call passes it in as the
      // current picture.
      this._mControls.Picture = picture;
      return picture;
    },

    destroyControls(names: readonly string[]): void {
      for (const name of names) {
        this._mControls?.[name]?.destroy("KeepDom");
        delete this._mControls?.[name];
      }
    },

    // Pressing

    _getPress(): RowPress {
      this._oPress ??= new RowPress(this);
      return this._oPress;
    },

    /** Shift and a click that selects mark no text: it would be copied in place of the selected rows. */
    onmousedown({ shiftKey, srcControl, target }: ControlEvent): void {
      const isOnMark = srcControl === this._mControls?.Check || srcControl === this._mControls?.Radio;
      // In an editable field Shift and a click still extend the marked text, as such a click is
      // not meant for the selection.
      const selects = isOnMark || (this.isIncludedIntoSelection() && !target.matches(":read-write"));
      if (shiftKey && selects) getSelection()?.removeAllRanges();
    },

    ontouchstart(event: ControlEvent): void {
      // The marks are read before the row sets its own, or each touch would look taken. ROW_MARK
      // is separate from the plain mark, so handlers that look for the plain one are not held off
      // by it.
      this._getPress().begin(event, event.isMarked() || event.isMarked(ROW_MARK));
      event.setMarked(ROW_MARK);
    },

    ontouchmove(event: ControlEvent): void {
      this._oPress?.move(event);
    },

    ontouchend(event: ControlEvent): void {
      this._oPress?.end(event);
    },

    ontouchcancel(event: ControlEvent): void {
      this._oPress?.end(event);
    },

    ontap(event: ControlEvent): void {
      const press = this._getPress();
      const isTaken = press.isTaken || event.isMarked() || event.isMarked(ROW_MARK);
      // Cleared as soon as it has been read, so that it holds for one tap only.
      press.isTaken = false;
      event.setMarked(ROW_MARK);
      if (isTaken) return;
      // Selection comes before the type: in MultiSelect with `includeItemInSelection`, a tap on a
      // Navigation row selects it and does not navigate. The "Press" notice goes out in either
      // case, and for inactive rows too.
      if (this.isIncludedIntoSelection()) this._selectByUser();
      else if (this.hasActiveType()) press.press();
      this.informList("Press", event.srcControl);
    },

    /** Where only one row can be selected, the user cannot take that back. */
    _selectByUser(): void {
      const selected = !this.getSelected();
      // In SingleSelect a tap on the selected row gives false and ends here, while MultiSelect
      // goes on and deselects it. `setSelected` comes first, so the list has noted the change
      // before "Select" makes it report one.
      if (selected || this.getMode() === "MultiSelect") this.setSelected(selected).informList("Select", selected);
    },

    _pressDetail(): void {
      this.fireDetailTap().fireDetailPress();
    },

    /** The pressed look, which one row of a list has at most. */
    setActive<This>(this: This, active: boolean): This {
      const item = this as ListItemBase;
      // While another row of the list is active, this one is refused; it is not taken over. Calls
      // that change nothing end here too, so the hooks and the notice run once per change.
      if (active === Boolean(item._active) || (active && item.getListProperty("activeItem"))) return this;
      item._active = active;
      item.getDomRef()?.classList.toggle("vekMLIBActive", active);
      if (item.isActionable()) item.getDomRef()?.classList.toggle("vekMLIBHoverable", !active);
      if (item.getType() === "Navigation") item._activeHandlingNav();
      if (active) item._activeHandlingInheritor();
      else item._inactiveHandlingInheritor();
      item.informList("ActiveChange", active);
      return this;
    },

    // Hooks for subclasses. `setActive` calls the first in both directions for Navigation rows,
    // and one of the other two depending on the direction.
    _activeHandlingNav(): void {},
    _activeHandlingInheritor(): void {},
    _inactiveHandlingInheritor(): void {},

    // Keys

    onvekspace(event: ControlEvent): void {
      if (!isOnRow(this, event)) return;
      // Comes before the other checks, so the space key does not scroll the page even when the row
      // cannot be selected.
      event.preventDefault();
      if (event.isMarked() || !this.isSelectable()) return;
      event.setMarked();
      this._selectByUser();
    },

    onvekenter(event: ControlEvent): void {
      const list = this.getList();
      if (!list || event.isMarked()) return;
      if (!isOnRow(this, event)) {
        // Enter in a control leaves editing: the list returns to Navigation and the focus goes
        // from the control to its row. In other keyboard modes the key is left to the control.
        if (list.getKeyboardMode() !== "Edit") return;
        list.setKeyboardMode("Navigation");
        switchFocus(this, event);
        return;
      }
      if (this.isIncludedIntoSelection()) {
        // Repeats the checks of the space key and marks the event, so Enter and Space select in
        // the same way.
        this.onvekspace(event);
      } else if (this.hasActiveType()) {
        event.setMarked();
        this._getPress().press();
      }
      list.onItemPress(this, event.srcControl);
    },

    onvekdelete(event: ControlEvent): void {
      // The focus has to be on the row itself, so the key still deletes text in a field inside it.
      if (event.isMarked() || !isOnRow(this, event) || this.getMode() !== "Delete") return;
      take(event);
      this.informList("Delete");
    },

    onkeydown(event: ControlEvent): void {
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
        // Where no detail listener takes F2, it switches between moving over rows and editing in
        // them, and the focus changes sides along with the mode.
        list.setKeyboardMode(list.getKeyboardMode() === "Edit" ? "Navigation" : "Edit");
        switchFocus(this, event);
      }
    },

    onvektabnext(event: ControlEvent): void {
      // Acts only at the last stop of the row, which is the row itself if nothing inside can be
      // tabbed to. The default is not prevented, because the browser makes the actual step from
      // the place where `forwardTab` has put the focus.
      if (!isOneStop(this, event) || event.target !== (this.getTabbables().get(-1) ?? this.getDomRef())) return;
      this.getList()?.forwardTab(true);
      event.setMarked();
    },

    onvektabprevious(event: ControlEvent): void {
      // Going backwards, the row is its own first stop, so from an inner control the browser can
      // still step back inside the row.
      if (!isOneStop(this, event) || !isOnRow(this, event)) return;
      this.getList()?.forwardTab(false);
      event.setMarked();
    },

    onfocusin(event: ControlEvent): void {
      if (!isOneStop(this, event) || event.srcControl === this || !dom.isFocusable(event.target)) return;
      // The focus is in an inner control, and this makes its row the current one for the arrow
      // keys. The timer lets the focus event finish first, and `exit` cancels it if the row goes
      // before that.
      this._getPress().timers.start("focus", 0, () => this.getList()?.setItemFocusable(this));
      event.setMarked();
    },

    onvekup: leaveField,
    onvekdown: leaveField,

    exit(): void {
      this._oPress?.timers.cancelAll();
      // Otherwise the list would keep pointing to a row that is gone.
      if (this._active) this.informList("ActiveChange", false);
      if (this._mControls) this.destroyControls(Object.keys(this._mControls));
    },
  },
);

const isOnRow = (item: ListItemBase, { target }: ControlEvent): boolean => target === item.getDomRef();

/** Whether the event is still free, in a list that the tab key passes as a whole. */
function isOneStop(item: ListItemBase, event: ControlEvent): boolean {
  // Compared with false on purpose: without a list the value is undefined, and the row must not
  // handle Tab then.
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
    // The position is kept on the list, so it carries over to other rows. After leaving the third
    // control, index 2, a row with only two gives undefined there and its last control is entered;
    // an index of -1 ends the same way.
    const control = controls[list._iLastFocusPosOfItem ?? 0] ?? controls.get(-1);
    if (control) dom.enterField(control);
  } else {
    list._iLastFocusPosOfItem = controls.index(event.target);
    item.focus();
  }
  // The event is taken even if the row has no control to enter, so the key has no other effect.
  take(event);
}

function take(event: ControlEvent): void {
  event.preventDefault();
  event.setMarked();
}

declare global {
  interface VekTypes {
    "vek.m.ListItemBase": ListItemBase;
  }
}

export default ListItemBase;
