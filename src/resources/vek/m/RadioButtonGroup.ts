/*
 * Keeps a list of radio buttons and one selected index in step with each other. The buttons get
 * the group's id as their group name, so their own rule of one selection per name holds here too.
 * A user's choice arrives as the button's `select` event, goes through `setSelectedIndex` and
 * leaves as the group's `select`. Adding, inserting and removing adjust the index at once, except
 * while `updateButtons` runs: then `_bUpdateButtons` holds these adjustments back, and the
 * selection is settled once at the end.
 */
import choices from "vek/ui/base/choices";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import heldValues from "vek/ui/base/heldValues";
import type ManagedObject from "vek/ui/base/ManagedObject";
import showing from "vek/ui/base/showing";
import shownRecords from "vek/ui/base/shownRecords";
import Control from "vek/ui/core/Control";
import ItemNavigation from "vek/ui/core/delegate/ItemNavigation";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import log from "vek.util.log";
import dataStateMembers from "./input/dataStateMembers";
import type RadioButton from "./RadioButton";
import "./library";

interface RadioButtonGroup extends Declared<typeof RadioButtonGroup> {
  /** The buttons in their order. */
  aRBs: RadioButton[];
  /**
   * Exists only while at least one button was enabled at the last drawing.
   */
  _oItemNavigation?: ItemNavigation;
  /**
   * True while the binding rebuilds the buttons. The methods that add and remove them then leave
   * the selection alone.
   */
  _bUpdateButtons?: boolean;
  /** Whether nothing is selected only because the buttons went. */
  _bEmptied?: boolean;
  /** Tells which button stands for the record that was selected when they went. */
  _isFormer?: (button: RadioButton) => boolean;
  /** A button that leaves for another place, and so lives on. */
  _oMoving?: ManagedObject;
}

/** Radio buttons in columns, of which at most one is selected. Buttons that are removed are destroyed. */
const RadioButtonGroup = defineClass("vek.m.RadioButtonGroup").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      width: { type: "vek.ui.core.CSSSize", group: "Dimension", defaultValue: null },
      columns: { type: "int", group: "Appearance", defaultValue: 1 },
      editable: { type: "boolean", group: "Behavior", defaultValue: true },
      valueState: { type: "vek.ui.core.ValueState", group: "Data", defaultValue: "None" },
      /** -1 for none. */
      selectedIndex: { type: "int", group: "Data", defaultValue: 0 },
      enabled: { type: "boolean", group: "Behavior", defaultValue: true },
      textDirection: { type: "vek.ui.core.TextDirection", group: "Appearance", defaultValue: "Inherit" },
    },
    defaultAggregation: "buttons",
    aggregations: { buttons: { type: "vek.m.RadioButton", singularName: "button", bindable: "bindable" } },
    associations: {
      ariaDescribedBy: { multiple: true, singularName: "ariaDescribedBy" },
      ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" },
    },
    events: { select: { parameters: { selectedIndex: { type: "int" } } } },
  },
  {
    ...dataStateMembers,

    init() {
      this.aRBs = [];
    },

    onBeforeRendering() {
      if (this._isRecords() || this.aRBs.length === 0 || this.getSelectedIndex() <= this.aRBs.length) return;
      log.warning("Invalid index, set to 0");
      this.setSelectedIndex(0);
    },

    /** Whether a model gives the index. No button stands in for a choice there that the record doesn't have. */
    _isRecords(): boolean {
      return this.isBound("selectedIndex");
    },

    // A bound index is set once more instead of 0, which selects the button that now stands at
    // that position, if there is one.
    _selectFirst(): void {
      this.setSelectedIndex(this._isRecords() ? this.getSelectedIndex() : 0);
    },

    // Hidden buttons don't count for a screen reader: if the second of three is hidden, the others
    // are announced as 1 of 2 and 2 of 2.
    onAfterRendering() {
      this._initItemNavigation();
      const shown = this.aRBs.filter((button) => button.getVisible());
      shown.forEach((button, index) => {
        button.$().attr({ "aria-posinset": index + 1, "aria-setsize": shown.length });
      });
    },

    // Runs after each drawing, as the nodes may be new. Disabled buttons are passed as null rather
    // than left out, so that positions in the navigation remain positions in `aRBs`, which
    // `_handleAfterFocus` relies on.
    _initItemNavigation(): void {
      if (!this.aRBs.some((button) => button.getEnabled())) {
        this._endNavigation();
        return;
      }
      if (!this._oItemNavigation) {
        this._oItemNavigation = new ItemNavigation().attachEvent("AfterFocus", this._handleAfterFocus, this);
        this.addDelegate(this._oItemNavigation);
      }
      this._oItemNavigation
        .setRootDomRef(this.getDomRef())
        .setItemDomRefs(this.aRBs.map((button) => (button.getEnabled() ? button.getDomRef() : null)))
        .setCycling(true)
        .setColumns(this.getColumns())
        .setSelectedIndex(this.getSelectedIndex())
        .setFocusedIndex(this.getSelectedIndex());
    },

    // Clearing the field lets the next drawing with an enabled button create a new navigation.
    _endNavigation(): void {
      this.removeDelegate(this._oItemNavigation);
      this._oItemNavigation?.destroy();
      this._oItemNavigation = undefined;
    },

    // An index below -1 is refused with a warning. One beyond the last button is kept although
    // nothing is selected by it yet, so an index can be set before its button:
    // `_createRadioButton` selects the button that arrives at that position.
    setSelectedIndex<This>(this: This, given?: number | null): This {
      const group = this as RadioButtonGroup;
      const isMissing = showing.covers(group) && heldValues.isMissing(group, "selectedIndex");
      const index: number = isMissing ? -1 : group.validateProperty("selectedIndex", given);
      if (index < -1) {
        log.warning("Invalid index, will not be changed");
        return this;
      }
      const hasFocus = dom.containsOrEquals(group.getDomRef(), document.activeElement);
      group._bEmptied = false;
      // The index is stored before the buttons change. When `_handleItemChanged` then hears of the
      // newly selected button, it finds the index equal and doesn't call back into this method.
      group.setProperty("selectedIndex", index, true);
      group.aRBs.forEach((button, position) => {
        if (position !== index) button.setSelected(false);
      });
      group.aRBs[index]?.setSelected(true);
      group._oItemNavigation?.setSelectedIndex(index).setFocusedIndex(index);
      // The focus follows the selection only if it was inside the group already, so a change by
      // code doesn't pull it away from another control.
      if (hasFocus) group.aRBs[index]?.focus();
      return this;
    },

    getSelectedButton(): RadioButton | undefined {
      return this.aRBs[this.getSelectedIndex()];
    },

    // Null clears the selection, since it is found at -1. A button that isn't in this group is
    // ignored.
    setSelectedButton<This>(this: This, button?: RadioButton | null): This {
      const group = this as RadioButtonGroup;
      const index = group.aRBs.indexOf(button as RadioButton);
      if (!button || index >= 0) group.setSelectedIndex(index);
      return this;
    },

    addButton<This>(this: This, button?: RadioButton | null): This {
      const group = this as RadioButtonGroup;
      if (!button) return this;
      group.addAggregation("buttons", button);
      // After the group had run empty, the index returns to 0 before the button joins `aRBs`.
      // `_createRadioButton` then finds the button's position equal to the index and selects it.
      if (group._bEmptied && !group._bUpdateButtons) group._selectFirst();
      group._createRadioButton(button, group.aRBs.length);
      return this;
    },

    insertButton<This>(this: This, button?: RadioButton | null, wanted?: number): This {
      const group = this as RadioButtonGroup;
      if (!button) return this;
      // The position is read back from the aggregation, because the wanted one may be absent or
      // differ from where the button ended up.
      const index = group.insertAggregation("buttons", button, wanted).indexOfButton(button);
      const selected = group.getSelectedIndex();
      // The index keeps pointing at the same button: with 2 selected, inserting at 1 makes it 3,
      // while inserting at 3 leaves it at 2. It is written directly, since the selected button
      // itself doesn't change. A bound index that has no button yet stays as it is, for the button
      // that may still come.
      if (!group._bUpdateButtons) {
        if (group.aRBs.length === 0) group._selectFirst();
        else if (selected >= index && (group.aRBs[selected] || !group._isRecords()))
          group.setProperty("selectedIndex", selected + 1, true);
      }
      group._createRadioButton(button, index);
      return this;
    },

    // Enters the button into `aRBs` and fits it to the group. The list has to be complete before
    // the selection is looked at, because `setSelectedIndex` works on positions in it. A button at
    // the selected index becomes selected; one that arrives selected at another position takes the
    // index over.
    _createRadioButton(button: RadioButton, index: number): void {
      this.aRBs.splice(index, 0, button);
      button.setValueState(this.getValueState()).setGroupName(this.getId()).setTabIndex(-1);
      if (!this._bUpdateButtons) {
        if (index === this.getSelectedIndex()) button.setSelected(true);
        else if (button.getSelected()) this.setSelectedIndex(index);
      }
      // Listening starts last, so what was changed on the button above doesn't come back through
      // the handlers.
      this._listen("attachEvent", [button]);
    },

    // Attaching and detaching share this method because a listener is only found again by the same
    // event, function and listener object.
    _listen(operation: "attachEvent" | "detachEvent", buttons: RadioButton[]): void {
      for (const button of buttons) {
        button[operation]("select", this._handleRBSelect, this);
        button[operation]("_chosenAgain", this._handleChosenAgain, this);
        button[operation]("_change", this._handleItemChanged, this);
      }
    },

    // The index moves along with the selected button: with 2 selected, removing 0 makes it 1. If
    // the selected button itself goes, the first one left is selected, unless the index is bound.
    // The button returned has been destroyed, except during an update of the binding or when it is
    // moving to another parent.
    removeButton(which: RadioButton | string | number): RadioButton | null {
      const button = this.removeAggregation<RadioButton>("buttons", which);
      if (!button) return null;
      const index = this.aRBs.indexOf(button);
      const selected = this.getSelectedIndex();
      this.aRBs.splice(index, 1);
      this._listen("detachEvent", [button]);
      // One that only moves comes back.
      if (this._bUpdateButtons) return button;
      if (button !== this._oMoving) button.destroy();
      if (this.aRBs.length === 0) this._noteEmpty();
      else if (index === selected) this._selectFirst();
      else if (index < selected) this.setProperty("selectedIndex", selected - 1, true);
      return button;
    },

    // Marks the child for the duration of the base call, so that a `removeButton` for it in that
    // time doesn't destroy it.
    _removeChild(...args: Parameters<ManagedObject["_removeChild"]>): void {
      this._oMoving = args[0];
      Control.prototype._removeChild.apply(this, args);
      this._oMoving = undefined;
    },

    // The old array is taken before `destroyButtons` puts a new one in its place. The buttons
    // returned are destroyed ones.
    removeAllButtons(): RadioButton[] {
      const buttons = this.aRBs;
      this.destroyButtons();
      return buttons;
    },

    destroyButtons<This>(this: This): This {
      const group = this as RadioButtonGroup;
      // A new array is assigned instead of emptying the old one, which `removeAllButtons` still
      // has to return.
      group.aRBs = [];
      group.destroyAggregation("buttons");
      if (!group._bUpdateButtons) group._noteEmpty();
      return this;
    },

    _noteEmpty(): void {
      // The flag is set after the index, because `setSelectedIndex` clears it. A bound index isn't
      // touched.
      if (!this._isRecords()) this.setSelectedIndex(-1)._bEmptied = true;
    },

    /**
     * A bound index is the record's. Otherwise the selection stays with its button, if that is still there, or comes back with
     * it: another filter takes the buttons away until it is answered.
     */
    updateButtons(): void {
      const selected = this.getSelectedButton();
      // This must come before the update, which may take the button away. With nothing selected
      // the earlier function is kept, so it outlasts the time in which the group has no buttons.
      if (selected) this._isFormer = shownRecords.rememberContexts(selected);
      const index = this.getSelectedIndex();
      this._bUpdateButtons = true;
      try {
        this.updateAggregation("buttons");
      } finally {
        // The flag has to fall even if the update throws, or later additions and removals would no
        // longer adjust the index.
        this._bUpdateButtons = false;
      }
      if (this._isRecords()) {
        this.setSelectedIndex(index);
        return;
      }
      if (this.aRBs.length === 0) {
        // Only a selection that was lost counts as emptied. A group that had -1 by choice keeps it
        // when buttons return.
        if (selected) this._noteEmpty();
        return;
      }
      // A button that arrives selected wins over the former one. Otherwise the former one is
      // followed: if it stood at 1 and is now at 3, the index becomes 3. If it is gone, the old
      // position counts as long as it exists, so 1 stays 1, but 4 among three buttons becomes 0.
      // After an emptied group, -1 also becomes 0.
      const former = this._bEmptied ? this.aRBs.find((button) => this._isFormer?.(button)) : selected;
      const chosen = this.aRBs.find((button) => button !== selected && button.getSelected()) ?? former;
      const followed = this.aRBs.indexOf(chosen as RadioButton);
      const next = followed < 0 ? index : followed;
      this.setSelectedIndex(next >= this.aRBs.length || (this._bEmptied && next < 0) ? 0 : next);
    },

    // Passes the state on to the present buttons; those added later get it in
    // `_createRadioButton`.
    setValueState<This>(this: This, state?: VekTypes["vek.ui.core.ValueState"] | null): This {
      const group = (this as RadioButtonGroup).setProperty("valueState", state);
      for (const button of group.aRBs) button.setValueState(state);
      return this;
    },

    _handleRBSelect(event: VekEvent): void {
      const selectedIndex = this.aRBs.indexOf(event.getSource() as RadioButton);
      // The index is set before the event is fired, so listeners already read the new selection
      // from the group.
      this.setSelectedIndex(selectedIndex);
      this.fireSelect({ selectedIndex });
    },

    /** A service may have refused that choice. */
    _handleChosenAgain(): void {
      if (choices.confirm(this, "selectedIndex")) this.fireSelect({ selectedIndex: this.getSelectedIndex() });
    },

    /** The index follows a button that is selected by itself. Other changes give the button a new node to lead to. */
    _handleItemChanged(event: VekEvent): void {
      const index = this.aRBs.indexOf(event.getSource() as RadioButton);
      if (event.getParameter("name") !== "selected") this.invalidate();
      else if (event.getParameter("newValue") && index !== this.getSelectedIndex()) this.setSelectedIndex(index);
    },

    /** The arrow keys select what they lead to. */
    _handleAfterFocus(event: VekEvent): void {
      const cause: ControlEvent | undefined = event.getParameter("event");
      // With Ctrl held the focus moves without selecting. Focus that came by anything but a key is
      // passed over here, as a tap makes its own choice.
      if (cause?.originalEvent?.type === "keydown" && !cause.ctrlKey) this.aRBs[event.getParameter("index")]._choose();
    },

    clone<This extends ManagedObject>(this: This, ...args: Parameters<ManagedObject["clone"]>): This {
      const group = this as unknown as RadioButtonGroup;
      group._listen("detachEvent", group.aRBs);
      // A copied button starts in this group, and takes the selection from its original.
      const clone = Control.prototype.clone.apply(this, args);
      // Selecting the original again gives it back its entry in the map of selected buttons and
      // deselects a copy that still holds it. The group isn't listening yet, so its handlers don't
      // run.
      group.getSelectedButton()?.setSelected(true);
      group._listen("attachEvent", group.aRBs);
      return clone as This;
    },

    exit() {
      this.aRBs = [];
      this._endNavigation();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.RadioButtonGroup": RadioButtonGroup;
  }
}

export default RadioButtonGroup;
