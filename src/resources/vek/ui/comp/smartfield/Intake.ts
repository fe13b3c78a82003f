import refusals from "vek/m/input/refusals";
import heldValues from "vek/ui/base/heldValues";
import showing from "vek/ui/base/showing";
import typedText from "vek/ui/base/typedText";
import type DataState from "vek/ui/model/DataState";
import ParseException from "vek/ui/model/ParseException";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import type { Values } from "vek/ui/model/types";
import ValidateException from "vek/ui/model/ValidateException";
import getText from "../getText";
import type { Editor, Entered } from "./createEditor";
import EntryCheck from "./EntryCheck";
import FieldState from "./FieldState";
import reportLeftGroups from "./reportLeftGroups";
import type SmartField from "./SmartField";
import siblings from "./siblings";

/** What becomes of a smart field's entries: each is read, checked where a value list has to be asked, and stored or refused. */
export default class Intake {
  private readonly check: EntryCheck;
  private readonly state: FieldState;
  /** What stood in the places that the present entry fills in as well, when it was entered. */
  private held?: Values;

  constructor(private readonly field: SmartField) {
    this.check = new EntryCheck(field.lifetime, {
      take: (entered) =>
        this.attempt(() => {
          this.store(entered);
          reportLeftGroups(field);
        }),
      refuse: (error) =>
        this.attempt(() => {
          throw error;
        }),
      drop: () => field._reset(),
      wait: () => this.state.show("Warning"),
      retry: () => this.retry(),
    });
    this.state = new FieldState(field, this.check);
  }

  get isUnderWay(): boolean {
    return this.check.isUnderWay;
  }

  /** Why what the user has entered is no value. */
  get refusal(): string | undefined {
    return this.state.refusal;
  }

  get valueState(): VekTypes["vek.ui.core.ValueState"] {
    return this.state.type;
  }

  takeMessages(dataState: DataState): void {
    this.state.takeMessages(dataState);
  }

  /** The field shows its value in place of the entry. */
  drop(): void {
    this.check.leave();
    this.state.refuse();
  }

  take(editor: Editor): void {
    this.held = undefined;
    this.read(editor);
  }

  private read(editor: Editor): void {
    this.check.replace();
    this.attempt(() => {
      const entered = editor.read();
      if (entered instanceof Promise) return this.storeLater(entered);
      this.store(entered);
      if (this.field.getDomRef()?.contains(document.activeElement)) reportLeftGroups(this.field);
    });
  }

  /** For an entry that was refused, and has come back with its record. */
  takeAgain(editor: Editor, text: string, reason?: string): void {
    editor.showRefused?.(text);
    this.state.refusal = undefined;
    const isUnchecked = reason === getText("VALUE_CHECKING") && !this.check.isUnderWay;
    if (isUnchecked) showing.aside(() => this.take(editor));
    else this.state.refuse(reason);
  }

  /** A value list that could not be asked is asked again. */
  retry(): void {
    const { _oEditor: editor } = this.field;
    const isUnchecked = this.refusal === getText("VALUES_FAILED") && !this.field._isTyping();
    if (editor && isUnchecked) this.read(editor);
  }

  /** Nobody has entered anything, so there is no change to tell of. */
  refuseEmpty(): void {
    if (this.refusal) return;
    this.refuse(getText("VALUE_MISSING"));
  }

  /** The field may need no value any more. */
  relent(): void {
    const { field } = this;
    const editor = field._oEditor;
    if (!editor || this.refusal !== getText("VALUE_MISSING") || field.getMandatory()) return;
    if (!heldValues.isNothing(field.getValue())) {
      showing.aside(() => this.take(editor));
      return;
    }
    this.drop();
    refusals.settle(field);
  }

  private attempt(step: () => void): void {
    try {
      step();
    } catch (error) {
      if (!(error instanceof ParseException || error instanceof ValidateException)) throw error;
      this.refuse(error.message);
      this.field.fireChange({ valid: false });
    }
  }

  private refuse(reason: string): void {
    const { field } = this;
    // A late answer can find the user at the next entry.
    if (field._isTyping()) {
      this.state.refuse(reason);
      return;
    }
    const text = field._getTypedText();
    // What the model has said meanwhile comes first, or it would take the place of the text once the user leaves.
    typedText.takeBack(field);
    this.state.refuse(reason);
    field._oEditor?.showRefused?.(text);
    refusals.note(field, text, reason);
  }

  private store({ value, others, held }: Entered): void {
    const { field } = this;
    field._oDescription.current.type.validateValue(value);
    if (heldValues.isNothing(value) && field.getMandatory()) throw new ValidateException(getText("VALUE_MISSING"));
    const write = () => {
      field.setProperty("value", value, true);
      // It may be the field's value already, which the app has changed while the user typed.
      heldValues.take(field, "value");
      return true;
    };
    this.state.refuse();
    refusals.settle(field);
    // The user may have gone on typing while the value list was being asked.
    const isTyping = field._isTyping();
    if (isTyping) typedText.storeEarlier(field, write);
    else typedText.commit(field, write);
    const binding = field.getBinding<PropertyBinding>("value");
    if (binding) siblings.write(siblings.placeOf(binding), others, held);
    if (!isTyping) field._oEditor?.show(field.getValue());
    field.fireChange({ value, newValue: value, valid: true });
  }

  /** Until then the entry counts as refused. */
  private storeLater(answer: Promise<Entered>): void {
    const { field } = this;
    const { type, valueList } = field._oDescription.current;
    const binding = field.getBinding("value") as PropertyBinding;
    const names = valueList?.links.flatMap(({ name, isWritten }) => (isWritten ? name : [])) ?? [];
    this.held ??= siblings.readAll(siblings.placeOf(binding), names);
    const { held } = this;
    const checked = answer.then((entered) => {
      type.validateValue(entered.value);
      return { ...entered, held };
    });
    this.check.begin(checked, binding);
    const reason = getText("VALUE_CHECKING");
    this.state.refuse(reason);
    refusals.note(field, field._getTypedText(), reason);
  }
}
