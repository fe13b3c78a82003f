const BREAK = /\r\n|\r|\n/g;
/** In the field, each is one character. */
const PART = /\r\n|./gs;

/** A text of several lines in a field that has but one. Browsers would join its lines without a gap. */
const oneLine = {
  show: (text: string): string => text.replace(BREAK, " "),

  /** What somebody has made of the former text, whose line breaks stay before and behind that. */
  read(typed: string, former: string): string {
    if (former.search(BREAK) < 0) return typed;
    const parts = former.match(PART) ?? [];
    const shown = oneLine.show(former);
    const most = Math.min(shown.length, typed.length);
    let start = 0;
    while (start < most && shown[start] === typed[start]) start++;
    let end = 0;
    while (end < most - start && shown.at(-1 - end) === typed.at(-1 - end)) end++;
    const kept = [parts.slice(0, start), parts.slice(parts.length - end)].map((part) => part.join(""));
    return kept[0] + typed.slice(start, typed.length - end) + kept[1];
  },
};

export default oneLine;
