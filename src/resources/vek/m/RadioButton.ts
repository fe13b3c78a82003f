/*
 * Implements a radio button whose exclusiveness rests on a map shared by the whole module, from
 * group name to selected button. `setSelected` and `setGroupName` both go through `_claimGroup`,
 * which enters a selected button there and deselects the one it displaces. Taps and arrow keys end
 * in `_choose`, which selects the button and then fires `select`, whereas `setSelected` alone
 * doesn't fire it. Once there is output, `setSelected` also writes the new state into the existing
 * nodes.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control, { type AccessibilityInfo } from "vek/ui/core/Control";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import EnabledPropagator from "vek/ui/core/EnabledPropagator";
import dom from "vek.util.dom";
import type { ControlEvent } from "vek.util.events";
import markMembers from "./input/markMembers";
import "./library";

interface RadioButton extends Declared<typeof RadioButton> {
  _iTabIndex?: number;
}

/**
 * Holds at most one button per group name. An entry goes when its button is deselected, changes
 * its group or is destroyed.
 */
const selectedByGroup = new Map<string, RadioButton>();

/** One choice among those with the same group name. */
const RadioButton = defineClass("vek.m.RadioButton").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      selected: { type: "boolean", group: "Data", defaultValue: false },
      enabled: { type: "boolean", defaultValue: true },
      editable: { type: "boolean", defaultValue: true },
      groupName: { type: "string", defaultValue: "vekMRbDefaultGroup" },
      text: { type: "string" },
      textDirection: { type: "vek.ui.core.TextDirection", defaultValue: "Inherit" },
      width: { type: "vek.ui.core.CSSSize", defaultValue: "" },
      valueState: { type: "vek.ui.core.ValueState", defaultValue: "None" },
      /** Whether the button looks pressed while it is. */
      activeHandling: { type: "boolean", defaultValue: true },
    },
    associations: {
      ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" },
      ariaDescribedBy: { multiple: true, singularName: "ariaDescribedBy" },
    },
    events: { select: { parameters: { selected: { type: "boolean" } } } },
  },
  {
    ...markMembers,

    /** The group comes first, or a selected button would displace that of the default group on its way. */
    applySettings<This>(this: This, ...[settings, scope]: Parameters<Control["applySettings"]>): This {
      // An object keeps a key at its first place when a later spread writes it again, so
      // `groupName` stays in front with its value unchanged.
      const ordered =
        settings && "groupName" in settings ? { groupName: settings.groupName, ...(settings as object) } : settings;
      Control.prototype.applySettings.call(this as Control, ordered, scope);
      return this;
    },

    /** Like `enabled`, a group's setting counts without taking the place of the button's own. */
    getEditable(): boolean {
      const parent = this.getParent();
      const isInGroup = parent?.getMetadata().isKindOf?.("vek.m.RadioButtonGroup");
      return this.getProperty("editable") && (!isInGroup || parent?.getProperty("editable"));
    },

    // The button leaves before the property changes, because `_leaveGroup` looks up its entry by
    // the current name. If it is selected, it then displaces the selected button of the new group.
    setGroupName<This>(this: This, name?: string | null): This {
      const button = this as RadioButton;
      button._leaveGroup();
      button.setProperty("groupName", name)._claimGroup();
      return this;
    },

    setSelected<This>(this: This, selected?: boolean | null): This {
      const button = this as RadioButton;
      button.setProperty("selected", selected, true)._claimGroup();
      const input = button.bOutput && (button.getDomRef("RB") as HTMLInputElement | null);
      if (!input) return this;
      // `defaultChecked` stands for the `checked` attribute, so the markup and the live state of
      // the input stay equal.
      input.checked = input.defaultChecked = button.getSelected();
      button.getDomRef()?.classList.toggle("vekMRbSel", input.checked);
      button.getDomRef()?.setAttribute("aria-checked", String(input.checked));
      return this;
    },

    _claimGroup(): void {
      const name = this.getGroupName();
      if (!name || !this.getSelected()) {
        this._leaveGroup();
        return;
      }
      const former = selectedByGroup.get(name);
      selectedByGroup.set(name, this);
      // The map already names this button here. The former one, on being deselected, runs
      // `_leaveGroup`, finds that the entry isn't its own and leaves it in place.
      if (former !== this) former?.setSelected(false);
    },

    _leaveGroup(): void {
      if (selectedByGroup.get(this.getGroupName()) === this) selectedByGroup.delete(this.getGroupName());
    },

    ontap(event: ControlEvent) {
      event.setMarked();
      this._choose();
    },

    onveknext(event: ControlEvent) {
      this._step(event, 1);
    },

    onvekprevious(event: ControlEvent) {
      this._step(event, -1);
    },

    // A button with a tab index leaves the keys to others. Otherwise the neighbours are the
    // enabled inputs of the same name in the whole document, in document order, and the ends are
    // joined: with three buttons, going back from 0 gives -1, which `at` reads as the last, and
    // going on from 2 gives 3 % 3 = 0.
    _step(event: ControlEvent, direction: 1 | -1): void {
      if (this._iTabIndex !== undefined) return;
      const inputs = document.querySelectorAll(`.vekMRb input[name="${CSS.escape(this.getGroupName())}"]:enabled`);
      const group = [...inputs]
        .map((input) => ElementRegistry.closest(input) as RadioButton)
        .filter((button) => dom.isFocusable(button.getDomRef() as HTMLElement));
      // With nowhere to go the event stays unmarked and keeps its default action.
      if (group.length < 2) return;
      event.preventDefault();
      event.setMarked();
      group.at((group.indexOf(this) + direction) % group.length)?._choose();
    },

    /** The user's choice. */
    _choose(): void {
      if (!this.getEnabled()) return;
      // A read-only button still takes the focus, but a disabled one doesn't.
      this.focus();
      if (!this.getEditable()) return;
      if (this.getSelected()) {
        this.fireEvent("_chosenAgain");
        return;
      }
      // Selecting comes before the event, so a listener finds the former button of the group
      // already deselected.
      this.setSelected(true);
      this.fireSelect({ selected: true });
    },

    getAccessibilityInfo(): AccessibilityInfo {
      return this._describeAs("radio");
    },

    exit() {
      this._leaveGroup();
    },
  },
);

EnabledPropagator.call(RadioButton.prototype);

declare global {
  interface VekTypes {
    "vek.m.RadioButton": RadioButton;
  }
}

export default RadioButton;
