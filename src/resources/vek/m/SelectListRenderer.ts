/*
 * Draws the list as a ul with one li for each item, holding either the text alone or two cells.
 * The list's own tag is finished first; then each item gets a RowState, from which its classes and
 * ARIA state are written before its content. The methods reach each other and the class prefix
 * through `this`, so they must be called on the renderer object.
 */
import type Item from "vek/ui/core/Item";
import type ListItem from "vek/ui/core/ListItem";
import type RenderManager from "vek/ui/core/RenderManager";
import SeparatorItem from "vek/ui/core/SeparatorItem";
import Device from "vek/ui/Device";
import dirOf from "./helpers/dirOf";
import getText from "./helpers/getText";
import type SelectList from "./SelectList";
import itemSteps from "./select/itemSteps";

/**
 * An option's state is spread straight into writeAccessibilityState, so the names of these fields
 * are part of what is written.
 */
export interface RowState {
  selected: boolean;
  setsize: number;
  posinset: number;
}

const SelectListRenderer = {
  CSS_CLASS: "vekMSelectList",

  render(output: RenderManager, list: SelectList): void {
    const { CSS_CLASS } = this;
    output.openStart("ul", {
      root: list,
      class: [
        CSS_CLASS,
        list.getShowSecondaryValues() && `${CSS_CLASS}TableLayout`,
        !list.getEnabled() && `${CSS_CLASS}Disabled`,
      ],
      style: { width: list.getWidth(), "max-width": list.getMaxWidth() },
    });
    this.writeAccessibilityState(output, list);
    this.renderItems(output.openEnd(), list);
    output.close("ul");
  },

  writeAccessibilityState(output: RenderManager, list: SelectList): void {
    // The built-in text serves only when no ariaLabelledBy is set; otherwise the referenced labels
    // name the list.
    const label = list.getAriaLabelledBy().length > 0 ? null : getText("SELECT_OPTIONS");
    output.writeAccessibilityState(list, { role: "listbox", label });
  },

  renderItems(output: RenderManager, list: SelectList): void {
    const items = list.getItems();
    // Looked up once for the whole drawing; null matches no item, so then no row is marked.
    const selected = list.getSelectedItem();
    items.forEach((item, index) => {
      // Positions start at 1, not 0: the first of three items gets posinset 1 and setsize 3.
      this.renderItem(output, list, item, { selected: item === selected, setsize: items.length, posinset: index + 1 });
    });
  },

  renderItem(output: RenderManager, list: SelectList, item: Item, state: RowState): void {
    const { CSS_CLASS } = this;
    const base = `${CSS_CLASS}ItemBase`;
    const hasColumns = list.getShowSecondaryValues();
    const isSeparator = item instanceof SeparatorItem;
    // Both the list and the item must allow it; only then does the row get tabindex 0 and, on a
    // desktop, the hover class.
    const isEnabled = list.getEnabled() && itemSteps.isEnabled(item);

    output.openStart("li", {
      root: item,
      title: item.getTooltip_AsString() || null,
      tabindex: isEnabled && 0,
      dir: dirOf(item),
      class: [
        isSeparator ? `${CSS_CLASS}SeparatorItem` : base,
        hasColumns ? `${CSS_CLASS}Row` : !isSeparator && `${CSS_CLASS}Item`,
        !itemSteps.isShown(item) && `${base}Invisible`,
        !isSeparator && !item.getEnabled() && `${base}Disabled`,
        isEnabled && Device.system.desktop && `${base}Hoverable`,
        state.selected && `${base}Selected`,
      ],
    });
    this.writeItemAccessibilityState(output, list, item, state);
    this.renderItemContent(output.openEnd(), list, item);
    output.close("li");
  },

  renderItemContent(output: RenderManager, list: SelectList, item: Item): void {
    const { CSS_CLASS } = this;
    if (list.getShowSecondaryValues()) {
      const cell = `${CSS_CLASS}Cell`;
      output.element("span", { class: [cell, `${CSS_CLASS}FirstCell`] }, item.getText());
      // An item without getAdditionalText still gets its second cell, left empty, so that each row
      // has the same two columns.
      output.element("span", { class: [cell, `${CSS_CLASS}LastCell`] }, (item as ListItem).getAdditionalText?.() ?? "");
    } else {
      output.writeEscaped(item.getText());
    }
  },

  // A separator drops the row state altogether. For an enabled option `disabled` is null rather
  // than false.
  writeItemAccessibilityState(output: RenderManager, _list: SelectList, item: Item, state: RowState): void {
    // To a screen reader, a list box holds nothing but options.
    if (item instanceof SeparatorItem) output.writeAccessibilityState({ role: "separator", hidden: true });
    else output.writeAccessibilityState({ role: "option", disabled: !item.getEnabled() || null, ...state });
  },
};

export default SelectListRenderer;
