import type ODataContextBinding from "../ODataContextBinding";
import type ODataListBinding from "../ODataListBinding";
import Helper from "./Helper";
import type { Journey } from "./records";

type Reader = ODataListBinding | ODataContextBinding;

/** How soon after an entity the lists are asked for that are opened with it, in milliseconds. */
const MOMENT = 1000;

/**
 * The lists of what belongs to an entity, such as an order's items. Somebody else who changes an item also changes the order's
 * total, and the next read of all orders would show that above the items of before.
 */
export default class ListsBelow extends Helper {
  /** The keys of entities that have just come with another ETag than they had. */
  private readonly changed = new Set<string>();
  /** By the key of an entity: the bindings that read again for it. A table's answer may bring hundreds that have none. */
  private readonly underWay = new Map<string, WeakSet<object>>();

  /** Somebody else has changed the entity. What belongs to it is read again once all of the answer has been taken. */
  noteChange(key: string): void {
    // Some services give it another ETag with each answer, and these would lead to each other without end.
    const readers = this.underWay.get(key);
    if (readers && this.model.aBindings.some((binding) => readers.has(binding) && isAsking(binding))) return;
    if (!this.changed.size) {
      this.model.callAfterUpdate(() => {
        const keys = new Set(this.changed);
        this.changed.clear();
        this.renew(keys);
      });
    }
    this.changed.add(key);
  }

  /**
   * Has lists read again.
   * @param spared The links that are being read with the entity.
   * @param areOld Whether these reads of a list are. Without it, if they were before that of its entity.
   * @returns Whether there are any.
   */
  renew(keys: ReadonlySet<string>, spared: readonly string[] = [], areOld?: (reads: readonly Journey[]) => boolean) {
    const readers = new Map<Reader, string>();
    for (const { binding, key, link } of this.find(keys, spared)) {
      const reader = this.findForm(key, link) ?? binding;
      const reads = readsOf(reader);
      if (areOld?.(reads) ?? this.helpers.chronicle.isBehind(reads, key, link)) readers.set(reader, key);
    }
    for (const [reader, key] of readers) {
      const underWay = this.underWay.get(key) ?? new WeakSet();
      this.underWay.set(key, underWay.add(reader));
      reader.attachEventOnce("dataReceived", () => underWay.delete(reader));
      if (!isList(reader) || !reader.bPendingRequest) reader._refresh();
    }
    return readers.size > 0;
  }

  /** A list is opened, and its entity may be on show since some time: with a total that other items have made. */
  open(list: ODataListBinding): void {
    const [, key = "", link, ...below] = list._getResolvedPath()?.split("/") ?? [];
    const { chronicle, inquiries } = this.helpers;
    if (link && !below.length && chronicle.isOld(key, [], MOMENT)) inquiries.readShown(key, list._getGroupId());
  }

  /** How many entries they have, also those to which the user has yet to scroll. Without any list, nobody knows. */
  count(key: string): number {
    const countOf = (list: ODataListBinding) =>
      list._isShownCounted() ? list._countShown() : Number.POSITIVE_INFINITY;
    const lists = this.find(new Set([key]), []);
    const isUnknown = !lists.length && !this.helpers.records.partsOf(key).length;
    return isUnknown ? Number.POSITIVE_INFINITY : lists.reduce((sum, { binding }) => sum + countOf(binding), 0);
  }

  private find(keys: ReadonlySet<string>, spared: readonly string[]) {
    return this.model.aBindings.filter(isList).flatMap((binding) => {
      const [, key = "", link, ...below] = binding.isRelative() ? (binding._getResolvedPath()?.split("/") ?? []) : [];
      return keys.has(key) && link && !below.length && !spared.includes(link) ? { binding, key, link } : [];
    });
  }

  /** Only who reads the list with its entity also reads what is shown beside each entry, such as its product's name. */
  private findForm(key: string, link: string): ODataContextBinding | undefined {
    const forms = this.model.aBindings.filter((binding) => "_getLinks" in binding) as unknown as ODataContextBinding[];
    return forms.find((form) => form.oElementContext?.getPath() === `/${key}` && form._getLinks().includes(link));
  }
}

const readsOf = (reader: Reader) => (isList(reader) ? reader._oReads.journeys : []);

const isList = (binding: object): binding is ODataListBinding => "bPendingRequest" in binding;

/** Grids that are out of sight don't yet. */
const isAsking = (binding: object) => !isList(binding) || binding.bPendingRequest;
