import ComboBox from "vek/m/ComboBox";
import DatePicker from "vek/m/DatePicker";
import DateRangeSelection from "vek/m/DateRangeSelection";
import type InputBase from "vek/m/InputBase";
import MultiComboBox from "vek/m/MultiComboBox";
import MultiInput from "vek/m/MultiInput";
import Token from "vek/m/Token";
import findNamed from "vek/ui/core/format/findNamed";
import type Item from "vek/ui/core/Item";
import type { Range } from "vek/ui/generic/app/navigation/service/SelectionVariant";
import ParseException from "vek/ui/model/ParseException";
import ValidateException from "vek/ui/model/ValidateException";
import type { ControlEvent } from "vek.util.events";
import getText from "../getText";
import dateExample from "../metadata/dateExample";
import type { Description } from "../metadata/describeProperty";
import type { ListedValue } from "../metadata/KnownEntries";
import type { Found } from "../metadata/ListReader";
import plainText from "../metadata/plainText";
import type ValueSource from "../metadata/ValueSource";
import valueHelp, { type Choices } from "../metadata/valueHelp";
import dayRange from "./dayRange";
import ranges from "./ranges";

export interface FilterEditor {
  control: InputBase;
  show(list: Range[]): void;
  /** Takes in what is half typed. */
  commit?(): void;
  /** The value list has other entries now. */
  reload?(): void;
  /** Other conditions take the place of what is still being looked up. */
  forget?(): void;
}

/** The field that an editor works for. */
export interface Client {
  id: string;
  description: Description;
  isSingle: boolean;
  source?: ValueSource;
  getRanges(): Range[];
  textOf(range: Range): string;
  onChange(list: Range[]): void;
  /** The field holds a text that is no condition; nothing once that is over. */
  onRefusal(message?: string): void;
  /** Gives whether the field's conditions are still the user's, and have not been set anew from outside. */
  remember(): () => boolean;
  /** What has been entered is understood only once this has ended. */
  onWait(answer: Promise<unknown>): void;
  /** The texts of the value list have come. */
  onTexts(): void;
}

export type CreateEditor = (client: Client) => FilterEditor;

/** The most comfortable editor that can show the ranges. Tokens can show all. */
export default function editorFor(client: Client, list: Range[]): CreateEditor {
  const { description, source, isSingle } = client;
  const { kind } = description;
  const [first, second] = list;
  if (source?.isFixed || kind === "boolean") {
    const takesOne = isSingle || kind === "boolean";
    // A choice of several shows only what its list has: another value would filter unseen.
    const canShow = takesOne ? !second : !list.some(({ Low }) => source?.lacks(Low));
    if (list.every(ranges.isSingleValue) && canShow) return takesOne ? oneChoice : severalChoices;
  } else if ((kind === "date" || kind === "dateTime") && !second) {
    const isDay = kind === "date" && (!first || ranges.isSingleValue(first));
    if (isDay && isSingle) return day;
    if (isDay || !first || isWholeDays(first, client)) return days;
  }
  return tokens;
}

function tokens(client: Client): FilterEditor {
  const { description, source, isSingle } = client;
  const control = new MultiInput(client.id, { width: "100%", showValueHelp: Boolean(source), showSuggestion: false });
  const tokenOf = (range: Range) => new Token().setKey(JSON.stringify(range)).setText(client.textOf(range));
  const show = (list: Range[]) => {
    control.destroyTokens();
    for (const range of list) control.addToken(tokenOf(range));
  };
  const take = (list: Range[]) => {
    const kept = isSingle ? list.slice(-1) : list;
    if (kept.length < list.length) show(kept);
    client.onChange(kept);
  };

  // Of a pasted list, some texts can be refused and others taken.
  let refusal: string | undefined;
  const refuse = (error: Error) => {
    if (!(error instanceof ParseException || error instanceof ValidateException)) throw error;
    refusal = error.message;
    client.onRefusal(refusal);
    return null;
  };
  // Of a single value the one entered last counts, whichever is understood first.
  let [lastEntered, lastTaken] = [0, 0];
  const accept = (list: Range[], turn: number) => {
    const isUsable = list.every((range) => ranges.isUsable(range, description));
    if (!isUsable) throw new ParseException(getText("FILTER_NOT_POSSIBLE"));
    if (isSingle && !(list.length === 1 && list.every(ranges.isSingleValue))) {
      throw new ParseException(getText("FILTER_ONE_VALUE"));
    }
    const [later] = isSingle && turn < lastTaken ? client.getRanges() : [];
    lastTaken = Math.max(lastTaken, turn);
    const tokens = (later ? [later] : list).map(tokenOf);
    const known = control.getTokens().map((token) => token.getKey());
    for (const token of tokens.slice(0, -1)) if (!known.includes(token.getKey())) control.addToken(token);
    return tokens.at(-1) as Token;
  };
  control.addValidator(({ text, token }) => {
    const turn = ++lastEntered;
    client.onRefusal();
    try {
      const list = token ? [ranges.of("EQ", token.getKey())] : understand(text, client);
      if (!(list instanceof Promise)) return accept(list, turn);
      const isWanted = client.remember();
      const answer = list
        .then((found) => (isWanted() ? accept(found, turn) : null))
        .catch((error) => (isWanted() ? refuse(error) : null));
      client.onWait(answer);
      return answer;
    } catch (error) {
      return refuse(error as Error);
    }
  });
  const commit = () => {
    if (control.getValue().trim()) control._validateCurrentText(true);
    else client.onRefusal();
  };
  control.attachTokenUpdate(() => {
    const isRefused = control.getValueState() === "Error" && control.getValue().trim();
    take(control.getTokens().map((token) => JSON.parse(token.getKey())));
    // Whatever becomes of the tokens, the text beside them is still none.
    if (isRefused) client.onRefusal(refusal);
  });
  control.attachLiveChange(() => client.onRefusal());
  control.attachEvent("_textsRefused", () => client.onRefusal(refusal));

  if (source) {
    valueHelp.suggest(control, choicesOf(client));
    // A typed text is looked up in the whole list, and not among the suggestions.
    control._getSuggestionItem = () => undefined;
    control.attachValueHelpRequest(() => {
      const chosen = client.getRanges().flatMap((range) => (ranges.isSingleValue(range) ? range.Low : []));
      valueHelp.open(control, choicesOf(client), {
        title: description.label,
        chosen: isSingle ? undefined : chosen,
        showKeys: true,
        onConfirm(keys) {
          // Also what was typed before, and has been understood only meanwhile.
          const isOther = (range: Range) => !(ranges.isSingleValue(range) && [...chosen, ...keys].includes(range.Low));
          const others = isSingle ? [] : client.getRanges().filter(isOther);
          const list = [...keys.map((key) => ranges.of("EQ", key)), ...others];
          control.setValue("");
          lastTaken = ++lastEntered;
          show(list);
          take(list);
        },
      });
    });
  }
  return { control, show, commit, forget: () => control._oEntry.forget() };
}

/** A text can name an entry of the value list, also behind an operator, or several by a pattern. */
function understand(text: string, { source, description }: Client): Range[] | Promise<Range[]> {
  if (!source) return [ranges.parse(text, description)];
  const typed = ranges.split(text, description);
  if (ranges.isEmpty(typed)) return [ranges.parse(typed, description)];
  const isEntry = typed.Option === "EQ" || typed.Option === "NE";
  // A name can look like a condition itself.
  const excluded = typed.Sign === "E" ? text.trim().slice(1) : "";
  const parts = typed.Option === "CP" ? [text, excluded] : [text, excluded, ...typed.texts];
  const toRanges = ([whole, other, ...values]: (string | undefined)[]): Range[] | Promise<Range[]> => {
    if (whole !== undefined) return [ranges.of("EQ", whole)];
    if (other !== undefined) return [ranges.of("EQ", other, null, "E")];
    if (typed.Option === "CP" && source.hasNames) {
      const toRange = (value: string) => ranges.of("EQ", value, null, typed.Sign);
      return source
        .valuesLike(typed.texts[0])
        .then((fitting) => (fitting.length ? fitting.map(toRange) : [ranges.parse(typed, description)]));
    }
    if (isEntry && source.hasNames && values.includes(undefined)) throw new ParseException(getText("CHOOSE_FROM_LIST"));
    return [ranges.parse(typed, description, values)];
  };
  const values = parts.map((part) => (part ? source.understandValue(part) : undefined));
  const isLate = values.some((value) => value instanceof Promise);
  return isLate ? Promise.all(values).then(toRanges) : toRanges(values as (string | undefined)[]);
}

/** A condition is on the value alone, which several entries can share. */
function choicesOf({ source, description }: Client): Choices {
  const entryOf = (value: boolean) => ({ key: String(value), text: description.type.formatValue(value, "string") });
  if (!source) return { find: async () => ({ entries: [true, false].map(entryOf) }) };
  const byValue = ({ entries, next }: Found<ListedValue>): Found => {
    const found = new Map(entries.map((entry) => [entry.value, entry]));
    const toChoice = ({ value, text, shownKey, details }: ListedValue) =>
      source.entryOf(value)
        ? { key: value, text, shownKey, details }
        : { key: value, text: source.textOf(value), shownKey };
    return { entries: [...found.values()].map(toChoice), next: next && (async () => byValue(await next())) };
  };
  return { find: async (search) => byValue(await source.find(search)), renew: () => source.renew() };
}

function oneChoice(client: Client): FilterEditor {
  const take = () => {
    const typed = control.getValue();
    const items = control.getItems();
    const byKey = () => findNamed(items, typed, (item) => shownKeyOf(item, client))[0];
    const item = control.getSelectedItem() ?? items.find((one) => one.getText() === typed) ?? byKey();
    if (typed && !item) return client.onRefusal(getText("CHOOSE_FROM_LIST"));
    if (typed && item) control.setSelectedItem(item);
    client.onChange(typed && item ? [ranges.of("EQ", item.getKey())] : []);
  };
  const control: ComboBox = new ComboBox(client.id, { width: "100%" }).attachChange(take);
  const reload = valueHelp.fill(control, choicesOf(client), () => {
    // What was entered before the list had come can be understood only now.
    if (control.getValueState() === "Error" && control.getValue()) take();
    client.onTexts();
  });
  return {
    control,
    reload,
    show([range]) {
      if (!control._isTyping()) control.setSelectedKey(range?.Low ?? "").setValue(range ? client.textOf(range) : "");
    },
  };
}

/** Its items show names alone. */
const shownKeyOf = (item: Item, { source }: Client): string => source?.show(source.valueOf(item.getKey())) ?? "";

/** Of entries with the same value, all are chosen or none. */
function severalChoices(client: Client): FilterEditor {
  const source = client.source as ValueSource;
  /** Letters by which the user has found what he has ticked are no entry of their own. */
  let letters: "typed" | "used" | undefined;
  const control: MultiComboBox = new MultiComboBox(client.id, { width: "100%" }).attachSelectionChange((event) => {
    // Who takes a choice away may have pressed its token, and found nothing by them.
    if (letters && event.getParameter("selected")) letters = "used";
    const value = source.valueOf(event.getParameter("changedItem")?.getKey() ?? "");
    const others = client.getRanges().filter(({ Low }) => Low !== value);
    const list = event.getParameter("selected") ? [...others, ranges.of("EQ", value)] : others;
    client.onChange(list);
    if (source.keysOf(value).length > 1) show(list);
  });
  control._getOtherName = (item) => shownKeyOf(item, client);
  const show = (list: Range[]) => control.setSelectedKeys(list.flatMap(({ Low }) => source.keysOf(Low)));
  const commit = () => {
    // What is chosen already can be meant again.
    const isMeant = control._oTyping.findTyped(control.getValue(), control.getSelectedItems());
    if (isMeant || letters === "used") control.setValue("");
    letters = undefined;
    if (control.getValue()) control._selectItemByKey();
    client.onRefusal(control.getValue() ? getText("CHOOSE_FROM_LIST") : undefined);
  };
  // The box would drop the text.
  const onLeave = (event: ControlEvent) => void (control._leadsIntoPicker(event) || commit());
  control.addDelegate({ onvekfocusleave: onLeave }, true);
  control.attachLiveChange(() => {
    letters = "typed";
    client.onRefusal();
  });
  const reload = valueHelp.fill(control, source, () => {
    client.onTexts();
    if (control.getValueState() === "Error") commit();
  });
  // What is typed before there are entries waits for them; otherwise none would fit it.
  control.attachLoadItems(reload);
  const onpaste = (event: ControlEvent) => {
    letters = undefined;
    pasteChoices(event, control, client);
  };
  control.addDelegate({ onpaste }, true);
  return { control, show, commit, reload };
}

/** The cells of a table, or a text alone. The box itself takes no pasted text. */
function pasteChoices(event: ControlEvent, control: MultiComboBox, client: Client): void {
  const { clipboardData } = event.originalEvent as ClipboardEvent;
  const texts = control._oTokenizer._parseString(clipboardData?.getData("text/plain") ?? "");
  if (!control._isChangeable() || !texts.length) return;
  event.preventDefault();
  const isWanted = client.remember();
  // What was not found may be mended before the service has said so, too.
  let hasTypedOn = false;
  control.attachEventOnce("liveChange", () => {
    hasTypedOn = true;
  });
  const look = async (text: string) => {
    try {
      return await client.source?.understandValue(text);
    } catch (error) {
      if (error instanceof ParseException) return undefined;
      throw error;
    }
  };
  const take = (values: (string | undefined)[]) => {
    if (!isWanted() || control.bIsDestroyed) return;
    const chosen = new Set([
      ...client.getRanges().map(({ Low }) => Low),
      ...values.filter((value) => value !== undefined),
    ]);
    const refused = texts.filter((_, index) => values[index] === undefined);
    const keys = [...chosen].flatMap((value) => client.source?.keysOf(value) ?? []);
    control.setSelectedKeys(keys);
    if (!hasTypedOn) control.setValue(refused.join("\t"));
    client.onChange([...chosen].map((value) => ranges.of("EQ", value)));
    if (refused.length && !hasTypedOn) client.onRefusal(getText("CHOOSE_FROM_LIST"));
  };
  client.onWait(Promise.all(texts.map(look)).then(take));
}

function day(client: Client): FilterEditor {
  const control = new DatePicker(client.id, { width: "100%" }).attachChange((event) => {
    const date = control.getDateValue();
    if (event.getParameter("valid")) client.onChange(date ? [ranges.of("EQ", textOfDate(client, date))] : []);
    else
      client.onRefusal(
        dayRange.read(control, client.description) ? getText("FILTER_ONE_VALUE") : dateExample.explain(control),
      );
  });
  dateExample.show(control);
  return { control, show: ([range]) => control.setDateValue(dateOfText(client, range?.Low)) };
}

/** Of a property with a time of day, the last day counts whole. */
function days(client: Client): FilterEditor {
  const control = new DateRangeSelection(client.id, { width: "100%", delimiter: "–" }).attachChange((event) => {
    const from = control.getDateValue();
    if (!event.getParameter("valid")) {
      const range = dayRange.read(control, client.description);
      return range ? client.onChange([range]) : client.onRefusal(dateExample.explain(control));
    }
    client.onChange(from ? [dayRange.between(from, control.getSecondDateValue() ?? from, client.description)] : []);
  });
  // Signs such as "<" belong to no date, and are typed all the same.
  control.onkeypress = () => {};
  control.addStyleClass("vekUiCompFilterDays");
  dateExample.show(control);
  return {
    control,
    show([range]) {
      const [from, to] = [range?.Low, range?.High].map((text) => dateOfText(client, text));
      control.setDateValue(from).setSecondDateValue(from?.toDateString() === to?.toDateString() ? null : to);
    },
  };
}

/** Others may come from an app, or from a time zone that the user has left: only tokens show their hours. */
function isWholeDays({ Sign, Option, Low, High }: Range, client: Client): boolean {
  if (Sign !== "I" || Option !== "BT") return false;
  if (client.description.kind === "date") return true;
  const [start, end] = [Low, High].map((text) => dateOfText(client, text) ?? new Date(Number.NaN));
  return (
    start.getTime() === new Date(start).setHours(0, 0, 0, 0) && end.getTime() >= new Date(end).setHours(23, 59, 59)
  );
}

const textOfDate = ({ description }: Client, date: Date) =>
  plainText.write(description.type.parseValue(date, "object"), description);

const dateOfText = ({ description }: Client, text?: string | null): Date | null =>
  text ? description.type.formatValue(plainText.read(text, description), "object") : null;
