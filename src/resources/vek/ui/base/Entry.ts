import type PropertyBinding from "vek/ui/model/PropertyBinding";
import script from "vek.util.script";
import bindingFaults from "./bindingFaults";
import type { Choosing } from "./choices";
import heldValues from "./heldValues";
import leftEntries from "./leftEntries";
import type ManagedObject from "./ManagedObject";
import family from "./managed/family";
import showing from "./showing";
import shownRecords from "./shownRecords";

type Values = Record<string, unknown>;

/** At work on what is only proposed. */
let proposing: Entry | undefined;

/**
 * What a user has begun in a field: a half-typed text, an open list, a drag. While it lasts, news of the models wait. It
 * ends by being committed, taken back or released.
 */
export default class Entry<Field extends Choosing = Choosing> {
  /** False once the field stands for other records than when the user began. */
  readonly isOfShown: () => boolean;
  readonly isEarly: boolean;
  private readonly names: string[];
  /** The settings' values from before, and what the models held. */
  private former: Values = {};
  private held: Values = {};
  /** The settings for which a model has reported another value meanwhile. */
  private readonly news = new Set<string>();
  /** What the records were like when the user began. */
  private readonly versions = new Map<PropertyBinding, readonly unknown[] | undefined>();

  /** Whether a setting's new value is only proposed, and so reaches no model yet. */
  static holds(object: ManagedObject, name: string): boolean {
    return proposing !== undefined && proposing.field === object && proposing.names.includes(name);
  }

  /** @param isMeant Whether the user means what stands there even if it is as before, as with a typed text. */
  constructor(
    readonly field: Field,
    settings: readonly string[] = [],
    private isMeant = false,
  ) {
    this.isOfShown = shownRecords.remember(field);
    this.isEarly = shownRecords.textsOf(field).some(({ binding }) => binding._getRecordKey() === shownRecords.AWAITED);
    // Tokens and other children are no values.
    this.names = settings.filter((name) => field.getMetadata().hasProperty(name));
    for (const binding of this.names.flatMap((name) => this.bindingsOf(name)))
      this.versions.set(binding, binding._getVersion?.());
    this.remember();
  }

  private bindingsOf(name: string): PropertyBinding[] {
    const binding = this.field.getBinding<PropertyBinding & { getBindings?(): PropertyBinding[] }>(name);
    return binding ? (binding.getBindings?.() ?? [binding]) : [];
  }

  private remember(): void {
    this.former = this.read((name) => this.field.getProperty(name));
    this.held = this.read((name) => heldValues.of(this.field, name));
  }

  private read(valueFor: (name: string) => unknown): Values {
    return Object.fromEntries(this.names.map((name) => [name, valueFor(name)]));
  }

  /** @returns Whether a value that a model reports has to wait. */
  holdBack(name: string): boolean {
    if (!this.names.includes(name)) return false;
    this.news.add(name);
    return true;
  }

  /** Whether a value that a model reports is neither the one from before nor what the field has made of the text. */
  isNews(name: string, value: unknown): boolean {
    if (!this.names.includes(name)) return false;
    if (heldValues.isNothing(value) && heldValues.isNothing(this.held[name])) return false;
    const known = [this.held[name], this.field.getProperty(name)];
    return !known.some((one) => script.equal(one, value) || heldValues.isSameForUsers(one, value));
  }

  isFormer(name: string, value: unknown): boolean {
    return script.equal(value, this.former[name]);
  }

  /** Sets what the field makes of the user's doing so far. The models hear of it with the commit. */
  propose(work: () => void): void {
    const before = proposing;
    proposing = this;
    this.isMeant = true;
    try {
      work();
    } finally {
      proposing = before;
    }
  }

  /**
   * Brings the user's values into the models, and shows the news of the others.
   * @param take Sets what the field makes of the text. It gives whether that is another value.
   * @param isRepeated The service has refused the same before.
   * @returns Whether the field or a model has got another value.
   */
  commit(take: () => boolean, isRepeated = false): boolean {
    return this.write(() => this.store(take, isRepeated));
  }

  /** Also of a text that is still being typed. What has come since he began its user hasn't seen, and so doesn't mean to replace. */
  write<Result>(store: () => Result): Result {
    for (const [binding, version] of this.versions) binding._oVersion = version;
    try {
      return store();
    } finally {
      for (const binding of this.versions.keys()) binding._oVersion = undefined;
    }
  }

  private store(take: () => boolean, isRepeated: boolean): boolean {
    const { field, names, former, held, news, isMeant } = this;
    const before = this.read((name) => field.getProperty(name));
    const isTaken = take();
    const isRefused = !isTaken && leftEntries.shownBy(field) !== undefined;
    let isStored = false;
    for (const name of names) {
      const value = field.getProperty(name);
      // One kind of nothing in place of another is no news.
      const isUntouched = !news.has(name) || heldValues.isNothing(held[name]);
      const isMissing = () => isMeant && isUntouched && heldValues.isMissing(field, name);
      const isNew = !script.equal(value, former[name]);
      if (isNew) bindingFaults.tellOfLostEntry(field, name);
      if (isRefused && !isNew) {
        // What was refused before, and stands there again, is still no value.
        if (news.has(name)) this.showNews(name);
      } else if (isRepeated && !isTaken) {
        if (field.getBinding(name)) field.updateModelProperty(name, value, value);
      } else if (!script.equal(value, before[name])) {
        // The field has written it, or it was refused.
      } else if (isNew || isMissing() || this.hasWritten(name)) {
        isStored = heldValues.take(field, name) || isStored;
      } else if (news.has(name)) {
        this.showNews(name);
      } else if (isMeant) {
        heldValues.repeat(field, name);
      }
    }
    return isTaken || isStored;
  }

  /** Shows the former values, or newer ones of the models. Those of another record are always newer. */
  takeBack(): void {
    const { field, names } = this;
    if (!this.isOfShown()) {
      this.restore();
      for (const name of names) field._updateOrEmpty(name);
      return;
    }
    for (const name of this.restore()) if (this.hasWritten(name)) heldValues.take(field, name);
    this.release();
  }

  /** Whether the model has got something from the field already, as it does where values follow each key. */
  private hasWritten(name: string): boolean {
    return !this.news.has(name) && !script.equal(heldValues.of(this.field, name), this.held[name]);
  }

  /** What the field stores meanwhile is an earlier entry, whose check took long. This one is taken back to it. */
  storeEarlier(write: () => void): void {
    write();
    this.remember();
  }

  /** Sets the former values, which reaches no model. @returns The settings that had others. */
  restore(): string[] {
    const { field, former } = this;
    const changed = this.names.filter((name) => !script.equal(field.getProperty(name), former[name]));
    showing.run(field, () => {
      for (const name of changed) family.call(field, field.getMetadata().getProperty(name)?._sMutator, former[name]);
    });
    return changed;
  }

  /** Leaves the field as it stands, but for the models' news. */
  release(): void {
    for (const name of this.news) this.showNews(name);
  }

  /** They reach the field only now. */
  private showNews(name: string): void {
    this.field._updateOrEmpty(name);
    this.field._onValueDelivered?.(name);
  }
}
