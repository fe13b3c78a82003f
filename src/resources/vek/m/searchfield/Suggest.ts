/*
 * Shows a search field's suggestions as rows of a drop-down list. Each update rebuilds the rows in
 * the order of the field's items, and a pressed row leads back to its suggestion by that order.
 * The highlight moves by step, and the field's input names the highlighted row in its ARIA
 * attributes.
 */
import type { VekEvent } from "vek/ui/base/Event";
import type Item from "vek/ui/core/Item";
import ListItem from "vek/ui/core/ListItem";
import setAttribute from "vek/ui/core/util/setAttribute";
import type Popover from "../Popover";
import type SearchField from "../SearchField";
import SelectList from "../SelectList";
import type SuggestionItem from "../SuggestionItem";
import createDropdown from "../select/createDropdown";
import itemSteps from "../select/itemSteps";

/** The popup with the suggestions of a search field. */
export default class Suggest {
  private readonly field: SearchField;
  private readonly list = new SelectList({ width: "100%", keyboardNavigationMode: "None", showSecondaryValues: true });
  private readonly popover: Popover;

  constructor(field: SearchField, choose: (item: SuggestionItem) => void) {
    this.field = field;
    this.popover = createDropdown(field).addContent(this.list).setParent(field, null, true);
    this.popover.attachBeforeClose(() => this.highlight(null));
    this.list.attachItemPress((event: VekEvent) => {
      // Holds only while rows and suggestions match by index, so a change of the field's
      // suggestions needs an update.
      choose(field.getSuggestionItems()[this.list.indexOfItem(event.getParameter("item"))]);
    });
  }

  isOpen(): boolean {
    return this.popover.oPopup._isShown();
  }

  /** Shows the field's present suggestions, or nothing if it has none. */
  update(): void {
    const items = this.field.getSuggestionItems();
    if (items.length === 0) {
      this.close();
      return;
    }
    // Comes before the rows are destroyed, so that the input doesn't go on naming a row that is
    // gone.
    this.highlight(null);
    this.list.destroyItems();
    for (const item of items) {
      const row = new ListItem().setText(item.getText()).setAdditionalText(item.getDescription());
      this.list.addItem(row.setEnabled(item.getEnabled()));
    }
    // An open list just gets its new rows in place.
    if (!this.isOpen()) this.popover.openBy(this.field);
  }

  /** The index of the highlighted entry; negative if there is none. */
  getSelected(): number {
    return this.list.indexOfItem(this.list.getSelectedItem() as Item);
  }

  step(steps: number): void {
    this.highlight(itemSteps.step(this.list.getItems(), this.list.getSelectedItem(), steps));
  }

  /** Also while the list still fades out, and is to open again after that. */
  close(): void {
    this.popover.close();
  }

  destroy(): void {
    this.popover.destroy();
  }

  private highlight(row: Item | null): void {
    const input = this.field.getFocusDomRef();
    this.list.setSelection(row);
    // Scrolls no further than needed, and not at all for a row in full view. A row that isn't
    // rendered yet is passed over.
    row?.getDomRef()?.scrollIntoView({ block: "nearest" });
    setAttribute(input, "aria-controls", row && this.list.getId());
    setAttribute(input, "aria-activedescendant", row?.getId());
  }
}
