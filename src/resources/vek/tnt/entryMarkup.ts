/*
 * Supplies drawing methods for a navigation list's entry, meant to run with the entry as this. A
 * first-level entry writes its own row through renderGroupItem and then calls render on each
 * child; a second-level entry is a single li with text. The methods reach one another and the
 * expander icon through the entry, so they work only as members of it.
 */
import IconPool from "vek/ui/core/IconPool";
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import type NavigationList from "./NavigationList";
import type NavigationListItem from "./NavigationListItem";

/** The members with which a navigation list's entry draws itself. */
export default {
  renderFirstLevelNavItem(this: unknown, output: RenderManager, list: NavigationList): void {
    const item = this as NavigationListItem;
    // The children are absent in this form; a tap has the list toggle its popover, which is what
    // aria-haspopup announces.
    if (!list.getExpanded()) {
      // The element li may not be a button.
      output.open("div", {
        root: item,
        role: "button",
        ...stateOf(item),
        "aria-label": item.getText(),
        "aria-haspopup": true,
      });
      item.renderGroupItem(output, list);
      output.close("div");
      return;
    }
    output.open("li", { root: item, role: "presentation" });
    item.renderGroupItem(output, list);
    // The children are written even while the entry is folded, so their nodes exist and the class
    // alone hides them.
    output.open("ul", {
      class: ["vekTntNavLIGroupItems", !item.getExpanded() && "vekTntNavLIHiddenGroupItems"],
      role: item.getItems().length > 0 ? "group" : "presentation",
    });
    for (const child of item.getItems()) child.render(output, list);
    output.close("ul").close("li");
  },

  renderGroupItem(this: unknown, output: RenderManager, list: NavigationList): void {
    const item = this as NavigationListItem;
    output.openStart("div", {
      class: ["vekTntNavLIItem vekTntNavLIGroup", !item.getEnabled() && "vekTntNavLIItemDisabled"],
    });
    if (list.getExpanded()) {
      // Only a tree row with children reports a fold state: folded with three children it gives
      // false, while a leaf or a listbox option gives null.
      const unfolds = !list.getHasListBoxRole() && item.getItems().length > 0;
      output.attributes({
        ...roleOf(list, 1),
        ...stateOf(item),
        "aria-expanded": unfolds ? item.getExpanded() : null,
        "aria-label": item.getText(),
      });
    }
    output.openEnd();
    renderIcon(output, item.getIcon());
    if (list.getExpanded()) {
      renderText(output, item);
      output.renderControl(item._getExpandIconControl());
    }
    output.close("div");
  },

  renderSecondLevelNavItem(this: unknown, output: RenderManager, list: NavigationList): void {
    const item = this as NavigationListItem;
    // Tests _isUsable where the first-level row tests getEnabled, because a disabled group puts
    // its children out of use as well.
    output.open("li", {
      root: item,
      class: ["vekTntNavLIItem vekTntNavLIGroupItem", !item._isUsable() && "vekTntNavLIItemDisabled"],
      ...roleOf(list, 2),
      ...stateOf(item),
    });
    renderText(output, item);
    output.close("li");
  },
};

/**
 * The callers pass 1 and 2, since aria-level starts at 1.
 */
const roleOf = (list: NavigationList, level: number) =>
  list.getHasListBoxRole() ? { role: "option" } : { role: "treeitem", "aria-level": level };

/**
 * An unusable entry gets no -1 and so cannot be focused by script through this attribute.
 */
const stateOf = (item: NavigationListItem) => ({
  tabindex: item._isUsable() && -1,
  title: item.getTooltip_AsString() || item.getText() || null,
  "aria-disabled": item._isUsable() ? null : true,
});

function renderIcon(output: RenderManager, uri: string): void {
  // The glyph goes into a data attribute rather than text, and the span is hidden from assistive
  // technology, so the entry's name comes from its text alone.
  const info = IconPool.isIconURI(uri) ? IconPool.getIconInfo(uri) : undefined;
  output.element("span", {
    class: ["vekUiIcon vekTntNavLIGroupIcon", info && !info.suppressMirroring && "vekUiIconMirrorInRTL"],
    style: { "font-family": info && `'${info.fontFamily}'` },
    "aria-hidden": true,
    "data-vek-ui-icon-content": info?.content,
  });
}

function renderText(output: RenderManager, item: NavigationListItem): void {
  // The direction serves twice: it resolves the alignment "Begin" to a side, and it sets dir
  // unless it is inherited.
  const direction = item.getTextDirection();
  const attributes = {
    class: "vekMText vekTntNavLIText vekMTextNoWrap",
    style: { "text-align": Renderer.getTextAlign("Begin", direction) },
    dir: direction !== "Inherit" && direction.toLowerCase(),
  };
  output.element("span", attributes, item.getText());
}
