import type { Setting } from "./dateFields";
import type { DateValues } from "./toDate";
import yearText from "./yearText";

/** What parts the groups of a date: a blank or one sign, with blanks around it. */
const PARTING = /\s*[.,/\\'’·_-]\s*|\s*[\u2010-\u2015\u2212]\s*|\s+/;
const WHOLE = new RegExp(`^\\d+(?:(?:${PARTING.source})\\d+)*\\.?$`);

/** As in "5.-9.12." and "5-9.12." */
const SEVERAL_DAYS = /[-\u2010-\u2015\u2212].*\./;

/** Days that are written with digits alone. An order is a text such as "dMy". */
const digitGroups = {
  /** Nothing for a text that holds anything else. */
  split(text: string): string[] | undefined {
    const trimmed = text.replace(/[\u200e\u200f\u061c]/g, "").trim();
    return WHOLE.test(trimmed) && !SEVERAL_DAYS.test(trimmed) ? trimmed.replace(/\.$/, "").split(PARTING) : undefined;
  },

  /** Cuts digits that nothing parts, such as "010226" or "01022026". */
  cut(digits: string, order: string): string[] {
    const groups = [...order].map((letter) => (letter === "y" ? "(\\d\\d|1[5-9]\\d\\d|[2-9]\\d{3})" : "(\\d\\d)"));
    return new RegExp(`^${groups.join("")}$`).exec(digits)?.slice(1) ?? [];
  },

  /** What the groups tell in this order; nothing if they don't fit it. */
  read(groups: string[], order: string, { calendarType }: Setting): DateValues | undefined {
    if (groups.length !== order.length) return undefined;
    const values: DateValues = {};
    for (const [index, letter] of [...order].entries()) {
      const digits = groups[index];
      if (letter === "y") {
        values.year = yearText.read(digits, calendarType);
        if (values.year === undefined) return undefined;
      } else if (!/^\d\d?$/.test(digits)) return undefined;
      else if (letter === "M") values.month = Number(digits) - 1;
      else values.day = Number(digits);
    }
    return values;
  },
};

export default digitGroups;
