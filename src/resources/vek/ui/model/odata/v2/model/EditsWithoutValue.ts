interface LateEdit {
  path: string;
  /** No changed entity tells of it yet. */
  isUnknown: boolean;
  /** Gives the paths of all properties that it has changed. */
  ended: Promise<string[]>;
  /** Nobody waits for its value any more. */
  giveUp(): void;
}

/** Edits whose value has yet to be found out, such as the key for a name that a user has typed. */
export default class EditsWithoutValue {
  private readonly edits = new Set<LateEdit>();

  get hasUnknown(): boolean {
    for (const { isUnknown } of this.edits) if (isUnknown) return true;
    return false;
  }

  /**
   * @param path Of the property.
   * @param edit Gets the value, unless the entity's changes are given up before. It gives the paths of other properties
   * that it has changed along with this one.
   */
  add<T>(path: string, value: Promise<T>, edit: (value: T) => readonly string[], isUnknown = false): void {
    const end = () => this.edits.delete(one);
    const found = value.then(
      (late) => [path, ...(end() ? edit(late) : [])],
      () => {
        end();
        return [path];
      },
    );
    let giveUp = () => {};
    const givenUp = new Promise<void>((resolve) => {
      giveUp = resolve;
    });
    const one: LateEdit = { path, isUnknown, ended: Promise.race([givenUp.then(() => [path]), found]), giveUp };
    this.edits.add(one);
  }

  /** Once the values that are being found out now have become edits, or were none: the paths of their properties. */
  get ended(): Promise<string[]> | undefined {
    return this.edits.size
      ? Promise.all([...this.edits].map(({ ended }) => ended)).then((all) => all.flat())
      : undefined;
  }

  /** @param path Of an entity or a property; all without it. */
  giveUp(path = ""): void {
    for (const edit of this.edits) {
      if (edit.path === path || edit.path.startsWith(`${path}/`)) {
        this.edits.delete(edit);
        edit.giveUp();
      }
    }
  }
}
