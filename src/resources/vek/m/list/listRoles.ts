import Configuration from "vek/ui/core/Configuration";
import type ListBase from "../ListBase";

const CONTROL_IN_ROW = ":scope > li :is(a[href], button, input, select, textarea, [tabindex])";

/**
 * Screen readers pass over whatever stands inside the options of a list box. A list whose rows turn out to hold
 * controls is therefore told as a plain list.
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

  ofList: (list: ListBase): string => (list._bHoldsControls ? "list" : "listbox"),
  ofRow: (list?: ListBase): string => (list?._bHoldsControls ? "listitem" : "option"),
};

export default listRoles;
