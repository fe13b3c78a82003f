import type ComboBoxBase from "vek/m/ComboBoxBase";
import type Input from "vek/m/Input";
import type Control from "vek/ui/core/Control";
import Item from "vek/ui/core/Item";
import ListItem from "vek/ui/core/ListItem";
import getText from "../getText";
import type { Choice } from "./KnownEntries";
import type { Found } from "./ListReader";
import ValueDialog, { type Question } from "./ValueDialog";

export interface Choices {
  find(search?: string): Promise<Found>;
  /** Others may have changed the entries: the next question reads them anew. */
  renew?(): void;
}

const SUGGESTIONS = 20;

// By setters: what a service says is no binding text.
const itemOf = ({ key, text }: Choice) => new Item().setKey(key).setText(text);

const suggestionOf = ({ key, text, shownKey = key, details }: Choice) =>
  new ListItem()
    .setKey(key)
    .setText(text)
    .setAdditionalText([shownKey === text ? "" : shownKey, details].filter(Boolean).join(", "));

/** What has stayed keeps its item. @returns Whether anything is new. */
function follow(box: ComboBoxBase, entries: Choice[]): boolean {
  const nameOf = ({ key, text }: Choice) => JSON.stringify([key, text]);
  const wanted = new Set(entries.map(nameOf));
  const kept = new Set<string>();
  for (const item of box.getItems()) {
    const name = nameOf({ key: item.getKey(), text: item.getText() });
    if (wanted.has(name)) kept.add(name);
    else item.destroy();
  }
  for (const [index, entry] of entries.entries()) if (!kept.has(nameOf(entry))) box.insertItem(itemOf(entry), index);
  return kept.size < wanted.size;
}

/** The three ways to offer entries: in a drop-down, as suggestions, in a dialog. */
const valueHelp = {
  /**
   * If the entries can't be read, the next visit to the field tries again.
   * @returns The function that does so too, and that follows when the choices are other ones.
   */
  fill(box: ComboBoxBase, choices: Choices, onFilled: () => void): () => Promise<void> {
    let latest = 0;
    /** The entries were there before the user came. */
    let isOld = false;
    const load = async () => {
      const turn = ++latest;
      const found = await choices.find().catch(() => undefined);
      if (turn !== latest || box.bIsDestroyed) return;
      box.setPlaceholder(found || box.getItems().length ? "" : getText("VALUES_FAILED"));
      if (found && follow(box, found.entries)) onFilled();
      else box._oLoading.endSoon();
    };
    box.addEventDelegate({
      onfocusin() {
        isOld = box.getItems().length > 0;
        if (!isOld) load();
      },
    });
    box.attachEvent("_open", () => {
      if (!isOld) return;
      isOld = false;
      choices.renew?.();
      load();
    });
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
