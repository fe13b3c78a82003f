/*
 * Drives a masked text field and a time picker in a real browser, with keys, pasted text and mouse
 * events, and checks the text shown, the value kept and the change events. The first tests take
 * the mask alone, with and without a bound model, the next ones the times that the picker reads
 * from typed and pasted text. The last ones turn the time wheels directly, through their own
 * methods and synthetic events. Recorders are attached before the first key, and Enter or a blur
 * ends an entry. Whatever settles by animation is polled for, not read once.
 */
import MaskInput from "vek/m/MaskInput";
import MaskInputRule from "vek/m/MaskInputRule";
import TimePicker from "vek/m/TimePicker";
import type TimePickerSlider from "vek/m/TimePickerSlider";
import TimePickerSliders from "vek/m/TimePickerSliders";
import JSONModel from "vek/ui/model/json/JSONModel";
import Time from "vek/ui/model/odata/type/Time";
import { describe, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../show";
import { changesOf, nodeOf, record, textOf } from "./fieldHelpers";

/**
 * One fixed day, so that a comparison of whole dates also notices a changed day. Months count from
 * 0: at(8, 30) is 08:30 on 14 January 2027, local time.
 */
const at = (hours: number, minutes = 0) => new Date(2027, 0, 14, hours, minutes);

describe("MaskInput", () => {
  // A row holds the first value, the keys, the final text and the values of the change events.
  // From p1o2x0F comes po-20F: 1 fits no place for a letter and x no place for a digit, so both
  // are dropped, and the mask itself adds the hyphen.
  test.each([
    ["", "", "", []],
    ["", "p1o2x0F", "po-20F", ["po-20F"]],
    ["", "po-2", "po-2__", ["po-2__"]],
    ["", "ｐo－２٠F", "po-20F", ["po-20F"]],
    ["po20F", "", "po20F", []],
    ["po-20F", "{End}{Backspace>4/}", "p_-___", ["p_-___"]],
    ["po-20F", "{Home}{Delete>3/}", "__-_0F", ["__-_0F"]],
    ["po-20F", "{Home}{ArrowRight}x7", "px-70F", ["px-70F"]],
    ["po-20F", "{Control>}a{/Control}{Delete}", "", [""]],
    ["po-20F", "{Control>}a{/Control}?", "po-20F", []],
    ["po-20F", "{Control>}a{/Control}?x", "xo-20F", ["xo-20F"]],
    ["po-20F", "{Home}x{Escape}{Home}{ArrowRight}y", "py-20F", ["py-20F"]],
    ["po-20F", "{Home}xy7{Control>}zz{/Control}u", "xu-20F", ["xu-20F"]],
    ["po-20F", "{Home}x{Escape}{Control>}z{/Control}", "xo-20F", ["xo-20F"]],
  ])("with %j and the keys %j holds %j", async (value, keys, expected, changes) => {
    // Gives the mask a third kind of place: # takes the capitals A to F only.
    const rules = [new MaskInputRule({ maskFormatSymbol: "#", regex: "[A-F]" })];
    const field = show(new MaskInput({ mask: "aa-99#", rules, value }));
    const heard = record(field, { change: "value" });
    field.focus();
    // Enter commits, and the blur after it must not do so again: no row expects more than one
    // change.
    await userEvent.keyboard(`${keys}{Enter}`);
    nodeOf(field, "inner").blur();
    expect([field.getValue(), textOf(field)]).toEqual([expected, expected]);
    expect(heard).toEqual(changes.map((text) => `change ${text}`));
  });
});

// A row without a third item is a paste that has to be refused as a whole, not cut to fit. The
// first mask has 12 places, but +49 123 456 789012 has 14 digits. 2027-01-14 has the right eight
// digits for 99.99.9999, but in groups of 4, 2 and 2. A leading 1 may be the mask's own: 1234567
// becomes 1-234-567, while 123456 just fills the six free places.
test.each<[mask: string, pasted: string, stored?: string]>([
  ["(999) 999 999999", "+49 123 456 789012"],
  ["(999) 999 999999", "491 234 567890", "(491) 234 567890"],
  ["(999) 999 999999", "(491) 234-567890", "(491) 234 567890"],
  ["(999) 999 999999", "491/234567890 ", "(491) 234 567890"],
  ["(999) 999 999999", "491 234 567890 ext. 5"],
  ["+1 999-9999", "+1 234-5678", "+1 234-5678"],
  ["+1 999-9999", "+1 2345678", "+1 234-5678"],
  ["1-999-999", "1-234-567", "1-234-567"],
  ["1-999-999", "1234567", "1-234-567"],
  ["1-999-999", "123456", "1-123-456"],
  ["99-9999-9999", "03ー1234−5678", "03-1234-5678"],
  ["SN-9999", "SN-1234", "SN-1234"],
  ["99999", "12\t500"],
  ["99.99.9999", "14/01/2027", "14.01.2027"],
  ["99.99.9999", "2027-01-14"],
])("into the mask %s, '%s' is pasted whole, or refused", async (mask, pasted, stored) => {
  const model = new JSONModel({ text: "" });
  const field = show(new MaskInput({ mask, value: "{/text}" }).setModel(model));
  vek.ui.getCore().getMessageManager().registerObject(field, true);
  field.focus();
  // Puts the whole text in with a single input event, as a paste does; the keyboard would send it
  // letter by letter.
  document.execCommand("insertText", false, pasted);
  await userEvent.keyboard("{Enter}");
  expect([model.getProperty("/text"), field.getValueState()]).toEqual([stored ?? "", stored ? "None" : "Error"]);
  // An emptied field is a valid entry: it clears the model and also takes back the error of a
  // refused paste.
  await userEvent.keyboard("{Control>}a{/Control}{Backspace}{Enter}");
  expect([model.getProperty("/text"), field.getValueState()]).toEqual(["", "None"]);
});

test.each(["", "po-20"])(
  "an emptied mask of '%s' goes when the field is disabled, of which no blur tells",
  async (value) => {
    const field = show(new MaskInput({ mask: "aa-99", value }));
    const input = field.getFocusDomRef() as HTMLInputElement;
    await userEvent.click(input);
    // A letter typed and taken back leaves the bare places of the mask in the input, with nothing
    // of the user's between them.
    await userEvent.keyboard("{Control>}a{/Control}a{Backspace}");
    expect(input.value).toBe("__-__");
    field.setEnabled(false);
    await expect.poll(() => (field.getFocusDomRef() as HTMLInputElement).value).toBe("");
  },
);

test("a mask that is half filled stays in its field, marked and out of the model", async () => {
  const model = new JSONModel([{ order: "po-20" }, { order: "po-30" }]);
  const field = show(new MaskInput({ mask: "aa-99", value: "{order}" }).setModel(model).bindElement("/0"));
  vek.ui.getCore().getMessageManager().registerObject(field, true);
  // The order is read from the first record even while the field shows the second, since that is
  // where a half-filled text would wrongly turn up.
  const states = () => [textOf(field), field.getValueState(), model.getData()[0].order];
  field.focus();
  await userEvent.keyboard("{End}{Backspace}{Enter}");
  expect(states()).toEqual(["po-2_", "Error", "po-20"]);
  field.bindElement("/1");
  expect(states()).toEqual(["po-30", "None", "po-20"]);
  // The refused text belongs to the first record, so it comes back with its error, although the
  // model has held po-20 all along.
  field.bindElement("/0");
  expect(states()).toEqual(["po-2_", "Error", "po-20"]);
  // One step left from the end puts the cursor before the open place, so that 1 completes po-21.
  await userEvent.keyboard("{End}{ArrowLeft}1{Enter}");
  expect(states()).toEqual(["po-21", "None", "po-21"]);
});

describe("TimePicker", () => {
  // The last item is the one change expected: the value, then whether it is valid. 1:7 is 01:07,
  // since 7 cannot begin a minute, but 14:3 stays open as 14:3_, since 3 can. 259 is 02:59, as
  // there is no hour 25. A refused entry is reported with its text as it stands, not in the value
  // format.
  test.each([
    ["HH:mm", "930", "093000 true"],
    ["HH:mm", "1:7", "010700 true"],
    ["HH:mm", "14:3", "14:3_ false"],
    ["HH:mm", "245", "024500 true"],
    ["HH:mm:ss", "18", "180000 true"],
    ["HH:mm", "24:00", "000000 true"],
    ["HH:mm", "2400", "000000 true"],
    ["h:mm a", "24", "000000 true"],
    ["HH:mm", "24:30", "24:30 false"],
    ["HH:mm", "25:00", "25:00 false"],
    ["HH:mm", "259", "025900 true"],
    ["HH:mm", "2:30 pm", "143000 true"],
    ["HH:mm", "۱۴۳۰", "143000 true"],
    ["h:mm a", "1415", "141500 true"],
    ["h:mm a", "0015", "001500 true"],
    ["h:mm a", "1215", "121500 true"],
    ["h:mm a", "7pm", "190000 true"],
    ["ah:mm", "p730", "193000 true"],
    ["HH:mm 'Uhr'", "0930", "093000 true"],
    ["HH:mm", "{End}{ArrowLeft}5", "__:05 false"],
  ])("in %s reads the keys %s", async (displayFormat, keys, change) => {
    const picker = show(new TimePicker({ displayFormat, valueFormat: "HHmmss" }));
    const heard = changesOf(picker);
    await userEvent.click(nodeOf(picker, "inner"));
    // The second Enter finds nothing new and must not cause another change, not even after a
    // refused entry.
    await userEvent.keyboard(`${keys}{Enter}{Enter}`);
    expect(heard).toEqual([change]);
  });

  test.each([
    ["14:45", "14:45"],
    ["1445", "14:45"],
    ["2:45 PM", "14:45"],
    ["14.45.30", "14:45"],
    ["14:45 Uhr, Raum 5", "14:45"],
    ["１４：４５", "14:45"],
    ["31.12.2026, 14:45", "14:45"],
    ["12/31/2026 at 2:45 p.m.", "14:45"],
    ["12/31/2026 at 2:45", "02:45"],
    ["下午2:30"],
    ["오후 2:30"],
    ["2:30 μ.μ."],
    ["2:30\u200f م"],
    ["230م"],
    ["2026-12-31T14:45:00Z"],
    ["01.02.26"],
    ["31.12."],
    ["12/31"],
    ["tomorrow"],
  ])("finds the time in the pasted text %s, or refuses it", async (pasted, shown = pasted) => {
    const picker = show(new TimePicker({ dateValue: at(8, 30), displayFormat: "HH:mm" }));
    // Equal items stand for a refusal, except in the first row, where the pasted text is already
    // what the field shows.
    const isTime = shown !== pasted || pasted === "14:45";
    const heard = changesOf(picker);
    picker.focus();
    // Selects the five characters of 08:30, so that the paste replaces them.
    picker.selectText(0, 5);
    document.execCommand("insertText", false, pasted);
    await userEvent.keyboard("{Enter}");
    // After a refusal the pasted text stays in sight, but the date is still that of 08:30.
    const time = isTime ? shown : "08:30";
    expect([textOf(picker), picker.getDateValue()]).toEqual([shown, at(...(time.split(":").map(Number) as [number]))]);
    expect(heard).toEqual([expect.stringContaining(String(isTime))]);
  });

  test("knows its language's words around a time", async () => {
    const picker = show(new TimePicker({ localeId: "de" }));
    picker.focus();
    document.execCommand("insertText", false, "morgen um 9:30 Uhr");
    await userEvent.keyboard("{Enter}");
    expect(textOf(picker)).toBe("09:30");
  });

  test("keeps the value in its format, whatever the order of the settings, and bad text in sight", async () => {
    // The value is given before the format that can read it: 0905x is a time only under HHmm'x',
    // where the quoted x is plain text.
    const picker = show(new TimePicker({ value: "0905x", valueFormat: "HHmm'x'", displayFormat: "h:mm a" }));
    const heard = changesOf(picker);
    await userEvent.click(nodeOf(picker, "inner"));
    // With the focus the hour fills two places, without it the display format gives 9:05 AM. This
    // difference in looks is no change, so none may be heard.
    expect(textOf(picker)).toBe("09:05 AM");
    await userEvent.keyboard("{Enter}");
    nodeOf(picker, "inner").blur();
    expect([picker.getValue(), textOf(picker), heard]).toEqual(["0905x", "9:05 AM", []]);
    expect(textOf(picker.setDisplayFormat("short").setLocaleId("de"))).toBe("09:05");
    // A value that cannot be read is shown as it is, while the date keeps its former hour, 9.
    picker.setValue("noon").rerender();
    expect([textOf(picker), picker.getDateValue()?.getHours()]).toEqual(["noon", 9]);
    const late = show(new TimePicker({ dateValue: new Date(2027, 0, 1, 15, 30), valueFormat: "HHmm", localeId: "de" }));
    expect([late.getValue(), textOf(late)]).toEqual(["1530", "15:30"]);
  });

  test("gives a bound time type its own format", async () => {
    const model = new JSONModel({ time: null });
    const type = new Time({ pattern: "HH:mm" });
    const picker = show(new TimePicker({ value: { path: "/time", type } }).setModel(model));
    await userEvent.click(nodeOf(picker, "inner"));
    await userEvent.keyboard("1415{Enter}");
    // 14:15 is 14.25 hours of 3,600,000 ms, so ms is 51,300,000. The model gets the time object of
    // the type, not a text.
    expect(model.getProperty("/time")).toEqual({ __edmType: "Edm.Time", ms: 14.25 * 3_600_000 });
  });

  test("takes the time of its wheels and keeps the day", async () => {
    const picker = show(new TimePicker({ dateValue: at(9, 7), minutesStep: 15, displayFormat: "h:mm a" }));
    const heard = changesOf(picker);
    await userEvent.click(nodeOf(picker, "icon"));
    await expect.poll(() => nodeOf(picker, "inner").ariaExpanded).toBe("true");
    // The minute 07 has an entry of its own between 00 and 15, so two steps down lead over 15 to
    // 30. End goes to the last wheel, where p chooses PM and makes 11 the hour 23.
    await userEvent.keyboard("11{ArrowRight}{ArrowDown}{ArrowDown}{End}p{Enter}");
    await expect.poll(() => picker._isOpen()).toBe(false);
    expect([picker.getDateValue(), heard.length]).toEqual([at(23, 30), 1]);
    expect(document.activeElement).toBe(nodeOf(picker, "inner"));
  });
});

describe("time wheels", () => {
  function showWheels(time: Date, minutesStep = 1): [TimePickerSliders, ...TimePickerSlider[]] {
    const set = show(new TimePickerSliders({ format: "h:mm a", minutesStep }));
    set.setTimeValues(time);
    return [set, ...set._getWheels()];
  }

  /** The text that the user sees in the frame. */
  function framed(wheel: TimePickerSlider): string | undefined {
    // An entry is in the frame if their top edges are less than a pixel apart, which allows for
    // fractions. Between two entries the result is undefined, and a poll goes on.
    const { top } = wheel._oColumn.getFrame().getBoundingClientRect();
    return wheel._oColumn.getEntries().find((entry) => Math.abs(entry.getBoundingClientRect().top - top) < 1)
      ?.textContent;
  }

  // A negative distance pulls the wheel up, on to later entries.
  function drag(wheel: TimePickerSlider, distance: number): void {
    const send = (type: string, clientY: number) =>
      wheel._getSliderContainerDomRef().dispatchEvent(new MouseEvent(type, { clientY, bubbles: true }));
    send("mousedown", 300);
    send("mousemove", 300 + distance);
    send("mouseup", 300 + distance);
  }

  test.each([
    [0, 30, "12 30 AM"],
    [12, 7, "12 07 PM"],
    [13, 0, "1 00 PM"],
  ])("show %i:%i as %s, expanded or not, and give it back", (hours, minutes, shown) => {
    const [set, ...wheels] = showWheels(at(hours, minutes), 15);
    for (const wheel of wheels) {
      wheel.focus();
      expect(wheels.map(framed).join(" ")).toBe(shown);
      expect(wheels.filter((other) => other.getIsExpanded())).toEqual([wheel]);
    }
    // Steps of 15 make four entries. A minute between them, such as 7, gets a fifth.
    expect(wheels[1]._getVisibleItems()).toHaveLength(minutes % 15 ? 5 : 4);
    // The wheel has no entry for 8, so the former minute stays selected.
    expect(wheels[1].setSelectedValue("8").getSelectedValue()).toBe(String(minutes));
    expect([set.getTimeValues().getHours(), set.getTimeValues().getMinutes()]).toEqual([hours, minutes]);
  });

  test("that are drawn out of sight stand right once they are seen", async () => {
    const [set] = showWheels(at(9, 58));
    const host = nodeOf(set).parentElement as HTMLElement;
    // What is hidden has no layout to measure, so the wheels can find their position only after
    // the host is seen again.
    host.hidden = true;
    set.setFormat("h:mm a").setTimeValues(at(15, 20));
    draw();
    host.hidden = false;
    await expect.poll(() => set._getWheels().map(framed)).toEqual(["3", "20", "PM"]);
  });

  test("follow a drag round and round, or to their end, and a tap", async () => {
    const [, hours, minutes, half] = showWheels(at(9, 58));
    // 58 and 124 more make 182, which is 2 after three rounds of 60. The remaining 0.3 of an entry
    // settles back.
    drag(minutes, -124.3 * minutes._getItemHeightInPx());
    await expect.poll(() => [minutes.getSelectedValue(), framed(minutes)]).toEqual(["2", "02"]);
    // This wheel does not go round: a pull far beyond its last entry ends at PM.
    drag(half, -400);
    await expect.poll(() => [half.getSelectedValue(), framed(half)]).toEqual(["pm", "PM"]);
    await userEvent.click(nodeOf(hours, "label"));
    await userEvent.click(hours._oColumn.getEntries()[hours._iSelectedItemIndex + 1]);
    await expect.poll(() => [hours.getSelectedValue(), framed(hours)]).toEqual(["10", "10"]);
  });

  test("thin out mouse wheel steps, and end a flick when they are read", async () => {
    const [set, hours, minutes] = showWheels(at(9, 10));
    const notch = () => nodeOf(set).dispatchEvent(Object.assign(new Event("mousewheel"), { wheelDelta: 120 }));
    // Two notches without a pause count as one step, so the hour goes from 9 to 10 and not to 11.
    notch();
    notch();
    await expect.poll(() => hours._bWheelScrolling || hours._isMoving()).toBe(false);
    expect([hours, minutes].map(framed)).toEqual(["10", "10"]);
    hours._animateScroll(-2);
    await expect.poll(() => framed(hours)).not.toBe("10");
    // The time is read first, as this is what stops the wheel; only then is the frame looked at.
    // Hour 0 stands as 12 on the wheel.
    expect(String(set.getTimeValues().getHours() || 12)).toBe(framed(hours));
    expect(hours._isMoving()).toBe(false);
  });
});
