import currencyDigits from "vek/ui/core/format/currencyDigits";
import DateFormat, { type DateFormatOptions } from "vek/ui/core/format/DateFormat";
import findCurrency from "vek/ui/core/format/findCurrency";
import NumberFormat from "vek/ui/core/format/NumberFormat";
import splitNumber from "vek/ui/core/format/splitNumber";
import LocaleData from "vek/ui/core/LocaleData";

/** What a spreadsheet calculates with, and one of the formats that it knows by itself. */
export interface SheetValue {
  value: number;
  format: string;
  currency?: string;
}

const DAYS: DateFormatOptions[] = [{}, { format: "yMd" }, { style: "long" }, { pattern: "yyyy-MM-dd" }];
const MOMENTS: DateFormatOptions[] = [{}, { style: "medium/short" }];
const DAY = 86_400_000;
/** Spreadsheets count days from here. */
const FIRST_DAY = Date.UTC(1899, 11, 30);

/** With the year in full: "01.02.03" may be a chapter. */
const DATED = /^(?=.{8,40}$)(?=.*\d{4}).*\d\D+\d/su;
const PRICED = /^[^\d]{0,8}\d[\d\s.,'’]*[^\d]{0,8}$/su;

/** Reads the days and amounts among a table's texts. Only what is written just as such counts. */
export default class SheetValues {
  private readonly dates = [
    ...DAYS.map((options) => ({ form: DateFormat.getDateInstance({ ...options, UTC: true }), format: "YYYY-MM-DD" })),
    ...MOMENTS.map((options) => ({
      form: DateFormat.getDateTimeInstance({ ...options, UTC: true }),
      format: "YYYY-MM-DD HH:MM:SS",
    })),
  ];
  private readonly numbers = NumberFormat.getFloatInstance();
  /** By what stands beside the amounts. */
  private readonly currencies = new Map<string, string | undefined>();

  read(text: string): SheetValue | undefined {
    return (
      (DATED.test(text) ? this.readDate(text) : undefined) ?? (PRICED.test(text) ? this.readPrice(text) : undefined)
    );
  }

  private readDate(text: string): SheetValue | undefined {
    for (const { form, format } of this.dates) {
      const date = form.readWritten(text);
      if (date) return { value: (date.getTime() - FIRST_DAY) / DAY, format };
    }
    return undefined;
  }

  /** With all its decimals, since "TOP 10" are no Tongan dollars. */
  private readPrice(text: string): SheetValue | undefined {
    const { number, before, after } = splitNumber(text);
    const currency = this.currencyOf(before || after);
    if (!currency || (before && after)) return undefined;
    const digits = currencyDigits.most(currency);
    const value = Number(this.numbers.parse(number));
    const hasAll = !digits || new RegExp(`[.,]\\d{${digits}}$`).test(number);
    return hasAll && !Number.isNaN(value) ? { value, format: digits ? "#,##0.00" : "#,##0", currency } : undefined;
  }

  private currencyOf(name: string): string | undefined {
    if (!name) return undefined;
    if (!this.currencies.has(name)) {
      const found = findCurrency(name, { languageTag: LocaleData.getInstance().sLanguageTag });
      this.currencies.set(
        name,
        Intl.supportedValuesOf("currency").find((code) => code === found),
      );
    }
    return this.currencies.get(name);
  }
}
