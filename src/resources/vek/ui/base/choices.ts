import script from "vek.util.script";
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
}

/** Chosen in last; its popup may be open. */
let chooser: Choosing | undefined;
/** What was chosen before, for which records, and whether a model has reported others meanwhile. */
let former: { values: unknown[]; isOfShown(): boolean; isOutdated: boolean } | undefined;

/** Knows where the user is choosing. Entries outlast what a model reports meanwhile. */
const choices = {
  /** Before choices open, with each step among them, and when a gesture begins. */
  begin(part: Choosing): void {
    const whole = shownRecords.wholeOf(part);
    if (chooser === whole && former?.isOfShown()) return;
    chooser = whole;
    former = { values: entriesOf(chooser), isOfShown: shownRecords.remember(chooser), isOutdated: false };
  },

  /**
   * For a press that is a choice by itself, also of what the control shows only for want of a value.
   * @returns False if neither the control nor its model has got another value.
   */
  confirm(object: ManagedObject, name: string, choose?: () => void): boolean {
    const before = object.getProperty(name);
    choose?.();
    const isStored = heldValues.take(object, name);
    return isStored || !script.equal(before, object.getProperty(name));
  },

  /** For entries that the user takes step by step, once they are made: they outlast what the model said meanwhile. */
  end(object: ManagedObject): void {
    if (!chooser || object !== chooser) return;
    const { aEntrySettings: names = [] } = chooser;
    const [before, now] = [former, entriesOf(chooser)];
    const isSame = before?.isOfShown();
    chooser = former = undefined;
    if (!before?.isOutdated) return;
    for (const [index, name] of names.entries()) {
      const isNews = isSame && !script.equal(now[index], before.values[index]);
      if (!isNews) object.updateProperty(name);
      else object.updateModelProperty(name, now[index], now[index]);
    }
  },

  /** Shows what the model has said meanwhile, in place of the entries. @returns False if it has said nothing. */
  giveUp(object: ManagedObject): boolean {
    if (!chooser || object !== chooser) return false;
    const { aEntrySettings: names = [] } = chooser;
    const isOutdated = former?.isOutdated ?? false;
    chooser = former = undefined;
    if (isOutdated) for (const name of names) object.updateProperty(name);
    return isOutdated;
  },

  /** Whether a value that a model reports has to wait. */
  holdBack(object: ManagedObject, name: string): boolean {
    if (!former || object !== chooser || !chooser.aEntrySettings?.includes(name) || !former.isOfShown()) return false;
    former.isOutdated = true;
    return true;
  },

  getChooser: (): Choosing | undefined => chooser,

  leave(): void {
    const left = chooser;
    showing.aside(() => left?._leave());
    if (chooser === left) chooser = former = undefined;
  },
};

const entriesOf = (one: Choosing): unknown[] => (one.aEntrySettings ?? []).map((name) => one.mProperties[name]);

export default choices;
