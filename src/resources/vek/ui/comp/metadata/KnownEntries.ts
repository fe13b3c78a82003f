import comparable from "vek/ui/core/format/comparable";
import ParseException from "vek/ui/model/ParseException";
import type { Values } from "vek/ui/model/types";
import getText from "../getText";
import type { Found } from "./ListReader";

export interface Choice {
  /** Tells the entry from the others of its list. */
  key: string;
  text: string;
  /** What users know as its key, if that is another text. */
  shownKey?: string;
  /** What sets it apart from others of its name. */
  details?: string;
}

/** An entry as a service has it. */
export interface ListedValue extends Choice {
  /** The value that it stands for, as a text in no language. */
  value: string;
  name?: string;
  /** What its record gets besides, by property. */
  others?: Values;
}

/** Of entries with the same value. */
const MOST_NAMES = 3;

/** The entries of a value list that have been read so far. */
export default class KnownEntries {
  /** The first answer, or the whole list if that is short. */
  first?: Promise<Found<ListedValue>>;
  hasEnded = false;
  /** Every entry is known. */
  isComplete = false;
  private readonly wholeValues = new Set<string>();
  private readonly byKey = new Map<string, ListedValue>();
  private readonly byValue = new Map<string, Set<ListedValue>>();
  /** By all that a user may type for an entry, in a form that compares. */
  private readonly byText = new Map<string, Set<ListedValue>>();

  /** @param restriction The condition that all of them fit; may be empty. */
  constructor(readonly restriction: string) {}

  note(entry: ListedValue): void {
    const former = this.byKey.get(entry.key);
    if (former) {
      this.byValue.get(former.value)?.delete(former);
      for (const text of textsFor(former)) this.byText.get(text)?.delete(former);
    }
    this.byKey.set(entry.key, entry);
    addTo(this.byValue, entry.value, entry);
    for (const text of textsFor(entry)) addTo(this.byText, text, entry);
  }

  get(key: string): ListedValue | undefined {
    return this.byKey.get(key);
  }

  /** Whether all entries with the value are known. */
  isWhole(value: string): boolean {
    return this.isComplete || this.wholeValues.has(value);
  }

  noteWhole(values: string[]): void {
    for (const value of values) this.wholeValues.add(value);
  }

  /** Several entries can have the same value as long as the record doesn't say which of them are meant. */
  ofValue(value: string): ListedValue[] {
    return [...(this.byValue.get(value) ?? [])];
  }

  /** Nothing for a value without a name, for one that has not been read, and for one that says too little. */
  nameOf(value: string): string | undefined {
    const names = new Set(this.ofValue(value).flatMap(({ name }) => name ?? []));
    return names.size > MOST_NAMES ? undefined : [...names].join(", ") || undefined;
  }

  /** Behind a name that others share stands the key. */
  textOf({ value, name, shownKey = value }: ListedValue): string {
    if (!name) return shownKey;
    const isShared = [...(this.byText.get(comparable(name)) ?? [])].some((other) => other.value !== value);
    return isShared ? `${name} (${shownKey})` : name;
  }

  /** The entry that has this very key, or that a field shows with this text. */
  shownAs(text: string): ListedValue | undefined {
    const withKey = (key: string) =>
      [...(this.byText.get(comparable(key)) ?? [])].filter((entry) => shownKeyOf(entry) === key);
    const [entry, other] = withKey(text);
    if (entry) return other ? undefined : entry;
    return withKey(/\(([^()]*)\)$/.exec(text)?.[1] ?? "").find((one) => this.textOf(one) === text);
  }

  /** The one entry with this key or name. Case and leading zeros count only among several. */
  choose(text: string): ListedValue | undefined {
    const [entry, other] = this.namedBy(text);
    if (other) throw new ParseException(getText("VALUE_AMBIGUOUS"));
    return entry;
  }

  /** The value of all entries with this key or name. */
  chooseValue(text: string): string | undefined {
    const [value, other] = new Set(this.namedBy(text).map((entry) => entry.value));
    if (other !== undefined) throw new ParseException(getText("VALUE_AMBIGUOUS"));
    return value;
  }

  private namedBy(text: string): ListedValue[] {
    const similar = [...(this.byText.get(comparable(text)) ?? [])];
    const alike = similar.length ? similar : [...(this.byText.get(digitsOf(text)) ?? [])];
    const byKey = alike.filter((entry) => shownKeyOf(entry) === text);
    const byName = alike.filter(({ name }) => name === text);
    return [byKey, byName, alike].find((fitting) => fitting.length) ?? [];
  }
}

function addTo(index: Map<string, Set<ListedValue>>, text: string, entry: ListedValue): void {
  const entries = index.get(text);
  if (entries) entries.add(entry);
  else index.set(text, new Set([entry]));
}

const shownKeyOf = ({ value, shownKey = value }: ListedValue): string => shownKey;

/** No text of a user begins like this. */
const digitsOf = (text: string): string => (/^\d+$/.test(text) ? ` ${text.replace(/^0+(?=\d)/, "")}` : "");

function textsFor(entry: ListedValue): Set<string> {
  const key = shownKeyOf(entry);
  return new Set([key, entry.name ?? "", digitsOf(key)].filter(Boolean).map(comparable));
}
