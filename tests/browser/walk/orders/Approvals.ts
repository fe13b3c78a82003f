/** Over V4, and over V2. */
const RELEASE = /POST (?:Orders\('(?=\d'\)\/ledger\.Release)|Release\?ID=')(\d)/g;

/**
 * What a user of the orders has seen when he releases one. He may trust in this: a release takes nothing that he hasn't seen,
 * and is only refused if there is something of that kind, or an answer was lost.
 */
export default class Approvals {
  /** All that has ever been on show, such as "11: Ann5". */
  private readonly seen = new Set<string>();
  /** By order: what he had seen at each press that is yet to be answered. */
  private readonly presses = new Map<string, Set<string>[]>();
  private atLastPress = new Set<string>();
  /** The orders that he has released, and that no answer has told of since. What others have changed meanwhile passes for his doing. */
  private readonly untold = new Set<string>();

  /** By order: what others had written when his page has read it last. */
  private readonly atLastRead = new Map<string, string[]>();

  /** Nobody can tell then whose doing it is that an order has changed. */
  hasLostAnswers = false;

  constructor(private readonly name: string) {}

  see(...shown: string[]): void {
    for (const one of shown) this.seen.add(one);
  }

  /** @param order None for the save that a release leaves with. */
  press(order?: string): void {
    this.atLastPress = new Set(this.seen);
    if (order) this.presses.set(order, [...(this.presses.get(order) ?? []), this.atLastPress]);
  }

  /**
   * @param released The orders that the request has released.
   * @param others What others have written, and nobody has replaced.
   * @param isCovered Whether an entry that is yet to be saved lies over it.
   */
  judge(
    request: string,
    answer: string,
    released: string[],
    others: string[],
    isCovered: (id: string) => boolean,
  ): string[] {
    const text = decodeURIComponent(request);
    const orders = [...text.matchAll(RELEASE)].map(([, order]) => order);
    // His own entries in the same save give the order another ETag. So nothing guards it against what comes after its last read.
    const isUnguarded = /Release\b[^{]*If-Match: ?\*/i.test(text);
    const isAlone = orders.length === 1 && !request.includes("PATCH") && !this.hasLostAnswers;
    const told = [...this.untold].filter((order) => text.includes(`GET Orders('${order}')`));
    for (const one of others.filter(([order]) => told.includes(order)))
      for (const known of [this.seen, this.atLastPress]) known.add(one);
    for (const [, order] of orders.length ? [] : text.matchAll(/GET Orders\('(\d)'\)/g))
      this.atLastRead.set(order, others);
    // The answer may be lost.
    for (const order of this.hasLostAnswers ? [] : told) this.untold.delete(order);
    for (const order of answer.includes('"Status"') ? [] : released) this.untold.add(order);
    return orders.flatMap((order) => {
      const [atPress = this.atLastPress] = this.presses.get(order)?.splice(0, 1) ?? [];
      const concerned = others.filter((one) => one[0] === order);
      const findable = isUnguarded ? concerned.filter((one) => this.atLastRead.get(order)?.includes(one)) : concerned;
      const unseen = findable.filter((one) => !this.atLastPress.has(one) && !isCovered(one.split(":")[0]));
      if (released.includes(order) && unseen.length)
        return `${this.name} releases order ${order}, and hasn't seen ${unseen}`;
      if (isAlone && /HTTP\/1\.1 412/.test(answer) && concerned.every((one) => atPress.has(one)))
        return `${this.name} may not release order ${order}, though nobody else has changed anything since`;
      return [];
    });
  }
}
