/*
 * Builds, fills, closes and destroys the popup that holds the suggestions.
 * _lazyInitializeSuggestionPopup creates either a popover or a dialog, and _showInPopup puts the
 * list or table into it, whichever of the two was made first. The popover leaves typing to the
 * field itself, whereas the dialog has its own input, whose text is copied to the field while the
 * user types and again on closing. In both cases closing can commit a value, so the order of steps
 * around a close matters.
 */
import type { VekEvent } from "vek/ui/base/Event";
import LabelEnablement from "vek/ui/core/LabelEnablement";
import RenderManager from "vek/ui/core/RenderManager";
import Bar from "../Bar";
import Button from "../Button";
import Dialog from "../Dialog";
import getText from "../helpers/getText";
import sharedText from "../helpers/sharedText";
import Input from "../Input";
import type ListBase from "../ListBase";
import type Popover from "../Popover";
import createDropdown from "../select/createDropdown";
import Toolbar from "../Toolbar";
import ToolbarSpacer from "../ToolbarSpacer";

/** Where an input shows its suggestions: a popover at the field, or on a phone a dialog with an input of its own. */
const suggestionPopup = {
  _lazyInitializeSuggestionPopup(this: Input): void {
    if (this._oSuggestionPopup) return;
    this._oSuggestionPopup = this._bUseDialog ? createDialog(this) : createPopover(this);
    this._oSuggestionPopup.addStyleClass("vekMInputSuggestionPopup");
    this.addDependent(this._oSuggestionPopup._asOwnPart());
    // Brings in a list or table that was created before the popup.
    this._showInPopup(this._oList);
  },

  /** The table and its rows are the app's, and outlive the popup. */
  _destroySuggestionPopup(this: Input): void {
    const popup = this._oSuggestionPopup;
    // Must run while _oSuggestionPopup is still set, since it looks the popup up there.
    this._removeShowMoreButton();
    // Taken out before the popup is destroyed, so that the plain list survives as well and can go
    // into the next popup.
    this._oList?.setParent(this, null, true);
    this._oSuggestionPopup = this._oPopupInput = undefined;
    popup?.destroy(true);
  },

  _showInPopup(this: Input, list?: ListBase): void {
    const popup = this._oSuggestionPopup;
    // Kept even without a popup, which then gets it when it is created.
    this._oList = list;
    if (!popup || !list) return;
    // The dialog is not drawn anew while the user types in it.
    const place = this._bUseDialog && popup.isOpen() && popup.getDomRef("scrollCont");
    popup.addAggregation("content", list, Boolean(place));
    if (place) new RenderManager().render(list, place);
    if (this.getShowTableSuggestionValueHelp()) this._addShowMoreButton();
  },

  _isSuggestionPopupOpen(this: Input): boolean {
    return this._oSuggestionPopup?.oPopup._isShown() ?? false;
  },

  /** The popover is never narrower than the field. */
  _resizePopup(this: Input): void {
    // Without a maximum width, a field 240 pixels wide gives "240px", and one that is not drawn
    // gives "0px".
    const width = this.getMaxSuggestionWidth() || `${this.getDomRef()?.offsetWidth ?? 0}px`;
    if (!this._bFullScreen) this._oSuggestionPopup?.setContentWidth(width);
  },

  _closeChoices(this: Input): void {
    if (this._oSuggestionPopup) this._closeSuggestionPopup();
  },

  _closeSuggestionPopup(this: Input): void {
    // The flag stops a refresh that is already waiting, and the next two lines stop the request
    // and the opening; otherwise one of them could fill or open the popup again after it has
    // closed.
    this._bShouldRefreshListItems = false;
    this.cancelPendingSuggest();
    this.lifetime.cancel("popover");
    this._oSuggestionPopup?.close();
    this._announceHits();
  },

  _requestHelpFromSuggestions(this: Input): void {
    this.fireValueHelpRequest({ fromSuggestions: true });
    // Comes before closing, because the popover commits an entry that is still reached when it
    // closes.
    this._forgetEntry();
    this._closeSuggestionPopup();
  },

  _getShowMoreButton(this: Input): Button {
    const press = () => this._requestHelpFromSuggestions();
    // Made once and used for either kind of popup: directly as the dialog's end button, or inside
    // the toolbar in the popover's footer.
    this._oShowMoreButton ??= new Button({ type: "Transparent", press }).setText(getText("INPUT_SUGGESTIONS_SHOW_ALL"));
    return this._oShowMoreButton;
  },

  _getButtonToolbar(this: Input): Toolbar {
    this._oButtonToolbar ??= new Toolbar({ content: [new ToolbarSpacer(), this._getShowMoreButton()] });
    return this._oButtonToolbar;
  },

  _addShowMoreButton(this: Input, isTabular = false): void {
    const popup = this._oSuggestionPopup;
    // With isTabular, a caller gets the button even while there is no table yet.
    if (!popup || !(isTabular || this._hasTabularSuggestions())) return;
    if (popup instanceof Dialog) popup.setEndButton(this._getShowMoreButton());
    else popup.setFooter(this._getButtonToolbar());
  },

  _removeShowMoreButton(this: Input): void {
    const popup = this._oSuggestionPopup;
    if (!popup || !this._hasTabularSuggestions()) return;
    if (popup instanceof Dialog) popup.setEndButton(null);
    else popup.setFooter(null);
  },

  /** Enter in the dialog's own input. */
  _onDialogEnter(this: Input): void {
    // Choosing an entry normally closes the dialog too. Without one, closing commits the text as
    // it was typed.
    const entry = this._getSelectedEntry();
    if (entry) this._chooseEntry(entry);
    else this._closeSuggestionPopup();
  },

  /** For subclasses: the dialog's text has been committed, and it is about to close. */
  _onDialogClose(): void {},
};

function createPopover(input: Input): Popover {
  const popover = createDropdown(input, `${input.getId()}-popup`).setPlacement("Vertical");
  // Replaces the animations for opening and closing. It reports completion in the same call, so
  // the popup does not wait for a transition.
  const atOnce = (node: JQuery, _duration: unknown, done: () => void) => {
    node.addClass("vekMPopoverOpaque").removeClass("vekMPopoverTransparent");
    done();
  };
  popover.oPopup.setAnimations(atOnce, atOnce);
  return popover
    .attachBeforeOpen(() => {
      input._sBeforeSuggest = input.getValue();
      input.closeValueStateMessage();
    })
    .attachAfterClose(() => {
      // The user has walked to an entry and left.
      if (input._iPopupListSelectedIndex >= 0) {
        // An entry that was chosen outright has reset the index and does not get here. The text is
        // committed before the event is fired.
        input.onChange();
        input._fireSuggestionItemSelectedEvent();
      }
      // Has to follow the event, which still looks the entry up in the list by its index.
      input._clearEntries();
      input._refreshValueStateMessage();
    });
}

function createDialog(input: Input): Dialog {
  const id = `${input.getId()}-popup`;
  const field = new Input(`${id}-input`, {
    width: "100%",
    valueLiveUpdate: true,
    valueHelpRequest: () => input._requestHelpFromSuggestions(),
    submit: () => input._onDialogEnter(),
    liveChange(event: VekEvent) {
      const value: string = event.getParameter("value");
      // The field gets the text first, because the later refresh filters by the field's text, not
      // by that of the dialog's input.
      input.updateDomValue(value);
      input._triggerSuggest(value);
      input._reportTyping(input.getValueLiveUpdate());
    },
  });
  input._oPopupInput = field.addStyleClass("vekMInputSuggInDialog");
  // Goes through the input rather than closing the dialog directly, so that waiting requests are
  // cancelled as well.
  const closeButton = new Button(`${id}-closeButton`, { press: () => input._closeSuggestionPopup() });

  return new Dialog(id, {
    stretch: input._bFullScreen,
    contentHeight: input._bFullScreen ? undefined : "20rem",
    customHeader: new Bar(`${id}-header`, { contentMiddle: field }).addStyleClass("vekMFieldHeader"),
    beginButton: closeButton.setText(getText("MSGBOX_CLOSE")),
    horizontalScrolling: false,
    initialFocus: field,
    ariaLabelledBy: sharedText("SELECT_OPTIONS"),
    beforeOpen() {
      // The settings are copied at each opening, so changes made to the field in between are
      // picked up.
      field
        .setValue(input.getValue())
        .setPlaceholder(input.getPlaceholder() || getText("SEARCHFIELD_PLACEHOLDER"))
        .setMaxLength(input.getMaxLength());
      // Without this, the labels would pile up with each opening.
      field.removeAllAriaLabelledBy();
      for (const label of [...LabelEnablement.getReferencingLabels(input), ...input.getAriaLabelledBy()]) {
        field.addAriaLabelledBy(label);
      }
      field.setType(input.getType()).setShowValueHelp(input.getShowValueHelp());
    },
    afterOpen() {
      field._moveCaretToEnd();
      // Allows refreshing again, which the last close had forbidden, so it must precede the
      // refresh. That one shows the items at hand immediately, while the request to the app waits
      // for its pause.
      input._triggerSuggest(input.getValue());
      input._refreshListItems();
    },
    beforeClose() {
      // Whichever way the dialog closes, its text becomes the field's before onChange commits it.
      // A chosen entry's text arrives by this path too.
      input.updateDomValue(field.getValue());
      input.onChange();
      input._onDialogClose();
    },
    afterClose: () => input._clearEntries(),
  });
}

export default suggestionPopup;
