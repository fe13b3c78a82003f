/*
 * Builds the wheels that a time format asks for and converts between their values and a Date.
 * Changing the format, a step or the invoking field throws the wheels away and builds new ones
 * that start on their first item, so setTimeValues has to follow. A wheel that expands fires an
 * event, on which the others are collapsed. Focus moves between wheels with the arrow, Home and
 * End keys, and a focused wheel expands itself.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import wallClock from "vek/ui/core/date/wallClock";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import splitPattern from "vek/ui/core/format/splitPattern";
import LocaleData from "vek/ui/core/LocaleData";
import Device from "vek/ui/Device";
import type { ControlEvent } from "vek.util.events";
import getText from "./helpers/getText";
import TimePickerSlider, { type WheelTurn } from "./TimePickerSlider";
import VisibleItem from "./VisibleItem";

type WheelName = keyof typeof LABELS;

interface TimePickerSliders extends Declared<typeof TimePickerSliders> {
  _sAM: string;
  _sPM: string;
  /**
   * Kept in a field because exit must detach the very function that init attached.
   */
  _fnLayoutChanged: () => void;
}

const LABELS = {
  Hours: "TIMEPICKER_LBL_HOURS",
  Mins: "TIMEPICKER_LBL_MINUTES",
  Secs: "TIMEPICKER_LBL_SECONDS",
  Format: "TIMEPICKER_LBL_AMPM",
};
/**
 * Letters that are missing here, such as those of a date, get no wheel.
 */
const WHEELS_BY_LETTER: Record<string, WheelName | undefined> = {
  H: "Hours",
  h: "Hours",
  K: "Hours",
  k: "Hours",
  m: "Mins",
  s: "Secs",
  a: "Format",
};

/** The wheels that a time format asks for. One at a time is expanded. */
const TimePickerSliders = defineClass("vek.m.TimePickerSliders").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      format: { type: "string" },
      labelText: { type: "string" },
      minutesStep: { type: "int", group: "Misc", defaultValue: 1 },
      secondsStep: { type: "int", group: "Misc", defaultValue: 1 },
    },
    aggregations: { _columns: { type: "vek.m.TimePickerSlider", visibility: "hidden" } },
    associations: {
      /** Its `getLocaleId` decides on the names of the day's halves. */
      invokedBy: { type: "vek.m.TimePicker", multiple: false },
    },
  },
  {
    init() {
      [this._sAM, this._sPM] = LocaleData.getInstance().getDayPeriods("abbreviated");
      this._fnLayoutChanged = () => this._onOrientationChanged();
      Device.resize.attachHandler(this._fnLayoutChanged);
      // Wheels that were drawn out of sight could neither be measured nor scrolled.
      this._watchSize(() => this.updateSlidersValues());
    },

    onAfterRendering() {
      const type = Device.browser.firefox ? "DOMMouseScroll" : "mousewheel";
      // Renewing the signal by name ties the listener to the current drawing. The listener must
      // not be passive, because the wheels call preventDefault on the event.
      const options = { signal: this.lifetime.renew("drawing").signal, passive: false };
      this.getDomRef()?.addEventListener(type, (event) => this._onmousewheel(event), options);
      this._initFocus(true);
    },

    setInvokedBy<This>(this: This, invoker?: Control | string | null): This {
      const set = (this as TimePickerSliders).setAssociation("invokedBy", invoker);
      const field = ElementRegistry.byId(set.getInvokedBy()) as { getLocaleId(): string } | undefined;
      // Without a field the former names and wheels stay.
      if (!field) return this;
      [set._sAM, set._sPM] = LocaleData.getInstance(field.getLocaleId() || null).getDayPeriods("abbreviated");
      // The names are the texts of items, so the lists have to be built again.
      set._setupLists();
      return this;
    },

    setLabelText<This>(this: This, text?: string | null): This {
      // Written straight into the drawn label; a redraw would also replace the wheels' elements.
      const set = (this as TimePickerSliders).setProperty("labelText", text, true);
      set.$("label").text(set.getLabelText());
      return this;
    },

    setFormat<This>(this: This, format?: string | null): This {
      (this as TimePickerSliders).setProperty("format", format, true)._setupLists();
      return this;
    },

    setMinutesStep<This>(this: This, step?: number | null): This {
      // The new lists still show every minute. The step takes effect in setTimeValues, which hides
      // what is no multiple.
      (this as TimePickerSliders).setProperty("minutesStep", step, true)._setupLists();
      return this;
    },

    setSecondsStep<This>(this: This, step?: number | null): This {
      (this as TimePickerSliders).setProperty("secondsStep", step, true)._setupLists();
      return this;
    },

    /** In the order of the format's letters. */
    _setupLists(): void {
      const fields = splitPattern(this.getFormat()).filter((part) => "letter" in part);
      const has = (letters: string) => fields.some(({ letter }) => letters.includes(letter));
      // Halves of the day need both the letter a and an hour letter h or K. With "HH:mm a" there
      // are 24 hours and no wheel for the halves.
      const hasHalves = has("a") && has("hK");
      this.destroyAggregation("_columns");
      for (const { letter, count } of fields) {
        const name = WHEELS_BY_LETTER[letter];
        // A letter that occurs again finds the wheel added before it and is skipped, which also
        // keeps the ids unique.
        if (!name || this._getWheel(name) || (name === "Format" && !hasHalves)) continue;
        if (name === "Format") this._addWheel(name, [item("am", this._sAM), item("pm", this._sPM)]);
        else if (name === "Hours") this._addWheel(name, hasHalves ? numbers(1, 12, count) : numbers(0, 24, count));
        else this._addWheel(name, numbers(0, 60, 2));
      }
    },

    _addWheel(name: WheelName, items: VisibleItem[]): void {
      // Two items are too few to go round, so the wheel for the halves is not cyclic. _getWheel
      // finds wheels by this id.
      const wheel = new TimePickerSlider(`${this.getId()}-list${name}`, { items, isCyclic: items.length > 2 });
      wheel.setLabel(getText(LABELS[name])).setSelectedValue(items[0].getKey());
      this.addAggregation(
        "_columns",
        wheel.attachExpanded(() => this._collapseOthers(wheel)),
      );
    },

    _getWheels(): TimePickerSlider[] {
      return this.getAggregation<TimePickerSlider[] | null>("_columns") ?? [];
    },

    _getWheel(name: WheelName): TimePickerSlider | undefined {
      return this._getWheels().find((wheel) => wheel.getId() === `${this.getId()}-list${name}`);
    },

    /** @param date By default now. */
    setTimeValues(date?: Date | null): void {
      const time = date ?? new Date();
      const hours = time.getHours();
      // Holds the wheel itself or undefined, and so also tells whether hours are counted by
      // halves.
      const half = this._getWheel("Format")?.setSelectedValue(hours < 12 ? "am" : "pm");
      // With halves, 0 becomes 12 and 15 becomes 3; without them the hour stays as it is.
      this._getWheel("Hours")?.setSelectedValue(String(half ? hours % 12 || 12 : hours));
      // Minutes and seconds go through the step, so a value such as 7 is shown even when the step
      // is 15.
      this._getWheel("Mins")?._updateStepAndValue(time.getMinutes(), this.getMinutesStep());
      this._getWheel("Secs")?._updateStepAndValue(time.getSeconds(), this.getSecondsStep());
    },

    /** What has no wheel is that of now. */
    getTimeValues(): Date {
      // The day is today's; only the time is taken from the wheels.
      const date = new Date();
      this._writeTimeInto(date);
      return date;
    },

    _writeTimeInto(date: Date): void {
      // Motions are stopped before any value is read.
      for (const wheel of this._getWheels()) wheel._stopAnimation();
      const read = (name: WheelName, otherwise: number) =>
        Number(this._getWheel(name)?.getSelectedValue() ?? otherwise);
      const half = this._getWheel("Format")?.getSelectedValue();
      const hours = read("Hours", date.getHours());
      wallClock.setTime(
        date,
        half ? (hours % 12) + (half === "pm" ? 12 : 0) : hours,
        read("Mins", date.getMinutes()),
        read("Secs", date.getSeconds()),
      );
    },

    collapseAll(): void {
      this._collapseOthers();
    },

    _collapseOthers(kept?: TimePickerSlider): void {
      // Called without an argument it collapses every expanded wheel.
      for (const wheel of this._getWheels()) if (wheel !== kept && wheel.getIsExpanded()) wheel.setIsExpanded(false);
    },

    updateSlidersValues(): void {
      for (const wheel of this._getWheels()) wheel._updateScroll();
    },

    _onOrientationChanged(): void {
      this.updateSlidersValues();
    },

    /** @param isAfterRendering Then a wheel is only expanded: the focus may belong to a calendar beside the set. */
    _initFocus(isAfterRendering?: boolean): void {
      // The focused wheel comes first, then an expanded one, then the first of the set. Without
      // wheels nothing happens.
      const wheel = this._getCurrentSlider() ?? this._getWheels()[0];
      if (wheel && !wheel.getIsExpanded()) wheel.setIsExpanded(true);
      if (!isAfterRendering) wheel?.focus();
    },

    _getCurrentSlider(): TimePickerSlider | undefined {
      return this._getWheels()[this._getFocusedIndex()] ?? this._getWheels().find((wheel) => wheel.getIsExpanded());
    },

    _getFocusedIndex(): number {
      return this._getWheels().findIndex((wheel) => wheel.getDomRef() === document.activeElement);
    },

    _onmousewheel(event: WheelTurn): void {
      // The event goes to all wheels, but a collapsed one returns before it moves.
      for (const wheel of this._getWheels()) wheel._onmousewheel(event);
    },

    onvekhome(event: ControlEvent) {
      this._focusWheel(event, 0);
    },

    onvekend(event: ControlEvent) {
      this._focusWheel(event, -1);
    },

    onvekleft(event: ControlEvent) {
      this._focusWheel(event, this._getFocusedIndex() - 1);
    },

    onvekright(event: ControlEvent) {
      this._focusWheel(event, this._getFocusedIndex() + 1);
    },

    _focusWheel(event: ControlEvent, index: number): void {
      // Without a focused wheel the keys are left alone, for instance for a calendar beside the
      // set.
      if (this._getFocusedIndex() < 0) return;
      const wheels = this._getWheels();
      event.preventDefault();
      // Goes round at both ends. With three wheels, index 3 becomes 0, and -1 stays -1, which at()
      // counts from the end.
      wheels.at(index % wheels.length)?.focus();
    },

    exit() {
      Device.resize.detachHandler(this._fnLayoutChanged);
    },
  },
);

function item(key: string, text: string): VisibleItem {
  return new VisibleItem({ key }).setText(text);
}

/**
 * The key is the plain number and the text is padded: numbers(0, 60, 2) makes the key "5" with the
 * text "05".
 */
function numbers(first: number, length: number, digits: number): VisibleItem[] {
  const keys = Array.from({ length }, (_, index) => String(first + index));
  return keys.map((key) => item(key, key.padStart(digits, "0")));
}

declare global {
  interface VekTypes {
    "vek.m.TimePickerSliders": TimePickerSliders;
  }
}

export default TimePickerSliders;
