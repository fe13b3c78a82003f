import type ComboBoxBase from "vek/m/ComboBoxBase";
import type Input from "vek/m/Input";
import type Control from "vek/ui/core/Control";
import Item from "vek/ui/core/Item";
import ListItem from "vek/ui/core/ListItem";
import getText from "../getText";
import ValueDialog, { type Question } from "./ValueDialog";
import type { Entry, Found } from "./ValueSource";

export interface Choices {
  find(search?: string): Promise<Found>;
}

const SUGGESTIONS = 20;

// By setters: what a service says is no binding text.
const itemOf = ({ key, text }: Entry) => new Item().setKey(key).setText(text);

const suggestionOf = ({ key, text }: Entry) =>
  new ListItem()
    .setKey(key)
    .setText(text)
    .setAdditionalText(key === text ? "" : key);

/** The three ways to offer entries: in a drop-down, as suggestions, in a dialog. */
const valueHelp = {
  /** If the entries can't be read, the next visit to the field tries again. @returns The function that does so too. */
  fill(box: ComboBoxBase, choices: Choices, onFilled: () => void): () => Promise<void> {
    const load = async () => {
      const found = await choices.find().catch(() => undefined);
      if (box.bIsDestroyed || box.getItems().length) return;
      box.setPlaceholder(found ? "" : getText("VALUES_FAILED"));
      for (const entry of found?.entries ?? []) box.addItem(itemOf(entry));
      if (found?.entries.length) onFilled();
      else box._endLoadingSoon();
    };
    box.addEventDelegate({ onfocusin: () => box.getItems().length || load() });
    load();
    return load;
  },

  suggest(input: Input, choices: Choices): void {
    let latest = 0;
    input.setShowSuggestion(true).setFilterSuggests(false);
    input.attachSuggest(async (event) => {
      const turn = ++latest;
      const found = await choices.find(event.getParameter("suggestValue")).catch(() => undefined);
      if (turn !== latest || input.bIsDestroyed) return;
      input.destroySuggestionItems();
      for (const entry of found?.entries.slice(0, SUGGESTIONS) ?? []) input.addSuggestionItem(suggestionOf(entry));
    });
  },

  open(owner: Control, choices: Choices, question: Question): void {
    new ValueDialog(owner, choices, question);
  },

  /** Without a choice: the owner has gone on to something else. */
  close: (owner: Control): void => ValueDialog.close(owner),
};

export default valueHelp;
