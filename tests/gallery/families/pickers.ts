/*
 * Builds gallery samples of date, time, mask, step and rating inputs, most of them stacked under a
 * label in a box of fixed width. Dates come from one helper and are fixed, so the samples look the
 * same whenever the gallery is opened. The time wheels take their value in a separate step after
 * construction.
 */
import DatePicker from "vek/m/DatePicker";
import DateRangeSelection from "vek/m/DateRangeSelection";
import DateTimePicker from "vek/m/DateTimePicker";
import Label from "vek/m/Label";
import MaskInput from "vek/m/MaskInput";
import RatingIndicator from "vek/m/RatingIndicator";
import StepInput from "vek/m/StepInput";
import TimePicker from "vek/m/TimePicker";
import TimePickerSliders from "vek/m/TimePickerSliders";
import VBox from "vek/m/VBox";
import type Control from "vek/ui/core/Control";
import type { Sample } from "../page";

/**
 * The label gets the control itself, not an id, so the field must exist before the label is made.
 */
const labelled = (text: string, field: Control) =>
  new VBox({ width: "17rem", items: [new Label({ text, labelFor: field }), field] });
/**
 * Months count from zero in Date: day(14) is 14 January 2027, 14:30 local time.
 */
const day = (date: number) => new Date(2027, 0, date, 14, 30);

function wheels(): Control {
  const set = new TimePickerSliders({ format: "HH:mm:ss", labelText: "Alarm" });
  // The wheels show hours, minutes and seconds; day(14) sets them to 14:30:00, and its date part
  // plays no role in that format.
  set.setTimeValues(day(14));
  return set;
}

/**
 * Some values lie outside the usual on purpose of the sample: "Next Friday" is text with an error
 * state, and Seats holds 14 against a maximum of 12.
 */
export default (): Sample[] => [
  {
    title: "Dates and times",
    controls: [
      labelled("Delivery date", new DatePicker("date", { dateValue: day(14), minDate: day(5) })),
      labelled("Holiday", new DateRangeSelection("range", { dateValue: day(11), secondDateValue: day(22) })),
      labelled("Meeting", new DateTimePicker("moment", { dateValue: day(14), displayFormat: "medium/short" })),
      labelled("Opens at", new TimePicker("time", { dateValue: day(14), minutesStep: 15, title: "Opens at" })),
      labelled("Closes at", new TimePicker({ displayFormat: "HH:mm" })),
      labelled("Due date", new DatePicker({ value: "Next Friday", valueState: "Error" })),
      labelled("Created on", new DatePicker({ dateValue: day(2), editable: false })),
      labelled("Paid on", new DatePicker({ enabled: false })),
      labelled("Order number", new MaskInput({ mask: "aa-99999", value: "PO-20391" })),
    ],
  },
  {
    title: "Step inputs",
    controls: [
      labelled("Quantity", new StepInput({ value: 3, min: 0, max: 10 })),
      labelled("Hours", new StepInput({ value: 0, min: 0, step: 0.25 })),
      labelled("Seats", new StepInput({ value: 14, max: 12 })),
      labelled("Ordered", new StepInput({ value: 120, editable: false })),
      labelled("Returned", new StepInput({ value: 2, enabled: false })),
    ],
  },
  {
    title: "Ratings",
    controls: [
      labelled("Your rating", new RatingIndicator({ value: 4 })),
      labelled("Packaging", new RatingIndicator({ value: 2.5, visualMode: "Half" })),
      labelled("All customers", new RatingIndicator({ value: 3.6, visualMode: "Half", enabled: false })),
    ],
  },
  { title: "Time wheels", controls: [wheels()] },
];
