import type { Value } from "../../../types";
import entities, { type Place } from "./_entities";
import Helper from "./_Helper";
import type SyncPromise from "./_SyncPromise";

interface EarlyEdit {
  place?: Place;
  groupId: string;
  /** Fulfilled once the edit is one of the entity's changes, or can't be. */
  ended: Promise<unknown>;
}

/** Edits of entities that are still being read for the first time. They are pending already, and saves wait for them. */
export default class EarlyEdits {
  private readonly edits = new Set<EarlyEdit>();

  get ended(): Promise<unknown> | undefined {
    return this.edits.size ? Promise.all([...this.edits].map(({ ended }) => ended)) : undefined;
  }

  /** @param make Makes the edit, unless it is given up before. */
  add<T>(
    { place, groupId }: Omit<EarlyEdit, "ended">,
    read: SyncPromise<T>,
    make: (found: T) => Promise<Value> | SyncPromise,
  ): Promise<Value> {
    if (read.isFulfilled() || read.isRejected()) return Promise.resolve(read.then(make));
    const made = read.then((found) => {
      if (!this.edits.has(edit)) throw Helper.createCanceledError();
      return make(found);
    });
    const end = () => this.edits.delete(edit);
    const edit: EarlyEdit = { place, groupId, ended: Promise.resolve(read.then(end, end)) };
    this.edits.add(edit);
    return Promise.resolve(made);
  }

  isPending(place?: Place): boolean {
    return [...this.edits].some((edit) => !place || isWithin(edit, place));
  }

  reset(place: Place): void {
    for (const edit of this.edits) if (isWithin(edit, place)) this.edits.delete(edit);
  }

  resetGroup(groupId: string): void {
    for (const edit of this.edits) if (edit.groupId === groupId) this.edits.delete(edit);
  }
}

const isWithin = (edit: EarlyEdit, place: Place) => !!edit.place && entities.isWithin(edit.place, place);
