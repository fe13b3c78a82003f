import type PropertyBinding from "vek/ui/model/PropertyBinding";
import type { Choosing } from "./choices";
import Entry from "./Entry";
import heldValues from "./heldValues";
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
  /** Gives the focus away, so that no letter follows. */
  _leaveFocus(): void;
  _isClosed(): boolean;
  /** Shows the value in place of the text. */
  _dropText(): void;
}

/** The text that is being typed. Only one object can have the focus, and so half-typed text. */
let entry: Entry<Typing> | undefined;
/** While the app is told of a keystroke: what the models said of the text's settings before. */
let forms: Record<string, unknown> | undefined;
/** What stood there may never be stored: the same text is worth committing once more. */
let isRepeatable = false;
/** On its way into the models, which may put it into a form of their own. */
let committed: Entry<Typing> | undefined;

/** Knows where the user is typing, and for which records. New values wait until the text is committed or given up. */
const typedText = {
  /** With each keystroke. What is typed in a part, such as a phone's dialog, is the whole's. */
  begin(part: Typing): void {
    const typing = shownRecords.wholeOf(part);
    if (entry && entry.field !== typing && family.isWithin(typing, entry.field)) return;
    if (entry?.field !== typing) {
      typedText.release(entry?.field);
      entry = new Entry(typing, typing.aTextSettings, true);
    }
    isRepeatable ||= isUnconfirmed(typing);
  },

  /** Whether the object, or what it is a part of, was typed into last, and stands for the same records since. */
  isOf(object: ManagedObject): boolean {
    return entry !== undefined && family.isWithin(object, entry.field) && entry.isOfShown();
  },

  /** Whether a text that the object shows now is made of what the user has typed. */
  isMaking(object: ManagedObject): boolean {
    if (committed?.field === object) return committed.isOfShown();
    return typedText.isOf(object) && !showing.covers(object);
  },

  /** Whether the object's text is to be committed although it is the value already. Of a part, the whole decides. */
  isRepeatable: (object: ManagedObject): boolean => isRepeatable && object === entry?.field,

  /** Whether the text was begun when nobody could know of any record. It is for the first one. */
  isEarly: (object: ManagedObject): boolean => object === entry?.field && entry.isEarly,

  /**
   * Drops text that has got another record under it in a way that was not said here: it is too late to commit it.
   * @returns Whether there was any.
   */
  dropStray(object: ManagedObject): boolean {
    if (!entry || !family.isWithin(object, entry.field) || entry.isOfShown()) return false;
    const stray = end(entry);
    stray.takeBack();
    showing.run(stray.field, () => stray.field._dropText());
    // The user is still looking at the former record, and would type on.
    showing.aside(() => stray.field._leaveFocus());
    return true;
  },

  /**
   * Whether a value that a model reports has to wait. It may be what the model has made of the text itself, and "12."
   * must not lose its point.
   */
  holdBack(object: ManagedObject, name: string, value: unknown): boolean {
    if (!entry || object !== entry.field) return false;
    if (entry.field._isTyping()) return !(forms && value !== forms[name]) && entry.holdBack(name);
    // What was typed has been deleted again. The value that was there before must not come back later.
    if (entry.isNews(name, value)) end(entry);
    return false;
  },

  /** For the event that tells the app of a keystroke: a value that the app sets in answer is meant for the text. */
  answer(report: () => void): void {
    const before = forms;
    forms = entry && formsOf(entry.field);
    try {
      report();
    } finally {
      forms = before;
    }
  },

  /** Whether the app is being told of a keystroke. */
  isTelling: (): boolean => forms !== undefined,

  /** For what the object makes of a half-typed text, such as the item that it may become. */
  propose(object: ManagedObject, work: () => void): void {
    if (entry && object === entry.field) entry.propose(work);
    else work();
  },

  /** Whether a setting had this value before the first keystroke. */
  isFormer: (object: ManagedObject, name: string, value: unknown): boolean =>
    object !== entry?.field || entry.isFormer(name, value),

  /** Gives up what was proposed. The text can be the former one again, and is committed as usual. */
  restore(object: ManagedObject): void {
    if (entry && object === entry.field) entry.restore();
  },

  /**
   * @param take Makes the text the value. It gives whether that is another one.
   * @returns Whether the object or a model has got another value. If not, the newest ones are shown.
   */
  commit(object: ManagedObject, take: () => boolean): boolean {
    if (!entry || object !== entry.field) return take();
    if (!entry.isOfShown()) {
      typedText.dropStray(object);
      return false;
    }
    const isRepeated = (isRepeatable || isUnconfirmed(entry.field)) && entry.field._isTyping();
    const before = committed;
    committed = end(entry);
    try {
      return committed.commit(take, isRepeated);
    } finally {
      committed = before;
    }
  },

  /** For a value that follows each key. */
  write(object: ManagedObject, store: () => void): void {
    if (entry && object === entry.field) entry.write(store);
    else store();
  },

  /** For an entry whose check has ended while the user types the next one. */
  storeEarlier(object: ManagedObject, write: () => void): void {
    if (entry && object === entry.field) entry.storeEarlier(write);
    else write();
  },

  /** Shows what was there before the first keystroke, or what the models have said since. */
  takeBack(object: ManagedObject): void {
    if (entry && object === entry.field) end(entry).takeBack();
  },

  /** The user goes on elsewhere: the text stays, unless a model has said something new. */
  release(object?: ManagedObject): void {
    if (entry && object === entry.field) end(entry).release();
  },

  getField: (): Typing | undefined => entry?.field,

  /** Commits the text, as if the user had left. */
  leave(): void {
    const left = entry;
    const isTyping = left?.field._isTyping();
    showing.aside(() => left?.field._leave());
    if (!left || entry !== left) return;
    end(left).restore();
    // What was typed had been deleted again, and the models may have spoken since.
    if (!isTyping) left.release();
  },
};

function end(ended: Entry<Typing>): Entry<Typing> {
  entry = undefined;
  isRepeatable = false;
  return ended;
}

function isUnconfirmed(typing: Typing): boolean {
  return typing.aTextSettings.some((name) => typing.getBinding<PropertyBinding>(name)?._isUnconfirmed());
}

function formsOf(typing: Typing): Record<string, unknown> {
  const bound = typing.aTextSettings.filter((name) => typing.getBinding(name));
  return Object.fromEntries(bound.map((name) => [name, heldValues.of(typing, name)]));
}

export default typedText;
