import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import type { AriaState } from "vek/ui/core/rendering/ariaState";
import setAttribute from "vek/ui/core/util/setAttribute";
import Device from "vek/ui/Device";
import type { ControlEvent } from "vek.util.events";
import getText from "../helpers/getText";
import type InputBase from "../InputBase";

/** What the fields of the date and time pickers share: an icon that opens a popup. */
const pickerField = {
  writeIcon(output: RenderManager, field: InputBase, icon: string): void {
    if (!field._isChangeable()) return;
    output.open("div", { class: "vekMInputValHelp" });
    output.writeIcon(icon, "vekMInputValHelpInner", {
      id: `${field.getId()}-icon`,
      tabindex: -1,
      title: null,
      role: "button",
      "aria-label": getText("PICKER_OPEN"),
    });
    output.close("div");
  },

  ariaState(contentId: string, isOpen: boolean): AriaState {
    const controls = isOpen ? contentId : null;
    return { role: "combobox", autocomplete: "none", haspopup: true, expanded: isOpen, owns: contentId, controls };
  },

  /** @param content What the open popup shows. */
  showExpanded(field: InputBase, content?: Control): void {
    setAttribute(field._getInput(), "aria-expanded", String(Boolean(content)));
    setAttribute(field._getInput(), "aria-controls", content?.getId());
  },

  isOnIcon: (event: ControlEvent): boolean => event.target.classList.contains("vekUiIcon"),

  /** Where the focus is to return to. On touch devices it stays on the icon, or the keyboard would come up. */
  leaveIcon(field: InputBase): void {
    if (Device.system.desktop) field.focus();
  },

  /** @returns Whether the field takes the key. */
  claimKey(field: InputBase, event: ControlEvent): boolean {
    if (!field._isChangeable()) return false;
    event.preventDefault();
    event.setMarked();
    return true;
  },
};

export default pickerField;
