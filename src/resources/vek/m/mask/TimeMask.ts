import DateFormat from "vek/ui/core/format/DateFormat";
import latinDigits from "vek/ui/core/format/latinDigits";
import narrowSigns from "vek/ui/core/format/narrowSigns";
import splitPattern from "vek/ui/core/format/splitPattern";
import withoutTimeWords from "vek/ui/core/format/withoutTimeWords";
import type Locale from "vek/ui/core/Locale";
import LocaleData from "vek/ui/core/LocaleData";
import MaskedText, { type Slot } from "./MaskedText";

interface Field {
  letter: string;
  start: number;
  length: number;
}

/** A time in a longer text, with the words beside it, which may name the half of the day. A time stamp is another zone's. */
const CLOCK = /(\p{L}+\.?\s*)?(?<!\dT|[\d:])(\d{1,2}(?::\d\d){1,2})(?!\d)(\s*[\p{L}.]+)?/u;
const PART = /^[^\p{L}\d]?\d{1,6}[^\p{L}\d]?$|^\d+:\d*$/u;
const MARKS_OF_DIRECTION = /[\u200e\u200f\u061c]/g;
/** "14.30.00" is none. */
const DOTTED_DATE = /^\d+\.(0?\d|1[0-2])\.\d/;
const DOTTED_TIME = /^(\d\d?)\.(\d\d)\.(\d\d)\b/;
/** What people type for the halves of the day in every language. */
const COMMON_NAMES = [
  ["a", "am"],
  ["p", "pm"],
];

const GREATEST: Record<string, number> = { H: 23, k: 24, h: 12, K: 11, m: 59, s: 59 };

/** The mask of a time pattern. Digits alone fill it: "930" is half past nine, "1415" a quarter past two PM. */
export default class TimeMask extends MaskedText {
  private readonly fields: Field[];
  private readonly periods: string[];
  private readonly locale?: Locale;
  /** What each half of the day is called. */
  private readonly names: string[][];
  /** The letters of such a name that have been typed so far. */
  private word = "";
  /** On a clock of 24 hours: the half that was typed before its hours, and the hours that were typed before their half. */
  private awaitedHalf?: number;
  private typedHours?: number;
  /** Whether a sign was typed behind the hours: "24:30" is no time, but "245" is a quarter to three. */
  private areHoursEnded = false;

  /** None for a pattern that holds more than the time of day. */
  static create(pattern: string, placeholder: string, locale?: Locale): TimeMask | undefined {
    const periods = LocaleData.getInstance(locale).getDayPeriods("abbreviated");
    const slots: Slot[] = [];
    const fields: Field[] = [];
    for (const part of splitPattern(pattern)) {
      if ("text" in part) slots.push(...part.text.replace(/\s/g, " "));
      else if (part.letter in GREATEST || (part.letter === "a" && part.count < 4)) {
        const isPeriod = part.letter === "a";
        const length = isPeriod ? Math.max(...periods.map((name) => name.length)) : 2;
        fields.push({ letter: part.letter, start: slots.length, length });
        slots.push(...Array<Slot>(length).fill(isPeriod ? /\D/ : /\d/));
      } else return undefined;
    }
    return new TimeMask(slots, placeholder, { fields, periods, locale });
  }

  private constructor(
    slots: Slot[],
    placeholder: string,
    parts: { fields: Field[]; periods: string[]; locale?: Locale },
  ) {
    super(slots, placeholder);
    ({ fields: this.fields, periods: this.periods, locale: this.locale } = parts);
    const localeData = LocaleData.getInstance(this.locale);
    const lists = (["abbreviated", "wide"] as const).map((width) => localeData.getDayPeriods(width).map(plain));
    this.names = [0, 1].map((half) => lists.map((names) => names[half]));
  }

  /** The time as the mask holds it, with two digits for each number. */
  format(date: Date): string {
    for (const field of this.fields) {
      this.write(field, DateFormat.getTimeInstance({ pattern: field.letter }, this.locale).format(date));
    }
    return this.toString();
  }

  /** The text with what may be left out after the hours. */
  complete(): string {
    const hours = this.find("HhKk");
    // "14:3" may be three minutes past, or half past that was left too soon.
    const isHalfTyped = ({ letter, start }: Field) =>
      "ms".includes(letter) && this.entered[start] && !this.entered[start + 1];
    if ((hours && !this.read(hours)) || this.fields.some(isHalfTyped)) return this.toString();
    this.settleHours();
    for (const field of this.fields) {
      const text = this.read(field);
      const byClock = this.periods[hours && this.read(hours) === "12" ? 1 : 0];
      if (field.letter !== "a") this.write(field, text);
      else this.write(field, text ? (this.periods.find((name) => name.startsWith(text.trim())) ?? text) : byClock);
    }
    if (hours && this.read(hours) === "24") this.showEndOfDay(hours);
    return this.toString();
  }

  /** As midnight; what lies behind it stays, and is no time. */
  private showEndOfDay(hours: Field): void {
    const period = this.find("a");
    if (this.fields.some((field) => "ms".includes(field.letter) && Number(this.read(field)))) return;
    this.write(hours, { h: "12", k: "24" }[hours.letter] ?? "0");
    if (period) this.write(period, this.periods[0]);
  }

  /** What is pasted may be no time at all, and then stays as it is: "31.12." is not one minute past three. */
  protected replace(start: number, end: number, text: string): number | undefined {
    if ([...text].length < 2) return this.enter(start, end, text).caret;
    const tidied = narrowSigns(latinDigits(text)).replace(MARKS_OF_DIRECTION, "").trim();
    const time = withoutTimeWords(tidied, LocaleData.getInstance(this.locale));
    const isPeriod = this.periods.some((name) => plain(name) === plain(tidied));
    if (isPeriod || tidied.includes(this.placeholder) || PART.test(time)) return this.enter(start, end, time).caret;
    const date = this.findTime(tidied, time);
    this.entered.fill("");
    if (!date) return undefined;
    this.format(date);
    return this.slots.length;
  }

  private findTime(text: string, time: string): Date | undefined {
    // Two cells of a table may hold two times.
    if (text.includes("\t")) return undefined;
    const localeData = LocaleData.getInstance(this.locale);
    const format = DateFormat.getTimeInstance({ strictParsing: true }, this.locale);
    const [, first = "", clock = "", last = ""] = CLOCK.exec(text) ?? [];
    const [before, after] = [first, last].map((word) => withoutTimeWords(word, localeData));
    const whole = DOTTED_DATE.test(text) && !this.find("s") ? "" : time.replace(DOTTED_TIME, "$1:$2:$3");
    // Another language's "下午" says that 2:30 is in the afternoon.
    const hours = Number.parseInt(clock, 10);
    const bare = (before || after) && hours >= 1 && hours <= 12 ? "" : clock;
    const parts = [whole, before && before + clock, after && clock + after, bare];
    return parts.map((part) => format.parse(part)).find((date) => date !== null);
  }

  load(text: string): boolean {
    this.forgetHalf();
    return super.load(text);
  }

  follow(edited: string, caret: number, edit: { data?: string | null; inputType?: string }): number | undefined {
    if (edit.inputType?.startsWith("delete")) this.forgetHalf();
    return super.follow(edited, caret, edit);
  }

  private forgetHalf(): void {
    this.word = "";
    this.awaitedHalf = this.typedHours = undefined;
  }

  protected pass(position: number): number {
    this.areHoursEnded = true;
    return super.pass(position);
  }

  protected put(position: number, typed: string): number {
    const character = latinDigits(typed);
    const field = this.fields.find(({ start, length }) => position >= start && position < start + length);
    const isDigit = /\d/.test(character);
    if (!field) {
      if (!isDigit) this.putPeriod(character);
      return position;
    }
    const end = field.start + field.length;
    if (field.letter === "a" && isDigit)
      return end < this.slots.length ? this.put(this.nextOpen(end), character) : position;
    if (isDigit) return this.putDigit(field, position, character);

    if (field.letter === "a") return this.putPeriod(character) ? end : position;
    // Any other sign ends a number of one digit.
    this.areHoursEnded = true;
    const isBegun = position > field.start && this.entered[field.start] !== "";
    if (isBegun) this.write(field, this.entered[field.start]);
    if (isBegun && "Hk".includes(field.letter)) this.settleHours();
    this.putPeriod(character, position === this.find("Hk")?.start);
    return isBegun ? end : position;
  }

  /** With the day's halves, hours can be typed as on a clock of 24. */
  private greatestOf({ letter }: Field): number {
    return "hK".includes(letter) && this.find("a") ? GREATEST.H : GREATEST[letter];
  }

  private putDigit(field: Field, position: number, digit: string): number {
    const end = this.enterDigit(field, position, digit);
    this.word = "";
    this.typedHours = undefined;
    if (end === field.start + field.length) this.settleHours();
    return end;
  }

  private enterDigit(field: Field, position: number, digit: string): number {
    const period = "hK".includes(field.letter) ? this.find("a") : undefined;
    const greatest = this.greatestOf(field);
    const hours = this.find("HhKk");
    if (field === hours) this.areHoursEnded = false;
    if (position === field.start) {
      const number = hours && field.letter === "m" && !this.areHoursEnded ? this.read(hours) : "";
      if (hours && Number(number) > this.greatestOf(hours) && number + digit !== "240") {
        // No such hour: its second digit began the minutes.
        this.areHoursEnded = true;
        this.write(hours, number[0]);
        return this.put(this.nextOpen(this.put(field.start, number[1])), digit);
      }
      return Number(digit) * 10 > greatest ? this.write(field, digit) : super.put(position, digit);
    }
    const number = Number(this.entered[field.start] + digit);
    if (period && (number > GREATEST[field.letter] || number === 0) && number <= greatest) {
      this.write(period, this.periods[number ? 1 : 0]);
      return this.write(field, String(number % 12 || (field.letter === "h" ? 12 : 0)));
    }
    return this.write(field, String(number));
  }

  /** Follows the word for the half of the day. @returns Whether the mask has a place for it. */
  private putPeriod(character: string, isBeforeHours = false): boolean {
    const letter = plain(character);
    if (!letter) return false;
    const longer = this.word + letter;
    const isGoingOn = [...this.names, ...COMMON_NAMES].flat().some((name) => name.startsWith(longer));
    this.word = isGoingOn ? longer : letter;
    const half = this.halfOf(this.word);
    if (half === undefined) return false;
    const field = this.find("a");
    if (field) this.write(field, this.periods[half]);
    else if (isBeforeHours) this.awaitedHalf = half;
    else this.moveToHalf(half);
    return field !== undefined;
  }

  /** The half whose name this is, or begins. A letter that only one of them has tells as well, as in Korean. */
  private halfOf(word: string): number | undefined {
    const [[morning], [afternoon]] = this.names.map(([name]) => [[...name]]);
    const place = morning.findIndex((letter, index) => letter !== afternoon[index]);
    const tests = [
      (half: number) => this.names[half].includes(word),
      (half: number) => this.names[half].some((name) => name.startsWith(word)),
      (half: number) => COMMON_NAMES[half].includes(word),
      (half: number) => [morning, afternoon][half][place] === word,
    ];
    return tests.map((test) => [0, 1].filter(test)).find(({ length }) => length === 1)?.[0];
  }

  /** Where the mask counts 24 hours, "2:30 pm" is half past fourteen. */
  private moveToHalf(half: number): void {
    const hours = this.find("Hk");
    if (!hours || !this.read(hours)) return;
    // Of a longer word the first letter may have meant the other half.
    this.typedHours ??= Number(this.read(hours));
    if (this.typedHours >= 1 && this.typedHours <= 12) this.write(hours, String((this.typedHours % 12) + 12 * half));
  }

  private settleHours(): void {
    const hours = this.find("Hk");
    const number = hours ? Number(this.read(hours)) : 0;
    if (this.awaitedHalf === undefined || number < 1 || number > 12) return;
    this.moveToHalf(this.awaitedHalf);
    this.awaitedHalf = undefined;
  }

  private find(letters: string): Field | undefined {
    return this.fields.find(({ letter }) => letters.includes(letter));
  }

  private read({ start, length }: Field): string {
    return this.entered.slice(start, start + length).join("");
  }

  /** @returns The field's end. */
  private write({ letter, start, length }: Field, text: string): number {
    this.entered.splice(start, length, ...(letter === "a" ? text.padEnd(length) : text.padStart(length, "0")));
    return start + length;
  }
}

/** A word without what is written differently, or left out. */
const plain = (word: string): string => word.toLowerCase().replace(/[^\p{L}\p{M}]/gu, "");
