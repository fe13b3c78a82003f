/** A closed set of records that are looked up by key, or by a text that holds one of their fields. */
class Enum<Member extends object = Record<string, string>> {
  readonly v_enums: Member[] = [];
  /** By field: the members that a lookup has passed, under their exact texts. */
  readonly v_lookups: { [Field in keyof Member]?: Map<string, Member> } = {};

  getEnum(): Member[] {
    return this.v_enums;
  }

  forEach(visit: (member: Member) => void): void {
    for (const member of [...this.v_enums]) visit(member);
  }

  addEnum(member: Member): void {
    this.v_enums.push(member);
  }

  getByName(key: string): Member | undefined {
    const found = (this as Record<string, unknown>)[key];
    return this.v_enums.find((member) => member === found);
  }

  /** The last member whose field occurs in the text, in any case: "Timestamp" is declared after "Time" and wins. */
  getByValue(field: keyof Member, value: string | null | undefined): Member | null {
    if (!value) return null;
    const known = this.v_lookups[field]?.get(value);
    if (known) return known;
    const text = value.toLowerCase();
    for (const [name, member] of this.walk(field)) if (text.includes(name.toLowerCase())) return member;
    return null;
  }

  /** Each member's text and a blank, the last member first. */
  getStringByField(field: keyof Member): string {
    return Array.from(this.walk(field), ([name]) => `${name} `).join("");
  }

  *walk(field: keyof Member): Generator<[string, Member]> {
    const passed = new Map<string, Member>();
    this.v_lookups[field] = passed;
    for (const member of this.v_enums.toReversed()) {
      passed.set(String(member[field]), member);
      yield [String(member[field]), member];
    }
  }
}

function defineEnum<Members extends Record<string, object>>(members: Members): Enum<Members[keyof Members]> & Members {
  const enumeration = Object.assign(new Enum<Members[keyof Members]>(), members);
  for (const member of Object.values(members)) enumeration.addEnum(member as Members[keyof Members]);
  return enumeration;
}

/** A data type by its name, and the type that the grammar takes it for. */
const type = (string: string, value = string) => ({ string, value });

const SIMPLE_SELECTION_VALUE_TYPE = defineEnum({
  COLLECTION: type("Collection"),
  STRING: type("String"),
  UNICODE: type("UnicodeString", "String"),
  INTEGER: type("Number"),
  TIME: type("Time"),
  TIMESTAMP: type("Timestamp"),
  DATE: type("Date"),
  BOOLEAN: type("Boolean"),
  UUID: type("Uuid", "String"),
  TIMESPAN: type("TimeSpan"),
  DECIMAL: type("Decimal", "Number"),
  BIGNUMBER: type("BigNumber", "Number"),
  STRING_COLLECTION: type("StringCollection", "String"),
  UNICODE_COLLECTION: type("UnicodeStringCollection", "String"),
  INTEGER_COLLECTION: type("NumberCollection", "Number"),
  TIME_COLLECTION: type("TimeCollection", "Time"),
  TIMESTAMP_COLLECTION: type("TimestampCollection", "Timestamp"),
  DATE_COLLECTION: type("DateCollection", "Date"),
  BOOLEAN_COLLECTION: type("BooleanCollection", "Boolean"),
  UUID_COLLECTION: type("UuidCollection", "String"),
  TIMESPAN_COLLECTION: type("TimeSpanCollection", "TimeSpan"),
  DECIMAL_COLLECTION: type("DecimalCollection", "Number"),
  BIGNUMBER_COLLECTION: type("BigNumberCollection", "Number"),
  NULL: type("Null"),
});

export default { lib: { Enum, defineEnum, SIMPLE_SELECTION_VALUE_TYPE } };
