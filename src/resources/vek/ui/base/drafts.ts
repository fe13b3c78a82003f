import type Binding from "vek/ui/model/Binding";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import type { MaybeContext } from "vek/ui/model/types";
import script from "vek.util.script";
import type { StoredBindingInfo } from "./bindingInfo";
import type ManagedObject from "./ManagedObject";
import propagation from "./managed/propagation";
import showing from "./showing";

/** An object that users choose in: from a popup, or by a gesture or key whose end the model has yet to hear of. */
export interface Choosing extends ManagedObject {
  /** The settings that its text shows. */
  readonly aTextSettings: readonly string[];
  /** Others that the user's entries become, such as tokens: the text belongs to their record too. */
  readonly aEntrySettings?: readonly string[];
  /** Closes its popup, or ends the gesture, as if the user had left. */
  _leave(): unknown;
  /** Whether a drawing has taken it out of the page, or made it read-only. */
  _isClosed?(): boolean;
}

/** An object that users type into. */
export interface Typing extends Choosing {
  /** Whether its text has yet to be committed. */
  _isTyping(): boolean;
  /** Also commits half-typed text, and gives the focus away. @returns False if there was nothing to leave. */
  _leave(): boolean;
  _isClosed(): boolean;
  /** Shows the value in place of the text. */
  _dropText(): void;
  /** After a binding has brought a value that it had to report. */
  _onValueDelivered?(name: string): void;
}

type OwnMap = "oModels" | "oBindingContexts" | "mElementBindingContexts";

const { toKey } = propagation;
const WITH_CONTEXTS: OwnMap[] = ["oModels", "oBindingContexts", "mElementBindingContexts"];

/** Typed into last. Only one object can have the focus, and so half-typed text. */
let field: Typing | undefined;
/** What the text belongs to: a record for each binding. */
let records: unknown[] = [];
/** The settings' values before the first keystroke. Some follow the typing. */
let former: Record<string, unknown> = {};
/** The settings for which a model has reported another value meanwhile. */
let waiting = new Set<string>();
/** While the app is told of a keystroke: what the models said of the text's settings before. */
let forms: Record<string, unknown> | undefined;
/** What stood there may never be stored: the same text is worth committing once more. */
let isRepeatable = false;
/** Chosen in last; its popup may be open. */
let chooser: Choosing | undefined;
/** What was chosen before the popup opened, for which records, and whether a model has reported others meanwhile. */
let formerChoice: { values: unknown[]; records: unknown[]; isOutdated: boolean } | undefined;

/**
 * Knows where the user is typing, and for which records. New values wait until the text is committed or given up. What
 * takes the records from under the text says so here before it does, and the text is committed first. An open popup
 * closes then, too.
 */
const drafts = {
  /** With each keystroke. What is typed in a part, such as a phone's dialog, is the whole's. */
  begin(part: Typing): void {
    const typing = wholeOf(part);
    if (field && field !== typing && isWithin(typing, field)) return;
    if (field !== typing) {
      if (field) drafts.giveUp(field);
      former = Object.fromEntries(typing.aTextSettings.map((name) => [name, typing.getProperty(name)]));
    }
    field = typing;
    records = recordsOf(typing);
    isRepeatable ||= isUnconfirmed(typing);
  },

  /** Before choices open, with each step among them, and when a gesture begins. */
  choose(part: Choosing): void {
    chooser = wholeOf(part);
    formerChoice = { values: entriesOf(chooser), records: recordsOf(chooser), isOutdated: false };
  },

  /** For a popup that takes several entries, after it has closed: what was chosen outlasts what the model said. */
  endChoice(object: ManagedObject): void {
    if (!chooser || object !== chooser) return;
    const { aEntrySettings: names = [] } = chooser;
    const [before, now] = [formerChoice, entriesOf(chooser)];
    const isSame = before && standsFor(chooser, before.records);
    chooser = formerChoice = undefined;
    if (!before?.isOutdated) return;
    for (const [index, name] of names.entries()) {
      const isNews = isSame && !script.equal(now[index], before.values[index]);
      if (!isNews) object.updateProperty(name);
      else object.updateModelProperty(name, now[index], now[index]);
    }
  },

  /** Whether the object, or what it is a part of, was typed into last, and stands for the same records since. */
  isOf(object: ManagedObject): boolean {
    return field !== undefined && isWithin(object, field) && hasRecords(field);
  },

  /** Whether the object's text is to be committed although it is the value already. Of a part, the whole decides. */
  isRepeatable: (object: ManagedObject): boolean => isRepeatable && object === field,

  /** For what answers later. @returns Tells whether the object still stands for its present records. */
  remember(object: Typing): () => boolean {
    const before = recordsOf(object);
    return () => standsFor(object, before);
  },

  /** For a press on the object. @returns Tells whether it still stands for the records whose contexts it has now. */
  rememberContexts(object: ManagedObject | undefined): () => boolean {
    const contextsNow = () => object?._getPropertiesToPropagate().oBindingContexts ?? {};
    const before = Object.entries(contextsNow()).map(([name, context]) => [name, recordOf(context)] as const);
    return () => {
      const now = contextsNow();
      // A context whose record had yet to be read was its own answer.
      return before.every(([name, record]) => !record || [now[name], recordOf(now[name])].includes(record));
    };
  },

  /** Drops text that has got another record under it in a way that was not said here: it is too late to commit it. */
  dropStray(object: ManagedObject): void {
    if (!field || object !== field || hasRecords(field)) return;
    const stray = field;
    end();
    showing.run(stray, () => stray._dropText());
  },

  /**
   * Whether a value that a model reports has to wait. It may be what the model has made of the text itself, and "12."
   * must not lose its point.
   */
  holdBack(object: ManagedObject, name: string, value: unknown): boolean {
    drafts.dropStray(object);
    const isChoice = object === chooser && chooser.aEntrySettings?.includes(name);
    if (isChoice && formerChoice && standsFor(chooser as Choosing, formerChoice.records)) {
      formerChoice.isOutdated = true;
      return true;
    }
    if (!field || object !== field || !field.aTextSettings.includes(name) || !field._isTyping()) return false;
    if (forms && value !== forms[name]) return false;
    waiting.add(name);
    return true;
  },

  /** For the event that tells the app of a keystroke: a value that the app sets in answer is meant for the text. */
  answer(report: () => void): void {
    const before = forms;
    forms = field && formsOf(field);
    try {
      report();
    } finally {
      forms = before;
    }
  },

  /** @param take Makes the text the value. @returns False if that was no news; then the newest values are shown. */
  commit(object: ManagedObject, take: () => boolean): boolean {
    if (object !== field) return take();
    if (!hasRecords(field)) {
      drafts.dropStray(object as Typing);
      return false;
    }
    isRepeatable ||= isUnconfirmed(field);
    const isRepeated = isRepeatable && field._isTyping();
    const names = [...end()];
    const before = names.map((name) => object.getProperty(name));
    const isNews = take();
    if (isRepeated && !isNews) {
      writeAgain(object as Typing);
      return false;
    }
    for (const [index, name] of names.entries()) {
      const value = object.getProperty(name);
      if (isNews && value !== before[index]) continue;
      // What has followed the typing is not written by the commit, though the model has had another value since.
      if (isNews && value !== former[name]) object.updateModelProperty(name, value, value);
      else object.updateProperty(name);
    }
    return isNews;
  },

  /** Shows the newest values, in place of any text. */
  giveUp(object: ManagedObject): void {
    if (object === field) for (const name of end()) object.updateProperty(name);
  },

  /** Before the object ends, or loses all that it inherits. */
  leave(object: ManagedObject): void {
    settleIf((one) => isWithin(one, object));
  },

  /** Before the object hands down another context. */
  leaveRecord(object: ManagedObject, context: MaybeContext, modelName?: string): void {
    settleIf((one) => {
      if (!inherits(one, object, modelName, WITH_CONTEXTS)) return false;
      const next = recordOf(context);
      const texts = textsOf(one);
      if (texts.length === 0) {
        // The app takes such a choice, and asks for the context then. It may give an open menu its record only now.
        const present = recordOf(one.getBindingContext(modelName));
        return one === chooser && one !== object && present !== undefined && present !== next;
      }
      const isLost = ({ binding, model }: BoundText) => {
        if (toKey(model) !== toKey(modelName) || !binding.isRelative()) return false;
        const present = binding.getContext();
        // Where the path leads on to another record, nobody knows yet whether the new context leads there too.
        const leadsOn = () => present !== context && binding._getRecord() !== recordOf(present);
        return recordOf(present) !== next || leadsOn();
      };
      return texts.some(isLost);
    });
  },

  /** Before the object hands down another model. */
  leaveModel(object: ManagedObject, modelName?: string): void {
    const isOf = ({ model }: BoundText) => toKey(model) === toKey(modelName);
    settleIf((one) => inherits(one, object, modelName, ["oModels"]) && textsOf(one).some(isOf));
  },

  /** Before a binding tells another record's value. */
  leaveValue(binding: Binding): void {
    settleIf((one) => textsOf(one).some((text) => text.binding === binding));
  },

  /** Before a setting loses its binding. */
  leaveBinding(object: ManagedObject, name: string): void {
    settleIf((one) => object === one && one.aTextSettings.includes(name));
  },

  /** Later, since nodes that are only moved are on their way until then. */
  afterDrawing(): void {
    if (field || chooser) queueMicrotask(() => settleIf((one) => one._isClosed?.() ?? false));
  },
};

interface BoundText {
  binding: Binding;
  model?: string;
}

/** The text first: it may be that of the open popup. */
function settleIf(isLost: (one: Choosing) => boolean): void {
  if (field && isLost(field)) {
    const left = field;
    showing.aside(() => left._leave());
    if (field === left) end();
  }
  if (chooser && isLost(chooser)) {
    const left = chooser;
    showing.aside(() => left._leave());
    if (chooser === left) chooser = undefined;
  }
}

function end(): Set<string> {
  const names = waiting;
  field = undefined;
  waiting = new Set();
  isRepeatable = false;
  return names;
}

function isUnconfirmed(typing: Typing): boolean {
  return typing.aTextSettings.some((name) => typing.getBinding<PropertyBinding>(name)?._isUnconfirmed());
}

const entriesOf = (one: Choosing): unknown[] => (one.aEntrySettings ?? []).map((name) => one.mProperties[name]);

function writeAgain(typing: Typing): void {
  for (const name of typing.aTextSettings) {
    const value = typing.getProperty(name);
    if (typing.getBinding(name)) typing.updateModelProperty(name, value, value);
  }
}

function wholeOf<Part extends Choosing>(part: Part): Part {
  const { oParent: parent, sParentAggregationName: name } = part;
  return parent && "_isTyping" in parent && name?.startsWith("_") ? wholeOf(parent as Part) : part;
}

function isWithin(object: ManagedObject, outer: ManagedObject): boolean {
  for (let one: ManagedObject | null = object; one; one = one.oParent) if (one === outer) return true;
  return false;
}

/** Whether the object is below the other, and nothing between the two has an own entry in these maps. */
function inherits(object: ManagedObject, outer: ManagedObject, modelName: string | undefined, maps: OwnMap[]): boolean {
  const key = toKey(modelName);
  for (let one: ManagedObject | null = object; one; one = one.oParent) {
    if (one === outer) return true;
    for (const map of maps) if (key in one[map]) return false;
  }
  return false;
}

function formsOf(typing: Typing): Record<string, unknown> {
  const bound = typing.aTextSettings.filter((name) => typing.getBinding(name));
  return Object.fromEntries(bound.map((name) => [name, formOf(typing.getBinding(name) as PropertyBinding)]));
}

/** Nothing for a value that the binding's type cannot format. */
function formOf(binding: PropertyBinding): unknown {
  try {
    return binding.getExternalValue();
  } catch {
    return undefined;
  }
}

const hasRecords = (typing: Typing) => standsFor(typing, records);

/** A context whose record had yet to be read when it was asked for was its own answer. */
function standsFor(one: Choosing, before: unknown[]): boolean {
  const contexts = textsOf(one).map(({ binding }) => binding.isRelative() && binding.getContext());
  const now = recordsOf(one);
  const isKept = (record: unknown, index: number) => record === before[index] || contexts[index] === before[index];
  return now.length === before.length && now.every(isKept);
}

function recordsOf(one: Choosing): unknown[] {
  return textsOf(one).map(({ binding }) => binding._getRecord());
}

function recordOf(context: MaybeContext): unknown {
  return context ? context.getModel().keyOf(context) : undefined;
}

function textsOf(one: Choosing): BoundText[] {
  return [...one.aTextSettings, ...(one.aEntrySettings ?? [])].flatMap((name) => {
    const info = one.getBindingInfo(name) as StoredBindingInfo | undefined;
    if (!info?.binding) return [];
    const parts: Binding[] | undefined = info.binding.getBindings?.();
    return (info.parts ?? [info]).map(({ model }, index) => ({ binding: parts?.[index] ?? info.binding, model }));
  });
}

export default drafts;
