import script from "vek.util.script";
import bindingFaults from "./bindingFaults";
import Entry from "./Entry";
import heldValues from "./heldValues";
import type ManagedObject from "./ManagedObject";
import showing from "./showing";
import shownRecords from "./shownRecords";

/** An object that users choose in: from a popup, or by a gesture or key whose end the model has yet to hear of. */
export interface Choosing extends ManagedObject {
  /** The settings that its text shows. */
  readonly aTextSettings: readonly string[];
  /** Others that the user's entries become, such as tokens: the text belongs to their record too. */
  readonly aEntrySettings?: readonly string[];
  /** Closes its popup, or ends the gesture, as if the user had left. */
  _leave(): unknown;
  /** Whether a drawing has taken it out of the page, or made it read-only. */
  _isClosed?(): boolean;
  /** After a binding has brought a value that it had to report. */
  _onValueDelivered?(name: string): void;
}

/** What is being chosen. Its popup may be open. */
let entry: Entry | undefined;

/** Knows where the user is choosing. What is chosen outlasts what a model reports meanwhile. */
const choices = {
  /** Before choices open, with each step among them, and when a gesture begins. */
  begin(part: Choosing): void {
    const whole = shownRecords.wholeOf(part);
    if (entry?.field !== whole || !entry.isOfShown()) entry = new Entry(whole, whole.aEntrySettings);
  },

  /**
   * For a press that is a choice by itself, also of what the control shows only for want of a value.
   * @returns False if neither the control nor its model has got another value.
   */
  confirm(object: ManagedObject, name: string, choose?: () => void): boolean {
    const before = object.getProperty(name);
    choose?.();
    if (heldValues.take(object, name)) return true;
    const isNews = !script.equal(before, object.getProperty(name));
    if (isNews) bindingFaults.tellOfLostEntry(object, name);
    else heldValues.repeat(object, name);
    return isNews;
  },

  /** For what the user has reached on the way to a choice. */
  propose(object: ManagedObject, work: () => void): void {
    if (entry && object === entry.field) entry.propose(work);
    else work();
  },

  /** Once the user has settled on what is chosen. @returns Whether a model has got another value. */
  commit(object: ManagedObject): boolean {
    if (!entry || object !== entry.field) return false;
    const ended = end(entry);
    if (ended.isOfShown()) return ended.commit(() => false);
    ended.takeBack();
    return false;
  },

  /** Shows what was chosen before, or what the models have said since. */
  takeBack(object: ManagedObject): void {
    if (entry && object === entry.field) end(entry).takeBack();
  },

  /** Whether a value that a model reports has to wait. */
  holdBack(object: ManagedObject, name: string): boolean {
    return entry?.field === object && entry.isOfShown() && entry.holdBack(name);
  },

  getChooser: (): Choosing | undefined => entry?.field,

  leave(): void {
    const left = entry;
    showing.aside(() => left?.field._leave());
    if (left && entry === left) end(left);
  },
};

function end(ended: Entry): Entry {
  entry = undefined;
  return ended;
}

export default choices;
