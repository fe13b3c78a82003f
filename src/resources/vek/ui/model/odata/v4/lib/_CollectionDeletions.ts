/** The deletions from one collection, in whichever order it is read. */
export default class CollectionDeletions {
  readonly underWay = new Set<Promise<void>>();
  confirmed = 0;

  watch(deletion: Promise<void>): void {
    this.underWay.add(deletion);
    deletion.then(
      () => {
        this.underWay.delete(deletion);
        this.confirmed++;
      },
      () => this.underWay.delete(deletion),
    );
  }
}
