import type { Value } from "../../../types";
import Helper from "./Helper";

interface LateEdit {
  path: string;
  ended: Promise<void>;
  /** Nobody waits for its value any more. */
  giveUp(): void;
}

/** Edits whose value has yet to be found out, such as the key for a name that a user has typed. Submits wait for it. */
export default class EditsWithoutValue extends Helper {
  private readonly edits = new Set<LateEdit>();

  /**
   * @param path Of the property.
   * @param take Makes it an edit, unless the entity's changes are given up before. What it enters counts from now on: a save that is
   * asked for meanwhile takes that along.
   */
  _editLater(path: string, value: Promise<Value>, take: (value: Value) => void): void {
    const madeAt = this.heart.tick();
    const enter = (late: Value) => {
      const known = new Set(this.heart.changes);
      take(late);
      for (const change of this.heart.changes) if (!known.has(change)) change.madeAt = madeAt;
    };
    let giveUp = () => {};
    const ended = new Promise<void>((resolve, reject) => {
      giveUp = () => this.edits.delete(edit) && resolve();
      value.then((late) => this.edits.delete(edit) && resolve(enter(late)), giveUp).catch(reject);
    });
    const edit = { path, ended, giveUp };
    this.edits.add(edit);
  }

  /** Once the values that are being found out now have become edits, or were none. */
  get found(): Promise<unknown> | undefined {
    return this.edits.size ? Promise.all([...this.edits].map(({ ended }) => ended)) : undefined;
  }

  /** @param path Of an entity or a property; all without it. */
  giveUp(path = ""): void {
    for (const edit of this.edits) if (`${edit.path}/`.startsWith(`${path}/`)) edit.giveUp();
  }
}
