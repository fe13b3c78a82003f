import type { Setting } from "./dateFields";
import type { PatternPart } from "./datePattern";
import digitGroups from "./digitGroups";
import orderOf from "./orderOf";
import splitPattern from "./splitPattern";
import type { DateValues } from "./toDate";

const SIGNS = /[./-]/g;

/** Reads days that are typed in digits alone. Who has written them decides on their order, and that isn't always known. */
export default class TypedDigits {
  private readonly setting: Setting;
  /** The letters of the field's pattern that name a day: "y", "M" and "d", or some of them. */
  private readonly fields: string;
  /** The order of a field that an app has given a pattern in digits. */
  private readonly ownOrder?: string;
  /** What parts the digits in such a pattern. */
  private readonly ownSigns: string;
  private readonly hasShortYear: boolean;
  /** Of the locale's styles, the short one first. */
  private readonly localOrders: string[];
  /** What parts the digits in the short one. */
  private readonly shortSigns: string;

  /** @param isGiven Whether the pattern is an app's, in digits. */
  constructor(pattern: PatternPart[], setting: Setting, isGiven: boolean, dayPatterns: string[]) {
    this.setting = setting;
    this.fields = orderOf(pattern);
    this.ownOrder = isGiven ? this.fields : undefined;
    this.ownSigns = signsOf(pattern);
    this.hasShortYear = pattern.some((part) => "letter" in part && part.letter === "y" && part.count === 2);
    this.localOrders = dayPatterns.map((dayPattern) => orderOf(splitPattern(dayPattern)));
    this.shortSigns = signsOf(splitPattern(dayPatterns[0]));
  }

  /** Whether a text such as "14-01-27" fits a pattern that begins with the year, though most would mean the day. */
  isYearUnclear(text: string): boolean {
    const isYearFirst = this.ownOrder?.startsWith("y") && !this.hasShortYear;
    return Boolean(isYearFirst) && !this.localOrders[0].startsWith("y") && /^\s*\d\d?\D/.test(text);
  }

  /** All that the digits may mean; some of it need not exist. */
  read(text: string): (DateValues | undefined)[] {
    const groups = digitGroups.split(text);
    if (!groups) return [];
    if (groups.length === 1 && this.fields.length > 1) return this.readUnparted(groups[0]);
    if (groups[0].length === 4) return [digitGroups.read(groups, only(this.fields, "yMd"), this.setting)];
    const isYearless = groups.length === 2 && this.fields.length === 3;
    const orders = isYearless ? this.getYearlessOrders(text) : this.getOrders(text);
    return orders.map((order) => digitGroups.read(groups, only(this.fields, order), this.setting));
  }

  /** Who types so few keys follows the field, unless that begins with the year. */
  private readUnparted(digits: string): (DateValues | undefined)[] {
    const local = only(this.fields, this.localOrders[0]);
    const { ownOrder = local } = this;
    const others = [digits.length === 8 ? "yMd" : [], ownOrder.startsWith("y") ? local : []].flat();
    return [ownOrder, ...others].map((order) => digitGroups.read(digitGroups.cut(digits, order), order, this.setting));
  }

  private getOrders(text: string): string[] {
    const { ownOrder, localOrders } = this;
    const isOwnForm = this.hasOwnSigns(text);
    if (ownOrder && isOwnForm && !ownOrder.startsWith("y")) return [ownOrder];
    const orders = [ownOrder ?? [], ...localOrders].flat();
    // Two digits in front are the day wherever people also write it first.
    const withYearLast = orders.filter((order) => order.endsWith("y"));
    if (!withYearLast.length) return orders;
    const isYearShort = !/\d{4}\s*$/.test(text);
    const others = ownOrder && isYearShort ? (isOwnForm ? [ownOrder, "dMy"] : [localOrders[0]]) : [];
    return [...withYearLast, ...others, ...this.getDotted(text, withYearLast[0])];
  }

  private getYearlessOrders(text: string): string[] {
    const { localeData, calendarType } = this.setting;
    const pattern = splitPattern(localeData.getCustomDateTimePattern("Md", calendarType));
    const local = orderOf(pattern);
    const own = only("Md", this.ownOrder ?? local);
    const isOwnForm = this.hasOwnSigns(text);
    // Who usually begins with the year has the month before the day.
    const dotted = this.localOrders.every((order) => order.startsWith("y")) ? [] : this.getDotted(text, own);
    const isLocalForm = hasOnly(signsOf(pattern), text);
    // "05-07" may be the end of a Swedish "2027-05-07", though "5/7" is in July.
    const short = !isLocalForm && hasOnly(this.shortSigns, text) ? only("Md", this.localOrders[0]) : own;
    // Without the year, few see that the field has the month first.
    if (!this.ownOrder?.startsWith("y")) return isOwnForm ? [own] : [own, local, short, ...dotted];
    // "4.1." is how Germans write 4 January, also beside "2027-01-04".
    if (!isOwnForm && isLocalForm) return [local];
    return [own, local, ...dotted];
  }

  private hasOwnSigns(text: string): boolean {
    return this.ownOrder !== undefined && hasOnly(this.ownSigns, text);
  }

  /** With dots nearly everybody writes the day first, also where the month usually is. */
  private getDotted(text: string, order: string): string[] {
    return text.includes(".") && order.startsWith("Md") ? [order.replace("Md", "dM")] : [];
  }
}

const signsOf = (pattern: PatternPart[]) => pattern.map((part) => ("text" in part ? part.text : "")).join("");

/** Whether there are signs between the digits, and no others than these. */
const hasOnly = (signs: string, text: string) => Boolean(text.match(SIGNS)?.every((sign) => signs.includes(sign)));

const only = (wanted: string, order: string) => [...order].filter((letter) => wanted.includes(letter)).join("");
