/*
 * Gives a control that takes these members as its own its tab index, key handling and screen
 * reader description; `this` is that control, which must bring the getters and `ontap` of `Mark`.
 */
import type Control from "vek/ui/core/Control";
import type { AccessibilityInfo } from "vek/ui/core/Control";
import type { ControlEvent } from "vek.util.events";
import getText from "../helpers/getText";
import dataStateMembers from "./dataStateMembers";

interface Mark extends Control {
  _iTabIndex?: number;
  getEnabled(): boolean;
  getEditable(): boolean;
  getSelected(): boolean;
  getText(): string;
  ontap(event: ControlEvent): void;
}

/** What a check box and a radio button have in common. */
const markMembers = {
  ...dataStateMembers,

  getTabIndex(): number {
    const mark = this as unknown as Mark;
    // An index once set wins, even 0 on a disabled mark; otherwise enabled gives 0 and disabled
    // -1.
    return mark._iTabIndex ?? (mark.getEnabled() ? 0 : -1);
  },

  /** For containers that lead the focus themselves; the arrow keys are then theirs. */
  setTabIndex<This>(this: This, index: number): This {
    const mark = this as Mark;
    mark._iTabIndex = index;
    // In other cases the index is just stored, for `getTabIndex` to return.
    if (mark.bOutput && mark.getEnabled()) mark.getDomRef()?.setAttribute("tabindex", String(index));
    return this;
  },

  ontouchstart(event: ControlEvent): void {
    event.setMarked();
  },

  onvekselect(event: ControlEvent): void {
    event.preventDefault();
    // Keys thus take the same path as a tap.
    (this as unknown as Mark).ontap(event);
  },

  // Trimming drops the blank that an unselected mark, or one without text, would leave in the
  // description.
  _describeAs(role: "checkbox" | "radio"): AccessibilityInfo {
    const mark = this as unknown as Mark;
    return {
      role,
      type: getText(role === "radio" ? "ACC_CTR_TYPE_RADIO" : "ACC_CTR_TYPE_CHECKBOX"),
      description: `${mark.getText()} ${mark.getSelected() ? getText("ACC_CTR_STATE_CHECKED") : ""}`.trim(),
      focusable: mark.getEnabled(),
      enabled: mark.getEnabled(),
      editable: mark.getEditable(),
    };
  },
};

export default markMembers;
