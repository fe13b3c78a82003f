import type CustomListItem from "vek/m/CustomListItem";
import type HBox from "vek/m/HBox";
import List from "vek/m/List";
import type ListItemBase from "vek/m/ListItemBase";
import type Text from "vek/m/Text";
import type VBox from "vek/m/VBox";
import type View from "vek/ui/core/mvc/View";
import sizes from "./sizes";

/** The room that a card has for its entries. */
export interface Room {
  perColumn: number;
  columnCount: number;
  /** In pixels; only on a dashboard. */
  listHeight?: number;
  entryHeight?: number;
}

const PADDINGS = ["vekOvpLinkListStandardPaddingCozy", "vekOvpLinkListStandardPaddingCompact"];

/**
 * Spreads the entries of a link list over lists side by side; those without room wait in a list that is never drawn.
 * All entries belong to the first list's binding, which therefore gets them back for each of its updates.
 */
export default class LinkColumns {
  private readonly lists: List[];
  private readonly rest: List;
  private room: Room | undefined;

  /** @param measure Gives nothing while the card can keep all its entries in one list. */
  constructor(
    private readonly view: View,
    private readonly row: HBox,
    private readonly first: List,
    private readonly measure: () => Room | undefined,
  ) {
    this.lists = [first];
    this.rest = new List(view.createId("RestOfData"));
    view.addDependent(this.rest);
    // Drawing the card again for entries that nobody sees would take the focus from those that are seen.
    this.rest.invalidate = () => {};
    const update = first.updateItems;
    first.updateItems = (reason) => {
      this.arrange([this.entries], []);
      update.call(first, reason);
      this.spread();
    };
    row.addEventDelegate({ onAfterRendering: () => this.size() });
  }

  get entries(): ListItemBase[] {
    return [...this.lists, this.rest].flatMap((list) => list.getItems());
  }

  /** An entry with a picture is as high as one with two texts. */
  get haveTwoLines(): boolean {
    return this.entries.some((entry) => {
      const parts = ((entry as CustomListItem).getContent()[0] as HBox).getItems();
      return parts.length > 1 || ((parts[0] as VBox).getItems() as Text[]).every((text) => text.getText());
    });
  }

  spread(): void {
    const { entries } = this;
    this.room = this.measure();
    const { columns, rest } = sizes.spread(
      entries,
      this.room?.perColumn ?? (entries.length || 1),
      this.room?.columnCount ?? 1,
    );
    this.arrange(columns, rest);
    for (const list of this.lists.splice(columns.length)) this.row.removeItem(list)?.destroy();
    this.size();
  }

  /** Moves only the entries that stand in another place. */
  private arrange(columns: ListItemBase[][], rest: ListItemBase[]): void {
    const fill = (list: List, entries: ListItemBase[]) => {
      for (const [index, entry] of entries.entries())
        if (list.getItems()[index] !== entry) list.insertItem(entry, index);
    };
    for (const [index, entries] of columns.entries()) fill(this.lists[index] ?? this.addList(), entries);
    fill(this.rest, rest);
  }

  private addList(): List {
    const { first } = this;
    const list = new List(this.view.createId(`ovpLinkList${this.lists.length}`), {
      showSeparators: first.getShowSeparators(),
      showNoData: false,
      ariaLabelledBy: first.getAriaLabelledBy(),
    });
    list.addStyleClass(`vekOvpLinkList ${PADDINGS[first.hasStyleClass(PADDINGS[0]) ? 0 : 1]}`);
    this.lists.push(list);
    this.row.addItem(list);
    return list;
  }

  /** Columns are as wide as the dashboard's, also where there are fewer of them. */
  private size(): void {
    const { listHeight, entryHeight, columnCount = 1 } = this.room ?? {};
    const pixels = (length?: number) => (length ? `${length}px` : "");
    this.row.getDomRef()?.style.setProperty("--vekOvpLinkHeight", pixels(entryHeight));
    const width = `${100 / (this.lists.length > 1 ? columnCount : 1)}%`;
    for (const list of this.lists) {
      const slot = list.getDomRef()?.parentElement;
      if (slot) Object.assign(slot.style, { width, height: pixels(listHeight) });
    }
  }
}
