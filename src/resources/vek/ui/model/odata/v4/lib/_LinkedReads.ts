import type { Values } from "../../../types";
import type Copies from "./_Copies";
import entities, { type Place } from "./_entities";
import Helper from "./_Helper";
import type Requestor from "./_Requestor";
import served from "./_served";

/**
 * Who changes an order gets an answer about the order alone. The former customer, which has come with it, would stay beside
 * the new one's number, and its items as they were, though the service may have given them other prices, or a colleague
 * other quantities. So the order is read again together with all that, for each list and form that shows it.
 */
export default class LinkedReads {
  /** By data object: the members that have got other values since all that waits was read last. */
  private waiting = new Map<Values, { entity: Place; changed: string[] }>();

  constructor(
    private readonly requestor: Requestor,
    private readonly copies: Copies,
  ) {}

  /** An answer about the entity alone is about to be laid over its data. */
  compare(entity: Place, fresh: Values): void {
    const data = entities.valueAt(entity);
    if (!Helper.isObject(data)) return;
    const isOther = (name: string) => {
      const before = served.valueOf(data, name);
      return before !== undefined && !Helper.isObject(before) && before !== fresh[name];
    };
    this.renew(entity, Object.keys(fresh).filter(isOther));
  }

  renew(entity: Place, changed: string[]): void {
    if (!changed.length || !this.copies.holderOf(entity)) return;
    if (!this.waiting.size) vek.ui.getCore().addPrerenderingTask(() => this.leave());
    const known = this.waiting.get(entity.owner)?.changed ?? [];
    this.waiting.set(entity.owner, { entity, changed: [...known, ...changed] });
  }

  private leave(): void {
    const all = [...this.waiting.values()];
    this.waiting = new Map();
    for (const { entity, changed } of all) {
      const holder = this.copies.holderOf(entity);
      holder?.readRelated?.(changed);
      const url = holder?.findLinkedRead?.(changed);
      if (!url) continue;
      this.requestor.request("GET", url, "$auto").then(
        (fresh) => {
          const { open } = this.requestor.changes;
          open.takeUnasked(() => open.take(entity, fresh));
        },
        () => {
          // What is there stays.
        },
      );
    }
  }
}
