import type ComboBoxBase from "vek/m/ComboBoxBase";
import type Input from "vek/m/Input";
import SelectDialog from "vek/m/SelectDialog";
import StandardListItem from "vek/m/StandardListItem";
import type { VekEvent } from "vek/ui/base/Event";
import type Control from "vek/ui/core/Control";
import Item from "vek/ui/core/Item";
import dom from "vek.util.dom";
import getText from "../getText";
import type { Entry } from "./ValueSource";

export interface Choices {
  find(search?: string): Promise<Entry[]>;
}

interface Question {
  title: string;
  /** With these, several entries can be chosen. */
  chosen?: string[];
  /** Entries that can't be given up. */
  locked?: string[];
  showKeys?: boolean;
  onConfirm(keys: string[]): void;
}

const SUGGESTIONS = 20;

// By setters: what a service says is no binding text.
const itemOf = ({ key, text }: Entry) => new Item().setKey(key).setText(text);

/** The three ways to offer entries: in a drop-down, as suggestions, in a dialog. */
const valueHelp = {
  /** If the entries can't be read, the next visit to the field tries again. */
  fill(box: ComboBoxBase, choices: Choices, onFilled: () => void): void {
    const load = async () => {
      const entries = await choices.find().catch(() => undefined);
      if (box.bIsDestroyed || box.getItems().length) return;
      box.setPlaceholder(entries ? "" : getText("VALUES_FAILED"));
      for (const entry of entries ?? []) box.addItem(itemOf(entry));
      if (entries?.length) onFilled();
    };
    box.addEventDelegate({ onfocusin: () => box.getItems().length || load() });
    load();
  },

  suggest(input: Input, choices: Choices): void {
    let latest = 0;
    input.setShowSuggestion(true).setFilterSuggests(false);
    input.attachSuggest(async (event) => {
      const turn = ++latest;
      const entries = await choices.find(event.getParameter("suggestValue")).catch(() => []);
      if (turn !== latest || input.bIsDestroyed) return;
      input.destroySuggestionItems();
      for (const entry of entries.slice(0, SUGGESTIONS)) input.addSuggestionItem(itemOf(entry));
    });
  },

  /** What is chosen stays so while a search hides it. */
  open(owner: Control, choices: Choices, { title, chosen, locked = [], showKeys, onConfirm }: Question): void {
    const keys = new Set(chosen);
    const visit = owner.lifetime.renew("valueHelp");
    let latest = 0;
    const collect = () => {
      for (const row of dialog.getItems()) keys[row.getSelected() ? "add" : "delete"](row.data("key"));
    };
    const rowOf = ({ key, text }: Entry) => {
      const row = new StandardListItem({ selected: keys.has(key) }).setTitle(text).data("key", key);
      if (locked.includes(key)) return row.setInfo(getText("REQUIRED"));
      return showKeys && key !== text ? row.setInfo(key) : row;
    };
    const search = async (text = "") => {
      const turn = ++latest;
      const entries = await choices.find(text).catch(() => undefined);
      if (turn !== latest || visit.hasEnded) return;
      collect();
      dialog.destroyItems().setNoDataText(getText(entries ? "VALUES_NONE" : "VALUES_FAILED"));
      for (const entry of entries ?? []) dialog.addItem(rowOf(entry));
      dialog._updateCount();
    };
    const dialog: SelectDialog = new SelectDialog({
      multiSelect: Boolean(chosen),
      noDataText: getText("VALUES_LOADING"),
      contentWidth: "24rem",
      liveChange: (event) => search(event.getParameter("value")),
      search: (event: VekEvent) => search(event.getParameter("value")),
      cancel: () => visit.end(),
      confirm: () => {
        collect();
        visit.end();
        onConfirm([...new Set([...keys, ...locked])]);
      },
    }).setTitle(title);
    dom.syncStyleClass("vekUiSizeCompact", owner, visit.own(dialog)).open();
    search();
  },
};

export default valueHelp;
