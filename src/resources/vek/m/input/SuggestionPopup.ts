import choices from "vek/ui/base/choices";
import type { VekEvent } from "vek/ui/base/Event";
import shownRecords from "vek/ui/base/shownRecords";
import LabelEnablement from "vek/ui/core/LabelEnablement";
import RenderManager from "vek/ui/core/RenderManager";
import Bar from "../Bar";
import Button from "../Button";
import Dialog from "../Dialog";
import getText from "../helpers/getText";
import labelText from "../helpers/labelText";
import sharedText from "../helpers/sharedText";
import type Input from "../Input";
import type ListBase from "../ListBase";
import type Popover from "../Popover";
import createDropdown from "../select/createDropdown";
import Toolbar from "../Toolbar";
import ToolbarSpacer from "../ToolbarSpacer";

interface Listener {
  dialogOpened(): void;
  popoverClosed(): void;
  dialogClosed(): void;
  /** The user asks for more than the suggestions. */
  helpRequested(): void;
}

/** Where an input shows its suggestions: a popover at the field, or on a phone a dialog with an input of its own. */
export default class SuggestionPopup {
  private popover?: Popover;
  private dialog?: { control: Dialog; field: Input };
  private showMoreButton?: Button;
  private toolbar?: Toolbar;

  constructor(
    private readonly input: Input,
    private readonly listener: Listener,
  ) {}

  get control(): Popover | Dialog | undefined {
    return this.popover ?? this.dialog?.control;
  }

  /** The dialog's own input. */
  get field(): Input | undefined {
    return this.dialog?.field;
  }

  get isOpen(): boolean {
    return this.control?.oPopup._isShown() ?? false;
  }

  create(): void {
    const control = this.input._bUseDialog ? this.createDialog() : this.createPopover();
    control.addStyleClass("vekMInputSuggestionPopup");
    this.input.addDependent(control._asOwnPart());
  }

  private createPopover(): Popover {
    const { input } = this;
    const atOnce = (node: JQuery, _duration: unknown, done: () => void) => {
      node.addClass("vekMPopoverOpaque").removeClass("vekMPopoverTransparent");
      done();
    };
    this.popover = createDropdown(input, `${input.getId()}-popup`).setPlacement("Vertical");
    this.popover.oPopup.setAnimations(atOnce, atOnce);
    return this.popover
      .attachBeforeOpen(() => input.closeValueStateMessage())
      .attachAfterClose(() => this.listener.popoverClosed());
  }

  private createDialog(): Dialog {
    const { input, listener } = this;
    const id = `${input.getId()}-popup`;
    const field = input
      ._createDialogField(`${id}-input`)
      .addStyleClass("vekMInputSuggInDialog")
      .attachValueHelpRequest(() => listener.helpRequested())
      .attachSubmit(() => input._onDialogEnter())
      .attachLiveChange((event: VekEvent) => {
        const value: string = event.getParameter("value");
        input.updateDomValue(value);
        input._triggerSuggest(value);
        input._reportTyping(input.getValueLiveUpdate());
      });
    let textAtOpening = "";
    let isOfShown = () => true;
    const closeButton = new Button(`${id}-closeButton`, { press: () => input._closeSuggestionPopup() });
    const control = new Dialog(id, {
      stretch: input._bFullScreen,
      contentHeight: input._bFullScreen ? undefined : "20rem",
      subHeader: new Bar(`${id}-subheader`, { contentMiddle: field }).addStyleClass("vekMFieldHeader"),
      beginButton: closeButton.setText(getText("MSGBOX_CLOSE")),
      horizontalScrolling: false,
      initialFocus: field,
      ariaLabelledBy: sharedText("SELECT_OPTIONS"),
      beforeOpen() {
        takeAfter(field, input);
        const title = labelText(input);
        control.setTitle(title).setShowHeader(title !== "");
        textAtOpening = field.getValue();
        isOfShown = shownRecords.remember(input);
      },
      afterOpen() {
        // Who is quick has selected the text by now, to type over it.
        if (!field.getSelectedText()) field._moveCaretToEnd();
        listener.dialogOpened();
      },
      beforeClose() {
        // Others may have changed the value since, or have put another record in this one's place.
        if (field.getValue() !== textAtOpening && isOfShown()) input.updateDomValue(field.getValue());
        input.onChange();
        input._onDialogClose();
      },
      afterClose: () => listener.dialogClosed(),
    });
    this.dialog = { control, field };
    return control;
  }

  setContent(list: ListBase): void {
    // The dialog is not drawn anew while the user types in it.
    const place = this.dialog?.control.isOpen() && this.dialog.control.getDomRef("scrollCont");
    this.control?.addAggregation("content", list, Boolean(place));
    if (place) new RenderManager().render(list, place);
  }

  getShowMoreButton(): Button {
    const press = () => this.listener.helpRequested();
    this.showMoreButton ??= new Button({ type: "Transparent", press }).setText(getText("INPUT_SUGGESTIONS_SHOW_ALL"));
    return this.showMoreButton;
  }

  getToolbar(): Toolbar {
    this.toolbar ??= new Toolbar({ content: [new ToolbarSpacer(), this.input._getShowMoreButton()] });
    return this.toolbar;
  }

  addShowMoreButton(): void {
    this.dialog?.control.setEndButton(this.input._getShowMoreButton());
    this.popover?.setFooter(this.input._getButtonToolbar());
  }

  removeShowMoreButton(): void {
    this.dialog?.control.setEndButton(null);
    this.popover?.setFooter(null);
  }

  openDialog(): void {
    choices.begin(this.input);
    this.dialog?.control.open();
  }

  /** Unless the user has left the field meanwhile. */
  openPopover(): void {
    if (this.input._getInput() !== document.activeElement) return;
    choices.begin(this.input);
    this.input._resizePopup();
    this.popover?.openBy(this.input);
  }

  /** The popover is never narrower than the field. */
  resize(): void {
    const { input } = this;
    const width = input.getMaxSuggestionWidth() || `${input.getDomRef()?.offsetWidth ?? 0}px`;
    if (!input._bFullScreen) this.control?.setContentWidth(width);
  }

  close(): void {
    this.control?.close();
  }

  /** Another can be made afterwards. */
  discard(): void {
    const { control } = this;
    this.popover = this.dialog = undefined;
    control?.destroy(true);
  }

  destroy(): void {
    for (const part of [this.control, this.toolbar, this.showMoreButton]) part?.destroy();
  }
}

function takeAfter(field: Input, input: Input): void {
  field
    .setValue(input.getValue())
    .setPlaceholder(input.getPlaceholder() || getText("SEARCHFIELD_PLACEHOLDER"))
    .setMaxLength(input.getMaxLength());
  field.removeAllAriaLabelledBy();
  for (const label of [...LabelEnablement.getReferencingLabels(input), ...input.getAriaLabelledBy()]) {
    field.addAriaLabelledBy(label);
  }
  field.setType(input.getType()).setShowValueHelp(input.getShowValueHelp());
}
