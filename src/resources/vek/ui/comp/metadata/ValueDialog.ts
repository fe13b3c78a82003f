/*
 * Opens a dialog at once and fills it when the first search answers. A later search replaces the
 * rows, while scrolling to the last one appends the next portion through `readOn`. Ticks live in
 * the rows, and `collect` brings them into `keys` before rows are replaced or the choice is
 * confirmed. The dialog and its observer belong to `visit`, and answers that arrive after its end
 * are dropped.
 */
import SelectDialog from "vek/m/SelectDialog";
import StandardListItem from "vek/m/StandardListItem";
import type { VekEvent } from "vek/ui/base/Event";
import type Control from "vek/ui/core/Control";
import type Lifetime from "vek/ui/util/Lifetime";
import dom from "vek.util.dom";
import getText from "../getText";
import type { Choice } from "./KnownEntries";
import type { Found } from "./ListReader";
import type { Choices } from "./valueHelp";

export interface Question {
  title: string;
  /** With these, several entries can be chosen. */
  chosen?: string[];
  /** Entries that can't be given up. */
  locked?: string[];
  showKeys?: boolean;
  onConfirm(keys: string[]): void;
}

const VISIT = "valueHelp";

/** Offers entries in a dialog. What is chosen stays so while a search hides it; longer lists go on when scrolled. */
export default class ValueDialog {
  private readonly choices: Choices;
  private readonly question: Question;
  private readonly visit: Lifetime;
  private readonly dialog: SelectDialog;
  private readonly keys: Set<string>;
  /**
   * The number of the latest search, by which late answers are told. The opening search is 1 and
   * the first typing makes it 2; if the answer to 1 arrives after that, 1 !== 2 discards it.
   */
  private searches = 0;
  private readOn: Found["next"];
  private hasFailed = false;

  constructor(owner: Control, choices: Choices, question: Question) {
    this.choices = choices;
    this.question = question;
    this.keys = new Set(question.chosen);
    this.visit = owner.lifetime.renew(VISIT);
    this.dialog = this.createDialog();
    this.watchEnd();
    choices.renew?.();
    dom.syncStyleClass("vekUiSizeCompact", owner, this.visit.own(this.dialog)).open();
    this.search();
  }

  static close(owner: Control): void {
    owner.lifetime.renew(VISIT).end();
  }

  private createDialog(): SelectDialog {
    const { title, chosen, locked = [], onConfirm } = this.question;
    const search = (event: VekEvent) => this.search(event.getParameter("value"));
    const collectAll = () => {
      this.collect();
      // Locked keys are added after the rows have been read, so an unticked row can't take one
      // away.
      return [...new Set([...this.keys, ...locked])];
    };
    const dialog = new SelectDialog({
      multiSelect: Boolean(chosen),
      noDataText: getText("VALUES_LOADING"),
      contentWidth: "24rem",
      liveChange: search,
      search,
      cancel: () => this.visit.end(),
      confirm: () => {
        // Must be read before the visit ends, since the dialog and its rows belong to it.
        const keys = collectAll();
        this.visit.end();
        onConfirm(keys);
      },
    });
    // Counts what a search hides as well: with 3 keys chosen, none of them listed, and 1 other
    // locked, the result is 4.
    return Object.assign(dialog.setTitle(title), { _countSelected: () => collectAll().length });
  }

  private async search(text = ""): Promise<void> {
    const turn = ++this.searches;
    this.readOn = undefined;
    const found = await this.choices.find(text).catch(() => undefined);
    if (turn !== this.searches || this.visit.hasEnded) return;
    // Not done when the search begins, since rows can still be ticked while the answer is on its
    // way.
    this.collect();
    this.hasFailed = false;
    this.dialog.destroyItems().setNoDataText(getText(found ? "VALUES_NONE" : "VALUES_FAILED"));
    this.add(found ?? { entries: [] });
  }

  private add({ entries, next }: Found): void {
    const listed = new Set(this.dialog.getItems().map((row) => row.data("key")));
    for (const entry of entries) if (!listed.has(entry.key)) this.dialog.addItem(this.rowOf(entry));
    this.readOn = next;
    this.dialog._oList.setFooterText(next ? getText("VALUES_LOADING") : "");
    this.dialog._updateCount();
  }

  private rowOf({ key, text, shownKey = key, details }: Choice): StandardListItem {
    const { locked, showKeys } = this.question;
    const row = new StandardListItem({ selected: this.keys.has(key) }).setTitle(text).setDescription(details);
    row.data("key", key);
    if (locked?.includes(key)) return row.setInfo(getText("REQUIRED"));
    return showKeys && shownKey !== text ? row.setInfo(shownKey) : row;
  }

  /** Each drawing reports the last row anew. After a failure, only scrolling back to it asks again. */
  private watchEnd(): void {
    const observer = this.visit.own(
      new IntersectionObserver((sights) => {
        if (!sights.at(-1)?.isIntersecting) this.hasFailed = false;
        else if (!this.hasFailed) this.addMore();
      }),
    );
    this.dialog._oList.addEventDelegate({
      onAfterRendering: () => {
        observer.disconnect();
        const last = this.dialog.getItems().at(-1)?.getDomRef();
        if (last) observer.observe(last);
      },
    });
  }

  private async addMore(): Promise<void> {
    const { searches: turn, readOn } = this;
    if (!readOn) return;
    this.readOn = undefined;
    const found = await readOn().catch(() => undefined);
    if (turn !== this.searches || this.visit.hasEnded) return;
    this.hasFailed = !found;
    if (found) return this.add(found);
    // Put back so that the same portion can be asked for again. `hasFailed` keeps a redraw with
    // the last row still in sight from doing so at once.
    this.readOn = readOn;
    this.dialog._oList.setFooterText(getText("VALUES_FAILED"));
  }

  private collect(): void {
    // Keys without a row are left alone: with A and B chosen and only B listed, unticking B leaves
    // A.
    for (const row of this.dialog.getItems()) this.keys[row.getSelected() ? "add" : "delete"](row.data("key"));
  }
}
