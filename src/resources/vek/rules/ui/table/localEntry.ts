// What spreadsheets copy is written as in the user's own language. Rules have one way for numbers, and one for days.
import DateFormat from "vek/ui/core/format/DateFormat";
import mayBeThousands from "vek/ui/core/format/mayBeThousands";
import NumberFormat from "vek/ui/core/format/NumberFormat";
import tidyNumber from "vek/ui/core/format/tidyNumber";
import usualWidth from "vek/ui/core/format/usualWidth";
import numberSamples from "../numberSamples";

/** "12,500" is twelve and a half to some, and a thousand times that to others. */
const WITH_THREE_DIGITS = /^\D*[1-9]\d{0,2}([.,])\d{3}\D*$/;

/** As "2027年4月1日" has them, where others have points. */
const DAY_SIGNS = /[年月日년월일]/g;

/** Numbers by the sign before their decimals. */
const FORMS: Record<string, RegExp> = {
  ",": /^[+-]?(?:\d+|[1-9]\d{0,2}([. '])\d{3}(?:\1\d{3})*)(?:,\d+)?$/,
  ".": /^[+-]?(?:\d+|[1-9]\d{0,2}([, '])\d{3}(?:\1\d{3})*)(?:\.\d+)?$/,
};

/** As spreadsheets write them, each in its own language. */
const BOOLEANS = {
  true: /^(wahr|vrai|vero|verdadero|verdadeiro|prawda|pravda|igaz|sann|истина)$/iu,
  false: /^(falsch|faux|falso|fałsz|nepravda|hamis|usann|ложь)$/iu,
};

const localEntry = {
  /**
   * The sign before the decimals of copied numbers. A spreadsheet has one for all, so "12,50" also tells what "1.250" means.
   * @returns Nothing if no number shows it, or if they disagree.
   */
  findDecimalSign(texts: string[]): string | undefined {
    const formsOf = (text: string) => Object.keys(FORMS).filter((sign) => FORMS[sign].test(tidyNumber(text)));
    const signs = new Set(texts.map(formsOf).flatMap((forms) => (forms.length === 1 ? forms : [])));
    return signs.size === 1 ? [...signs][0] : undefined;
  },

  /** A copied number as a rule has it; any other text as it is. */
  withPoint(text: string, decimalSign: string): string {
    const tidied = tidyNumber(text);
    if (!FORMS[decimalSign].test(tidied)) return text;
    const [whole, decimals = ""] = tidied.split(decimalSign);
    return [whole.replace(/[+., ']/g, ""), decimals.replace(/0+$/, "")].filter(Boolean).join(".");
  },

  /** As a rule has it; nothing for a text that is no number, or could be two. */
  toNumber(text: string): string | undefined {
    const digits = NumberFormat.getFloatInstance({ parseAsString: true }).parse(text);
    // Spreadsheets round what they show with an exponent.
    if (typeof digits !== "string" || /e/i.test(text)) return undefined;
    const sign = WITH_THREE_DIGITS.exec(text)?.[1];
    const samples = numberSamples();
    const isGroup = samples.some((sample) => sample.startsWith(`100${sign}`));
    const isDecimal = samples.some((sample) => sample.endsWith(`${sign}5`));
    if (sign && isGroup && isDecimal) return undefined;
    // With all its decimals the user is told what else it could mean.
    return mayBeThousands(text, digits) ? Number(digits).toFixed(3) : digits;
  },

  toBoolean: (text: string): string | undefined => Object.entries(BOOLEANS).find(([, words]) => words.test(text))?.[0],

  /** Whether a text has the parts of a day, and no time beside it. */
  isDay(text: string): boolean {
    const plain = usualWidth(text).replace(DAY_SIGNS, " ");
    return /\d/.test(plain) && !plain.includes(":") && plain.match(/\d+|\p{L}+/gu)?.length === 3;
  },

  /** The literal for a day; nothing if there is none in the text. */
  toDay(text: string): string | undefined {
    const date = DateFormat.getDateInstance().parse(text);
    if (!date) return undefined;
    const [day, month] = [date.getDate(), date.getMonth() + 1].map((number) => `${number}`.padStart(2, "0"));
    return `'${day}.${month}.${date.getFullYear()}'`;
  },
};

export default localEntry;
