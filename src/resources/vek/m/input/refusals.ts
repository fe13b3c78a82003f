import type { VekEvent } from "vek/ui/base/Event";
import heldValues from "vek/ui/base/heldValues";
import leftEntries, { type LeftEntry } from "vek/ui/base/leftEntries";
import type ManagedObject from "vek/ui/base/ManagedObject";
import shownRecords, { type ShownRecord } from "vek/ui/base/shownRecords";
import type { Typing } from "vek/ui/base/typedText";
import type Control from "vek/ui/core/Control";
import type Element from "vek/ui/core/Element";
import Message from "vek/ui/core/message/Message";
import ChangeReason from "vek/ui/model/ChangeReason";
import Model, { type Discard } from "vek/ui/model/Model";
import ParseException from "vek/ui/model/ParseException";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import ValidateException from "vek/ui/model/ValidateException";
import script from "vek.util.script";
import type ItemInquiry from "../select/ItemInquiry";
import entryProperties from "./entryProperties";
import FieldHome from "./FieldHome";
import nameOfRecord from "./nameOfRecord";
import Reminder, { type ValuePlace } from "./Reminder";
import tellRefusal from "./tellRefusal";

/** A field whose entries can be refused. */
export interface RefusingField
  extends Control,
    Pick<Typing, "aTextSettings" | "aEntrySettings" | "_isTyping" | "_dropText"> {
  /** For an entry that was refused, and will be again. @param reason As the field has noted it. */
  _enterAgain(text: string, reason?: string): void;
}

interface Place {
  parts: ValuePlace[];
  record: ShownRecord;
  path: string;
}

/** An entry that the field or its bound type has refused, with what brings it back. */
interface Refusal extends LeftEntry, Place {
  field?: RefusingField;
  record: ShownRecord;
  owner: ManagedObject;
  text: string;
  /** For a field that can't find it out again at once. */
  reason?: string;
  /** What the model holds instead, and what users would see of it. */
  value: unknown;
  shownValue: unknown;
  /** Nobody knows that yet. */
  isValueUnread: boolean;
  /** Then the model must not let the text, when it is entered again, replace unseen what has come. */
  version?: readonly unknown[];
  /** Why it was refused. */
  reasons: Message[];
  /** What users know the record by. */
  recordName: string;
  /** What finds out whether the text is a value after all, until that has ended. */
  inquiry?: ItemInquiry;
  /** No field will ever show it again. */
  isHomeless: boolean;
  /** While no field shows the entry. */
  reminder?: Reminder;
}

/**
 * Refused entries belong to their record: a field that shows another one meanwhile, or a new field for a row that comes
 * back into view, shows them again. Until then the message model goes on telling of them. Other fields that show the
 * record, such as those of a form beside the list, go on showing what the model holds.
 */
const refusals = {
  /** After a commit. @returns The entry, if it was refused. */
  note(
    field: RefusingField,
    text: string = field.getProperty("value"),
    reason?: string,
    inquiry?: ItemInquiry,
  ): Refusal | undefined {
    const binding = bindingOf(field);
    const former = ofField(field);
    // The same text may go on with the inquiry.
    if (former?.inquiry !== inquiry) former?.inquiry?.end();
    if (!binding || !(reason || isRefused(binding))) {
      forget(former);
      return undefined;
    }
    const home = new FieldHome(field);
    const { owner } = home;
    const [value, shownValue] = [binding.getValue(), heldValues.shownBy(binding)];
    const [isValueUnread, reasons] = [binding._isUnread(), reasonsOf(binding)];
    const version = isValueUnread ? binding._getParts()[0]._getVersion?.() : undefined;
    const place = placeOf(binding);
    const recordName = nameOfRecord(place.parts[0].context);
    const about = { text, reason, inquiry, value, shownValue, isValueUnread, version, reasons, recordName };
    const findListed = () => {
      const { reminder, record } = refusal;
      return reminder && !reminder.isGone && home.lists(record.context) ? reminder.watches : [];
    };
    const refusal: Refusal = leftEntries.note({ field, ...place, owner, ...about, isHomeless: false, findListed });
    (owner as Element).lifetime.own(() => loseHome(refusal));
    refusal.check?.then(
      () => forget(refusal),
      ({ message }: Error) => refuseLate(refusal, message),
    );
    if (!isComingBack && !refusal.check) tellRefusal(field, reason);
    return refusal;
  },

  /** For an entry that counted as refused until it was checked, and whose field has gone on. */
  end(refusal: Refusal | undefined, reason?: string): void {
    if (!refusal || !leftEntries.has(refusal)) return;
    if (!reason) {
      forget(refusal);
      return;
    }
    refusal.reason = reason;
    refusal.reasons = refusal.reasons.map(({ type }) => new Message({ type, message: reason, validation: true }));
    if (!refusal.reminder) return;
    endReminder(refusal);
    remind(refusal);
  },

  /** What is entered in a place, and its record lacks. */
  textAt(model: Model, path: string): string | undefined {
    const isThere = ({ parts }: Refusal) =>
      parts.some((part) => part.model === model && model.resolve(part.path, part.context) === path);
    return leftEntries.find(isRefusal).find(isThere)?.text;
  },

  inquiryOf: (field: RefusingField): ItemInquiry | undefined => ofField(field)?.inquiry,

  /** After the app, or Escape, has set a value. */
  settle(field: RefusingField): void {
    const refusal = ofField(field);
    const binding = refusal && bindingOf(field);
    if (binding && !isRefused(binding)) forget(refusal);
  },

  /** After the field has got a value or another record. */
  follow(field: RefusingField): void {
    if (!leftEntries.exist()) return;
    const binding = bindingOf(field);
    const refusal = binding && find(field, binding);
    const former = ofField(field);
    if (refusal === former) {
      const hasRecord = binding && placeOf(binding).record.key !== undefined;
      if (!hasRecord || !refusal || (refusal.record.key !== shownRecords.AWAITED && isRefused(binding))) return;
      if (isReplaced(refusal, binding)) forgetReplaced(refusal, binding);
      // The model only tells again what it holds.
      else if (!field._isTyping()) enterAgain(field, refusal);
      return;
    }
    refusals.leave(field);
    if (!binding || !refusal) return;
    if (isReplaced(refusal, binding)) {
      forgetReplaced(refusal, binding);
      return;
    }
    refusal.field = field;
    endReminder(refusal);
    enterAgain(field, refusal);
  },

  /** The field shows another record, or ends. */
  leave(field: RefusingField): void {
    const refusal = ofField(field);
    if (!refusal) return;
    leftEntries.drop(field);
    refusal.field = undefined;
    // What was entered before there was a record, or when that had been deleted, has none to come back with.
    if (refusal.record.key === undefined || refusal.parts.every(({ context }) => context?._isDeleted)) {
      forget(refusal);
      return;
    }
    remind(refusal);
    if (refusal.inquiry) {
      // A save for the record waits for the answer.
      refusal.bindings = refusal.reminder?.watches ?? [];
      refusal.inquiry.goOn();
    }
    const twin = findTwin(field, refusal);
    if (twin) refusals.follow(twin);
  },
};

Model.discards.attachEvent("discard", (event: VekEvent<Discard>) => {
  const { model, concerns } = event.getParameters();
  const isGivenUp = ({ parts }: Refusal) =>
    parts.some((part) => part.model === model && concerns(part.path, part.context));
  for (const refusal of leftEntries.find(isRefusal).filter(isGivenUp)) {
    forget(refusal);
    if (refusal.field && !model.bDestroyed) showValue(refusal.field);
  }
});

/** A field that has asked by itself has noted by now what came of it. */
function refuseLate(refusal: Refusal, reason: string): void {
  const { field, inquiry } = refusal;
  if (!leftEntries.has(refusal)) return;
  if (inquiry && !field?._isTyping() && storeAnswer(refusal, inquiry)) {
    forget(refusal);
    if (field) showValue(field);
    return;
  }
  inquiry?.end();
  refusal.inquiry = undefined;
  if (!field) {
    // Nobody has seen a mark, so the next save tells of the entry, unless that has been put right by then.
    if (inquiry) leftEntries.tellWithSave(refusal.bindings, () => refusal.isHomeless || leftEntries.has(refusal));
    refusals.end(refusal, refusal.isHomeless ? undefined : reason);
  } else if (!field._isTyping()) enterAgain(field, refusal);
}

/** @returns Whether the inquiry has found a value for the record. */
function storeAnswer(refusal: Refusal, inquiry: ItemInquiry): boolean {
  const { field, reminder, record, text, isValueUnread, shownValue = null } = refusal;
  const [binding, ...others] = field ? [bindingOf(field)] : (reminder?.watches ?? []);
  // Another record may have come to its place in the meantime.
  if (!binding || others.length || !shownRecords.isStill(record, shownRecords.at(binding))) return false;
  const value = inquiry.read(text, isValueUnread ? undefined : shownValue);
  if (value === undefined) return false;
  try {
    binding.setExternalValue(value);
    return true;
  } catch (error) {
    if (error instanceof ParseException || error instanceof ValidateException) return false;
    throw error;
  }
}

/** An entry that is still being looked into may reach its record yet. */
function loseHome(refusal: Refusal): void {
  if (!leftEntries.has(refusal)) return;
  refusal.isHomeless = true;
  if (!refusal.inquiry) forget(refusal);
}

/** Not the user enters something. */
let isComingBack = false;

function enterAgain(field: RefusingField, refusal: Refusal): void {
  const written = bindingsOf(field).flatMap((binding) => binding._getParts());
  isComingBack = true;
  for (const binding of written) binding._oVersion = refusal.version;
  try {
    field._enterAgain(refusal.text, refusal.reason);
  } finally {
    isComingBack = false;
    for (const binding of written) binding._oVersion = undefined;
  }
  const binding = bindingOf(field);
  if (binding && refusal.field === field) refusal.reasons = reasonsOf(binding);
}

const isRefusal = (entry: LeftEntry): entry is Refusal => "text" in entry;

function ofField(field: RefusingField): Refusal | undefined {
  const entry = leftEntries.shownBy(field);
  return entry && isRefusal(entry) ? entry : undefined;
}

function showValue(field: RefusingField): void {
  for (const name of field.aTextSettings) field.getBinding(name)?._fireChange({ reason: ChangeReason.Change });
  if (!field._isTyping()) field._dropText();
}

const bindingsOf = (field: RefusingField): PropertyBinding[] =>
  entryProperties.flatMap((name) => field.getBinding<PropertyBinding>(name) ?? []);
const bindingOf = (field: RefusingField): PropertyBinding | undefined => bindingsOf(field)[0];

function isRefused(binding: PropertyBinding): boolean {
  return binding._isRefusing() || reasonsOf(binding).length > 0;
}

function reasonsOf(binding: PropertyBinding): Message[] {
  return binding.oDataState?.getControlMessages().filter(({ validation }) => validation) ?? [];
}

/** Where a record stands twice, a text stays in the row that it was typed into as long as that shows the record. */
function find(field: RefusingField, binding: PropertyBinding): Refusal | undefined {
  const { record, path } = placeOf(binding);
  const { owner } = new FieldHome(field);
  const isMeant = (refusal: Refusal) =>
    refusal.owner === owner && refusal.path === path && shownRecords.isStill(refusal.record, record);
  const meant = leftEntries.find(isRefusal).filter(isMeant);
  const isFree = (refusal: Refusal) => !refusal.field || !showsRecord(refusal.field, refusal);
  return meant.find((refusal) => refusal.field === field) ?? meant.find(isFree);
}

/** Pages that are read while others insert records can bring a record twice. One of its rows may be the last to stay. */
function findTwin(field: RefusingField, refusal: Refusal): RefusingField | undefined {
  const isTwin = (child: ManagedObject | RefusingField) =>
    child !== field && "_enterAgain" in child && !child._isTyping() && showsRecord(child, refusal);
  return refusal.owner.findAggregatedObjects(true, isTwin)[0] as RefusingField | undefined;
}

function showsRecord(field: RefusingField, { record, path }: Refusal): boolean {
  const binding = bindingOf(field);
  const place = binding && placeOf(binding);
  return place !== undefined && place.record.key === record.key && place.path === path;
}

function placeOf(binding: PropertyBinding): Place {
  const parts = binding._getParts().map((part) => ({
    model: part.getModel(),
    path: part.getPath(),
    context: part.oContext,
    type: part.getType(),
    internalType: part.sInternalType,
  }));
  return { parts, record: shownRecords.at(binding._getParts()[0]), path: parts.map(({ path }) => path).join() };
}

function forget(refusal: Refusal | undefined): void {
  if (!refusal) return;
  // Who enters the same text again goes on with the inquiry.
  if (leftEntries.has(refusal)) refusal.inquiry?.end();
  leftEntries.end(refusal);
  endReminder(refusal);
}

/** The first value that the service tells replaces nothing. */
function isReplaced(refusal: Refusal, binding: PropertyBinding): boolean {
  const [value, shownValue] = [binding.getValue(), heldValues.shownBy(binding)];
  if (refusal.isValueUnread && !binding._isUnread())
    Object.assign(refusal, { value, shownValue, isValueUnread: false });
  const isStillNothing = heldValues.isNothing(shownValue) && heldValues.isNothing(refusal.shownValue);
  return !isStillNothing && !script.equal(value, refusal.value) && !script.equal(shownValue, refusal.shownValue);
}

/** The app or another user has replaced the entry; but a record that has yet to be read again has no value. */
function forgetReplaced(refusal: Refusal, binding: PropertyBinding): void {
  if (!binding._isUnread()) forget(refusal);
}

function remind(refusal: Refusal): void {
  refusal.reminder = new Reminder(refusal, () => forget(refusal));
}

function endReminder(refusal: Refusal): void {
  refusal.reminder?.end();
  refusal.reminder = undefined;
}

export default refusals;
