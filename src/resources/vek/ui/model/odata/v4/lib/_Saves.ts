import sentChanges from "../../../sentChanges";

/** The saves under way. Each takes what its group held when the application asked for it. */
export default class Saves {
  private readonly open = new Set<{ groupId: string; askedAt: number; ended: Promise<void> }>();

  follow(groupId: string, askedAt: number, ended: Promise<void>): void {
    const save = { groupId, askedAt, ended };
    const forget = () => this.open.delete(save);
    this.open.add(save);
    ended.then(forget, forget);
    sentChanges.follow(ended);
  }

  /** Those of the group, which may have taken what a later one would have. */
  of(groupId: string): Promise<void>[] {
    return [...this.open].filter((save) => save.groupId === groupId).map(({ ended }) => ended);
  }

  /** Whether one of them takes the change along. */
  take({ groupId, madeAt }: { groupId: string; madeAt: number }): boolean {
    return [...this.open].some((save) => save.groupId === groupId && save.askedAt >= madeAt);
  }
}
