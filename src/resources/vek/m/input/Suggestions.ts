import setAttribute from "vek/ui/core/util/setAttribute";
import Device from "vek/ui/Device";
import type { ControlEvent } from "vek.util.events";
import type ColumnListItem from "../ColumnListItem";
import getText from "../helpers/getText";
import type Input from "../Input";
import SuggestionList, { type SuggestionRow } from "./SuggestionList";
import SuggestionPopup from "./SuggestionPopup";

const TYPING_PAUSE = 300;

/** The way from typing to a chosen suggestion: asks the app, offers what fits the text, and takes the user's choice. */
export default class Suggestions {
  readonly list: SuggestionList;
  readonly popup: SuggestionPopup;
  /** Closing ends it until the user types again, so that a late answer does not open the popup. */
  private isWanted = true;
  /** The app has bound the suggestions anew, which refreshes the list by itself. */
  private isBoundAnew = false;
  /** What the keys have put another text in place of. */
  private textBeforeWalk?: string;

  constructor(private readonly input: Input) {
    this.list = new SuggestionList(input, {
      created: () => this.putListIntoPopup(),
      pressed: (entry) => this.chooseEntry(entry),
      rowsChanged: () => this.onChange(),
    });
    this.popup = new SuggestionPopup(input, {
      dialogOpened: () => {
        input._triggerSuggest(input.getValue());
        this.refresh();
      },
      popoverClosed: () => this.onPopoverClosed(),
      dialogClosed: () => this.list.clear(),
      helpRequested: () => {
        input.fireValueHelpRequest({ fromSuggestions: true });
        this.list.deselect();
        input._closeSuggestionPopup();
      },
    });
  }

  createPopup(): void {
    if (this.popup.control) return;
    this.popup.create();
    this.putListIntoPopup();
  }

  private putListIntoPopup(): void {
    if (!this.popup.control || !this.list.control) return;
    this.popup.setContent(this.list.control);
    if (this.input.getShowTableSuggestionValueHelp()) this.input._addShowMoreButton();
  }

  /** The table and its rows are the app's, and outlive the popup. */
  discardPopup(): void {
    this.input._removeShowMoreButton();
    this.list.control?.setParent(this.input, null, true);
    this.popup.discard();
  }

  /** Asks the app once the user pauses. */
  request(suggestValue: string): void {
    const { input } = this;
    input.cancelPendingSuggest();
    this.list.deselect();
    this.textBeforeWalk = undefined;
    this.isWanted = true;
    if (suggestValue.length < input.getStartSuggestion()) {
      this.offerNothing();
      return;
    }
    input.lifetime.start("suggest", TYPING_PAUSE, () => {
      this.isBoundAnew = false;
      input.fireSuggest({ suggestValue });
      if (!this.isBoundAnew && !input.bIsDestroyed) input._refreshItemsDelayed();
    });
  }

  cancelRequest(): void {
    this.input.lifetime.cancel("suggest");
  }

  onBind(): void {
    this.isBoundAnew = true;
  }

  /** The app has changed the items or rows. */
  onChange(): void {
    if (!this.input._bIsBeingDestroyed) this.input._refreshItemsDelayed();
  }

  refreshSoon(): void {
    this.input.lifetime.start("refresh", 0, () => this.refresh());
  }

  private refresh(): void {
    const { input, list, popup } = this;
    // What the keys have led to is meant, whatever comes meanwhile.
    if (list.isWalking) return;
    const isInUse = input._bUseDialog ? input.isActive() : input.getDomRef()?.classList.contains("vekMInputFocused");
    if (!input.getShowSuggestion() || !this.isWanted || !isInUse) return;
    const typed = input._getInputValue();
    if (typed.length < input.getStartSuggestion()) {
      this.offerNothing();
      return;
    }
    list.clear();
    const hits = list.fill(typed);
    this.announce(hits);
    if (input._bUseDialog) list.hideTable(hits === 0);
    else input.lifetime.start("popover", 0, () => (hits > 0 ? popup.openPopover() : popup.close()));
  }

  offerNothing(): void {
    this.list.clear();
    this.announce();
    if (this.input._bUseDialog) this.list.hideTable(true);
    else this.closePopup();
  }

  /** Without a number, nothing is said. */
  private announce(hits?: number): void {
    const key = ["INPUT_SUGGESTIONS_NO_HIT", "INPUT_SUGGESTIONS_ONE_HIT"][hits ?? 0] ?? "INPUT_SUGGESTIONS_MORE_HITS";
    const description = this.input.getDomRef("SuggDescr");
    if (description) description.textContent = hits === undefined ? "" : getText(key, [hits]);
    setAttribute(this.input._getInput(), "aria-haspopup", Boolean(hits) && "true");
  }

  /** The field shows the text of the entry that is reached, but does not commit it. */
  walk(event: ControlEvent, distance: number): void {
    const { input, list } = this;
    if (!input._isChangeable() || !this.popup.isOpen || !list.control) return;
    event.preventDefault();
    event.stopPropagation();
    const typed = list.isWalking ? this.textBeforeWalk : input.getValue();
    const entry = list.walk(distance);
    if (!entry) return;
    this.textBeforeWalk = typed;
    input.cancelPendingSuggest();
    for (const name of ["refresh", "popover"]) input.lifetime.cancel(name);
    input._beginTyping();
    input.updateDomValue(list.textOf(entry));
    input._doSelect();
  }

  /** What the user had typed before the keys led to an entry; given only once. */
  takeTextBeforeWalk(): string | undefined {
    const text = this.textBeforeWalk;
    this.textBeforeWalk = undefined;
    return text;
  }

  /** Chooses the selected entry; without one, closes the popup. */
  confirm(): void {
    const entry = this.popup.isOpen && this.list.selected;
    if (entry) this.chooseEntry(entry);
    else this.input._closeSuggestionPopup();
  }

  private chooseEntry(entry: SuggestionRow): void {
    if (!this.input._isSuggestionItemSelectable(entry)) return;
    const item = this.list.itemOf(entry);
    if (item) this.input.setSelectionItem(item);
    else this.input.setSelectionRow(entry as ColumnListItem);
  }

  /** @param parameters Of the event that tells the app. */
  choose(parameters: object, ownText: string): void {
    const { input, popup } = this;
    const count = input._iSetCount;
    this.list.endWalk();
    input.fireSuggestionItemSelected(parameters);
    if (input.bIsDestroyed) return;
    // A handler that sets the value decides on the text.
    const text = input._iSetCount === count ? ownText : input.getValue();
    if (popup.field && popup.isOpen) {
      popup.field.setValue(text)._doSelect();
    } else {
      input.updateDomValue(text);
      input.onChange();
    }
    if (!input._staysOpenAfterChoice()) input._closeSuggestionPopup();
    if (!Device.support.touch) input._doSelect();
  }

  /** Tells the app of the entry that the keys have led to. */
  reportReached(): void {
    const entry = this.list.endWalk();
    if (!entry) return;
    const selectedItem = this.list.itemOf(entry);
    const parameters = selectedItem ? { selectedItem } : { selectedRow: entry as ColumnListItem };
    this.input.fireSuggestionItemSelected(parameters);
  }

  close(): void {
    this.isWanted = false;
    this.input.cancelPendingSuggest();
    this.closePopup();
    this.announce();
  }

  private closePopup(): void {
    this.input.lifetime.cancel("popover");
    this.popup.close();
  }

  private onPopoverClosed(): void {
    const { input } = this;
    // The user has walked to an entry and left.
    if (this.list.isWalking) {
      input.onChange();
      input._fireSuggestionItemSelectedEvent();
    }
    this.list.clear();
    input._refreshValueStateMessage();
  }

  destroy(): void {
    this.list.deselect();
    this.popup.destroy();
    this.list.destroy();
  }
}
