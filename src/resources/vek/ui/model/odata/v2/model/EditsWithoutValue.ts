import type { Value } from "../../../types";

interface LateEdit {
  path: string;
  /** Gives the paths of all properties that it has changed. */
  ended: Promise<string[]>;
  /** Nobody waits for its value any more. */
  giveUp(): void;
}

/** Edits whose value has yet to be found out, such as the key for a name that a user has typed. Submits wait for it. */
export default class EditsWithoutValue {
  private readonly edits = new Set<LateEdit>();

  /**
   * @param path Of the property.
   * @param take Makes it an edit, unless the entity's changes are given up before. It gives the paths of other properties that
   * it has changed along with this one.
   */
  add(path: string, value: Promise<Value>, take: (value: Value) => readonly string[]): void {
    let giveUp = () => {};
    const ended = new Promise<string[]>((resolve, reject) => {
      const end = (others: readonly string[] = []) => resolve([path, ...others]);
      giveUp = () => this.edits.delete(edit) && end();
      value.then((late) => this.edits.delete(edit) && end(take(late)), giveUp).catch(reject);
    });
    const edit = { path, ended, giveUp };
    this.edits.add(edit);
  }

  /** Once the values that are being found out now have become edits, or were none: the paths of their properties. */
  get found(): Promise<string[]> | undefined {
    return this.edits.size
      ? Promise.all([...this.edits].map(({ ended }) => ended)).then((all) => all.flat())
      : undefined;
  }

  /** @param path Of an entity or a property; all without it. */
  giveUp(path = ""): void {
    for (const edit of this.edits) if (`${edit.path}/`.startsWith(`${path}/`)) edit.giveUp();
  }
}
