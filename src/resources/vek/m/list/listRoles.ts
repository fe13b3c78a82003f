import Configuration from "vek/ui/core/Configuration";
import type ListBase from "../ListBase";
import modes from "./modes";

const CONTROL_IN_ROW = ":scope > li :is(a[href], button, input, select, textarea, [tabindex])";

/**
 * Screen readers take a list box for one field, of which they read the chosen row, and pass over whatever stands inside its
 * rows. A list that offers no choice, or whose rows turn out to hold controls, is therefore told as a plain list.
 */
const listRoles = {
  update(list: ListBase): void {
    const node = list.getDomRef("listUl");
    if (list._bHoldsControls || node?.role !== "listbox" || !node.querySelector(CONTROL_IN_ROW)) return;
    list._bHoldsControls = true;
    if (!Configuration.current.getAccessibility()) return;
    node.role = "list";
    node.removeAttribute("aria-multiselectable");
    for (const row of node.querySelectorAll(":scope > [role=option]")) {
      row.role = "listitem";
      row.removeAttribute("aria-selected");
    }
  },

  ofList: (list: ListBase): string => (isPlain(list) ? "list" : "listbox"),
  ofRow: (list?: ListBase): string => (list && isPlain(list) ? "listitem" : "option"),
};

const isPlain = (list: ListBase): boolean => list._bHoldsControls || !modes.selects(list.getMode());

export default listRoles;
