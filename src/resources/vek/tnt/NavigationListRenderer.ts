/*
 * Writes the root element of a navigation list and lets each first-level entry draw itself inside
 * it. The expanded state decides between a ul with the role tree or listbox and a div that acts as
 * a toolbar.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import getText from "./getText";
import type NavigationList from "./NavigationList";

export default {
  render(output: RenderManager, list: NavigationList): void {
    const isExpanded = list.getExpanded();
    const expandedRole = list.getHasListBoxRole() ? "listbox" : "tree";
    // ARIA takes a toolbar as horizontal by default, so the narrow form states its vertical
    // orientation; tree and listbox are vertical already.
    const tag = isExpanded ? "ul" : "div";
    output.open(tag, {
      root: list,
      class: ["vekTntNavLI", !isExpanded && "vekTntNavLICollapsed"],
      role: isExpanded ? expandedRole : "toolbar",
      aria: {
        orientation: isExpanded ? null : "vertical",
        label: list.getAriaLabelledBy().length > 0 ? null : getText("NAVIGATION_LIST"),
      },
      title: list.getTooltip_AsString(),
    });
    for (const item of list.getItems()) item.render(output, list);
    output.close(tag);
  },
};
