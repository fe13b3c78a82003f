import type { Answer, Part, Told } from "vek/ui/model/odata/sync/types";
import type createDice from "./createDice";
import {
  fieldsOf,
  ITEMS,
  isTemporary,
  KEYS,
  LINK,
  LIST,
  OTHER,
  ownersOf,
  STATUS,
  TOTAL,
  type Value,
  type Values,
} from "./order";

/** What services do with ETags: tell them along with changes, with reads alone, a new one each time, in headers, in lists, or never. */
const ETAGS = ["always", "read", "restless", "headers", "lists", "never"] as const;

type Dice = ReturnType<typeof createDice>;

interface Version {
  value: Value;
  isOthers: boolean;
}

interface Stored {
  /** The temporary key with which it was created. */
  former?: string;
  version: number;
  values: Values;
  /** By version: whether a colleague has made it. */
  isOthers: boolean[];
}

/** Services leave out empty values. */
export const ABSENT = "item(2)/b";
const valuesOf = (key: string): Values =>
  Object.fromEntries(fieldsOf(key).flatMap((field) => (`${key}/${field}` === ABSENT ? [] : [[field, ""]])));

/** Has an order and its items, which a user and a colleague change. */
export default class Service {
  readonly faults: string[] = [];
  readonly eTags;
  /** Whether it tells what a change has made of the record. */
  private readonly answersWithValues;
  /** Whether an entry at "a" brings another "b", as a product does its price. What a colleague has entered there stays. */
  private readonly fillsIn;
  /** Which records a release changes, beside the order's status. */
  private readonly released: readonly string[];
  /** Which get new ETags by a change: all that belongs to the order, the order along with an item, or only what has changed. */
  private readonly renewed: "all" | "owners" | "none";
  /** Whether it has told that it wants ETags, though its lists have none. */
  wantsETags = false;
  /** Only conflicts can tell of that. */
  private isKnown = false;
  /** "item(1)/a = m7" */
  readonly written = new Set<string>();
  /** The temporary keys of those that the user has created. */
  readonly created: string[] = [];
  private readonly records = new Map<string, Stored>(
    KEYS.map((key) => [key, { version: 0, values: valuesOf(key), isOthers: [false] }]),
  );
  /** "item(1)@3" */
  private readonly refusedETags = new Set<string>();
  /** The keys of items that belong to another order by now. */
  private readonly moved = new Set<string>();
  /** What the order's status and total were. */
  readonly history: Record<string, Version[]> = { [`order/${STATUS}`]: [], [`order/${TOTAL}`]: [] };
  private locked?: string;
  private hadLock = false;
  private eTagCount = 0;
  private readonly renewsLinks: boolean;
  private linkCount = 0;
  private itemCount = ITEMS.length;
  /** Told of what it is about to carry out. */
  onChange?: (part: Part) => void;

  /** @param hasList Whether the order's form has a list of its items. */
  constructor(
    seed: number,
    readonly hasList: boolean,
    { next }: Dice,
  ) {
    this.eTags = ETAGS[seed % ETAGS.length];
    this.renewsLinks = this.eTags !== "lists" && seed % 5 === 0;
    this.answersWithValues = next(2) === 0;
    // Of an answer without values, nobody is sure whose doing the rest is.
    this.fillsIn = this.answersWithValues && next(3) === 0;
    this.released = [[], ["order"], KEYS][this.answersWithValues ? next(3) : 0];
    const renewed = (["all", "owners", "none"] as const)[Math.floor(seed / ETAGS.length) % 3];
    this.renewed = this.isSure || this.eTags === "headers" ? renewed : "owners";
  }

  /** Whether it tells ETags in time. */
  get isSure(): boolean {
    return this.eTags === "always" || this.eTags === "read";
  }

  /** Whether it has refused changes for ETags that no read would have told. */
  get hasOddETags(): boolean {
    return this.hadLock || this.eTags === "lists";
  }

  /** Whether its answers to changes tell nothing of the record. */
  get isSilent(): boolean {
    return this.eTags === "read" && !this.answersWithValues;
  }

  get(key: string): Stored | undefined {
    return this.records.get(key);
  }

  /** Its own key of what was created under a temporary one. */
  find(key: string): string {
    return this.keys.find((one) => this.get(one)?.former === key) ?? key;
  }

  has(key: string): boolean {
    return this.records.has(key);
  }

  get keys(): string[] {
    return [...this.records.keys()];
  }

  valueAt(place: string): Value | undefined {
    const [key, field] = place.split("/");
    return this.get(key)?.values[field];
  }

  ownersOf(key: string): string[] {
    return this.moved.has(key) ? [] : ownersOf(key);
  }

  /** By place, such as "item(1)/a": what is there now, or nothing any more. */
  get facts(): Map<string, Value | undefined> {
    const keys = ["order", ...Array.from({ length: this.itemCount }, (_, i) => `item(${i + 1})`)];
    const places = keys.flatMap((key) => fieldsOf(key).map((field) => `${key}/${field}`));
    return new Map(places.map((place) => [place, this.valueAt(place)]));
  }

  // What a colleague does

  changeElsewhere(key: string, values: Values): void {
    if (this.has(key)) this.write(key, values, true);
  }

  releaseElsewhere(): void {
    this.release(true);
  }

  /** Some services fill in a value by that, such as a date of delivery, also of the items. */
  private release(isOthers: boolean): void {
    this.workOut(STATUS, isOthers ? "c" : "s", isOthers);
    const { value } = this.history[`order/${STATUS}`].at(-1) as Version;
    for (const key of this.released)
      if (this.has(key) && this.ownersOf(key).length)
        this.write(key, { b: isOthers ? `${value}r` : `f${value}` }, isOthers);
    if (this.released.includes("order")) this.write("order", { b: isOthers ? `${value}r` : `f${value}` }, isOthers);
    else this.touch("order", isOthers);
  }

  addElsewhere(value: string): void {
    const key = this.nextKey();
    this.records.set(key, { version: 0, values: { a: value, b: "" }, isOthers: [true] });
    this.touch(key, true);
  }

  /** Puts an item into another order. */
  moveElsewhere(key: string): void {
    if (!this.has(key) || !this.ownersOf(key).length) return;
    this.touch(key, true);
    this.moved.add(key);
    Object.assign(this.get(key)?.values ?? {}, OTHER);
  }

  deleteElsewhere(key: string): void {
    this.delete(key, true);
  }

  /** Until he is done, some services refuse all changes there as if their ETags were old ones. */
  lockElsewhere(key?: string): void {
    this.locked = key;
    this.hadLock ||= !!key;
  }

  // What is read

  read(key: string, isWhole: boolean): Answer {
    const found = this.find(key);
    if (found !== key) return { ...this.tell(found), kind: "record", key: found };
    if (!this.has(key)) return { kind: "gone" };
    const parts = this.keys.filter((one) => this.ownersOf(one).includes(key));
    const told = Object.fromEntries(parts.map((part) => [part, this.tellInList(part)]));
    if (this.hasList && key === "order") told[LIST] = { values: {} };
    const own = this.tell(key);
    return {
      ...own,
      eTag: this.eTags === "lists" ? undefined : own.eTag,
      kind: "record",
      ...(isWhole && { parts: told }),
    };
  }

  tellInList(key: string, fields?: readonly string[]): Told {
    const told = this.tell(key, fields);
    return this.eTags === "headers" ? { values: told.values } : told;
  }

  private tell(key: string, fields: readonly string[] = [...fieldsOf(key), "of"]): Told {
    const values = this.get(key)?.values ?? {};
    const known = fields.flatMap((field) => (field in values ? [[field, values[field]]] : []));
    const link = this.renewsLinks && { [LINK]: String(++this.linkCount) };
    return { values: { ...Object.fromEntries(known), ...link }, eTag: this.eTagOf(key) };
  }

  private eTagOf(key: string): string | undefined {
    const { version } = this.get(key) ?? {};
    if (version === undefined || this.eTags === "never") return undefined;
    return this.eTags === "restless" ? `${version}.${++this.eTagCount}` : String(version);
  }

  // What the user saves

  carryOut(parts: readonly Part[]): Answer {
    const unseen = parts.find(({ key, changes }) => isTemporary(key) && changes[0].what !== "creation");
    if (unseen) this.faults.push(`asked for ${unseen.changes[0].what} of ${unseen.key}, which it has never seen`);
    const old = parts.filter(({ changes }) => changes.every(({ what }) => what !== "creation"));
    if (this.eTags === "headers" && old.some(({ eTag }) => !eTag)) {
      this.wantsETags = true;
      return { kind: "conflict" };
    }
    // It says what is wrong with the first one, and looks no further.
    const gone = old.findIndex(({ key }) => !this.has(key));
    if (parts.some(({ key }) => key === this.locked)) return { kind: "conflict" };
    const outdated = this.eTags !== "never" && this.refuseOutdated(gone < 0 ? old : old.slice(0, gone));
    // Who sends no ETag is told that one is needed.
    if (outdated) return { kind: "conflict" };
    if (gone >= 0) return { kind: "gone" };
    const deleted = parts.findIndex(({ key, changes }) => key === "order" && changes[0].what === "deletion");
    if (deleted >= 0 && parts.slice(deleted).some(({ key }) => this.ownersOf(key).length))
      this.faults.push("items are changed after their order was deleted");
    const isCall = ({ changes }: Part) => changes[0].what === "call";
    const called = parts.findIndex(isCall);
    // A colleague may have put an item into another order, which isn't released.
    const isMeant = (key: string) => key === "order" || this.ownersOf(key).length > 0;
    const isMissing = ({ key, changes }: Part) => isMeant(key) && changes[0].madeAt < parts[called].changes[0].madeAt;
    if (called >= 0 && parts.slice(called).some(isMissing))
      this.faults.push("released without what was entered before");
    const isLater = ({ key }: Part, i: number) => old.slice(0, i).some((one) => this.renews(one.key, key));
    this.isKnown ||= called < 0 && old.some(isLater);
    if (parts.some(({ changes }) => changes.some(({ value }) => value?.startsWith("x")))) return { kind: "refused" };
    const told = parts.map((part): [key: string, told: Told] => {
      const key = old.includes(part) ? part.key : this.add(part.key);
      this.change({ ...part, key });
      return [part.key, { ...this.answer(key), key: key === part.key ? undefined : key }];
    });
    return { kind: "stored", records: Object.fromEntries(told) };
  }

  private answer(key: string): Told {
    const values = this.answersWithValues && this.has(key) ? this.tell(key).values : undefined;
    const eTag = this.eTags === "read" || this.eTags === "lists" ? undefined : this.eTagOf(key);
    return { values, eTag };
  }

  /** @returns The first one that goes with another ETag than the record's own. */
  private refuseOutdated(parts: readonly Part[]): Part | undefined {
    const outdated = parts.filter(
      (part, i) =>
        part.eTag !== "*" &&
        (String(this.get(part.key)?.version) !== part.eTag?.split(".")[0] ||
          parts.slice(0, i).some((one) => this.renews(one.key, part.key))),
    );
    if (!outdated.length) return undefined;
    const isOthers = ({ key, eTag }: Part) =>
      this.get(key)
        ?.isOthers.slice(Number.parseInt(eTag ?? "", 10) + 1)
        .includes(true);
    const refused = outdated.map(({ key, eTag }) => `${key}@${eTag}`);
    // Who has never been told an ETag can't know.
    for (const one of this.isSure && this.renewed !== "all" ? refused : [])
      if (this.refusedETags.has(one)) this.faults.push(`${one} is sent once more`);
    for (const one of refused) this.refusedETags.add(one);
    const isOwn = !parts.some(isOthers) && this.eTags !== "lists";
    if (isOwn && (this.isKnown || this.renewed !== "all")) this.faults.push("a conflict with himself");
    return outdated[0];
  }

  /** Whether a change of the one gives the other a new ETag. */
  private renews(one: string, other: string): boolean {
    const [own, others] = [one, other].map((key) => [key, ...this.ownersOf(key)]);
    const isJoined = this.renewed === "all" && own.at(-1) === others.at(-1);
    return one === other || isJoined || (this.renewed === "owners" && own.includes(other));
  }

  /** Whether a change of the one would have that of the other refused. */
  guards(key: string, other: string): boolean {
    return this.renews(other, key);
  }

  private add(former: string): string {
    if (this.keys.some((key) => this.get(key)?.former === former)) this.faults.push(`${former} is there twice`);
    this.created.push(former);
    const key = this.nextKey();
    this.records.set(key, { former, version: 0, values: { a: "", b: "" }, isOthers: [false] });
    return key;
  }

  private change(part: Part): void {
    const { key, changes } = part;
    const [{ what }] = changes;
    this.onChange?.(part);
    if (what === "call") {
      this.release(false);
    } else if (what === "deletion") {
      if (!this.has(key)) this.faults.push(`${key} is deleted twice`);
      this.delete(key, false);
    } else {
      const edits = changes.filter((change) => change.what === "edit");
      this.write(key, Object.fromEntries(edits.map(({ path, value }) => [path, value])), false);
    }
  }

  /** With an order go its items. */
  private delete(key: string, isOthers: boolean): void {
    this.touch(key, isOthers);
    this.records.delete(key);
    if (key === "order") for (const one of this.keys) if (this.ownersOf(one).length) this.records.delete(one);
  }

  private nextKey(): string {
    return `item(${++this.itemCount})`;
  }

  private write(key: string, values: Values, isOthers: boolean): void {
    const present = this.get(key)?.values ?? {};
    for (const [field, value] of Object.entries(values)) {
      if (present[field] === value) this.faults.push(`${key}/${field} = ${value} is written twice`);
      this.written.add(`${key}/${field} = ${value}`);
    }
    Object.assign(present, values);
    if (this.fillsIn && "a" in values && !("b" in values) && !present.b?.startsWith("c"))
      present.b = isOthers ? values.a : `f${values.a}`;
    this.touch(key, isOthers);
  }

  private touch(key: string, isOthers: boolean): void {
    if (!this.has(key)) return;
    // Not only items may bring another one: an order may have a discount.
    if (!this.moved.has(key)) this.workOut(TOTAL, "t", isOthers);
    for (const record of this.keys.filter((one) => this.renews(key, one)).map((one) => this.get(one)))
      if (record) record.version = record.isOthers.push(isOthers) - 1;
  }

  private workOut(field: string, letter: string, isOthers: boolean): void {
    const history = this.history[`order/${field}`];
    const value = `${letter}${history.length}`;
    history.push({ value, isOthers });
    Object.assign(this.get("order")?.values ?? {}, { [field]: value });
  }
}
