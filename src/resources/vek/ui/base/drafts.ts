import type PropertyBinding from "vek/ui/model/PropertyBinding";
import type { Choosing } from "./choices";
import type ManagedObject from "./ManagedObject";
import family from "./managed/family";
import showing from "./showing";
import shownRecords from "./shownRecords";

/** An object that users type into. */
export interface Typing extends Choosing {
  /** Whether its text has yet to be committed. */
  _isTyping(): boolean;
  /** Also commits half-typed text, and gives the focus away. @returns False if there was nothing to leave. */
  _leave(): boolean;
  _isClosed(): boolean;
  /** Shows the value in place of the text. */
  _dropText(): void;
  /** After a binding has brought a value that it had to report. */
  _onValueDelivered?(name: string): void;
}

/** Typed into last. Only one object can have the focus, and so half-typed text. */
let field: Typing | undefined;
/** Whether the field still stands for the records that the text belongs to. */
let isOfShown = isOfNone;
/** The settings' values before the first keystroke. Some follow the typing. */
let former: Record<string, unknown> = {};
/** The settings for which a model has reported another value meanwhile. */
let waiting = new Set<string>();
/** While the app is told of a keystroke: what the models said of the text's settings before. */
let forms: Record<string, unknown> | undefined;
/** What stood there may never be stored: the same text is worth committing once more. */
let isRepeatable = false;

/** Knows where the user is typing, and for which records. New values wait until the text is committed or given up. */
const drafts = {
  /** With each keystroke. What is typed in a part, such as a phone's dialog, is the whole's. */
  begin(part: Typing): void {
    const typing = shownRecords.wholeOf(part);
    if (field && field !== typing && family.isWithin(typing, field)) return;
    if (field !== typing) {
      if (field) drafts.giveUp(field);
      former = Object.fromEntries(typing.aTextSettings.map((name) => [name, typing.getProperty(name)]));
    }
    field = typing;
    isOfShown = shownRecords.remember(typing);
    isRepeatable ||= isUnconfirmed(typing);
  },

  /** Whether the object, or what it is a part of, was typed into last, and stands for the same records since. */
  isOf(object: ManagedObject): boolean {
    return field !== undefined && family.isWithin(object, field) && isOfShown();
  },

  /** Whether the object's text is to be committed although it is the value already. Of a part, the whole decides. */
  isRepeatable: (object: ManagedObject): boolean => isRepeatable && object === field,

  /** Drops text that has got another record under it in a way that was not said here: it is too late to commit it. */
  dropStray(object: ManagedObject): void {
    if (!field || object !== field || isOfShown()) return;
    const stray = field;
    end();
    showing.run(stray, () => stray._dropText());
  },

  /**
   * Whether a value that a model reports has to wait. It may be what the model has made of the text itself, and "12."
   * must not lose its point.
   */
  holdBack(object: ManagedObject, name: string, value: unknown): boolean {
    if (!field || object !== field || !field.aTextSettings.includes(name) || !field._isTyping()) return false;
    if (forms && value !== forms[name]) return false;
    waiting.add(name);
    return true;
  },

  /** For the event that tells the app of a keystroke: a value that the app sets in answer is meant for the text. */
  answer(report: () => void): void {
    const before = forms;
    forms = field && formsOf(field);
    try {
      report();
    } finally {
      forms = before;
    }
  },

  /** @param take Makes the text the value. @returns False if that was no news; then the newest values are shown. */
  commit(object: ManagedObject, take: () => boolean): boolean {
    if (object !== field) return take();
    if (!isOfShown()) {
      drafts.dropStray(object as Typing);
      return false;
    }
    isRepeatable ||= isUnconfirmed(field);
    const isRepeated = isRepeatable && field._isTyping();
    const names = [...end()];
    const before = names.map((name) => object.getProperty(name));
    const isNews = take();
    if (isRepeated && !isNews) {
      writeAgain(object as Typing);
      return false;
    }
    for (const [index, name] of names.entries()) {
      const value = object.getProperty(name);
      if (isNews && value !== before[index]) continue;
      // What has followed the typing is not written by the commit, though the model has had another value since.
      if (isNews && value !== former[name]) object.updateModelProperty(name, value, value);
      else object.updateProperty(name);
    }
    return isNews;
  },

  /** Shows the newest values, in place of any text. */
  giveUp(object: ManagedObject): void {
    if (object === field) for (const name of end()) object.updateProperty(name);
  },

  getField: (): Typing | undefined => field,

  /** Commits the text, as if the user had left. */
  leave(): void {
    const left = field;
    showing.aside(() => left?._leave());
    if (field === left) end();
  },
};

function end(): Set<string> {
  const names = waiting;
  field = undefined;
  isOfShown = isOfNone;
  waiting = new Set();
  isRepeatable = false;
  return names;
}

function isOfNone(): boolean {
  return false;
}

function isUnconfirmed(typing: Typing): boolean {
  return typing.aTextSettings.some((name) => typing.getBinding<PropertyBinding>(name)?._isUnconfirmed());
}

function writeAgain(typing: Typing): void {
  for (const name of typing.aTextSettings) {
    const value = typing.getProperty(name);
    if (typing.getBinding(name)) typing.updateModelProperty(name, value, value);
  }
}

function formsOf(typing: Typing): Record<string, unknown> {
  const bound = typing.aTextSettings.filter((name) => typing.getBinding(name));
  return Object.fromEntries(bound.map((name) => [name, formOf(typing.getBinding(name) as PropertyBinding)]));
}

/** Nothing for a value that the binding's type cannot format. */
function formOf(binding: PropertyBinding): unknown {
  try {
    return binding.getExternalValue();
  } catch {
    return undefined;
  }
}

export default drafts;
