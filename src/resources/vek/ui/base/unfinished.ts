import type Binding from "vek/ui/model/Binding";
import type { MaybeContext } from "vek/ui/model/types";
import choices, { type Choosing } from "./choices";
import type ManagedObject from "./ManagedObject";
import family from "./managed/family";
import orphans from "./managed/orphans";
import propagation, { type PropagatedProperties } from "./managed/propagation";
import shownRecords, { type BoundText } from "./shownRecords";
import typedText from "./typedText";

type OwnMap = "oModels" | "oBindingContexts" | "mElementBindingContexts";

const { toKey } = propagation;
const WITH_CONTEXTS: OwnMap[] = ["oModels", "oBindingContexts", "mElementBindingContexts"];

/**
 * What the user has begun and not ended: half-typed text, and open choices. What takes the records from under them says
 * so here before it does. Then the text is committed first, and an open popup closes.
 */
const unfinished = {
  /** Whether a value that a model reports has to wait. */
  holdBack(object: ManagedObject, name: string, value: unknown): boolean {
    typedText.dropStray(object);
    return choices.holdBack(object, name) || typedText.holdBack(object, name, value);
  },

  /** Before the user is asked about what has been entered so far. */
  leaveAll(): void {
    settleIf(() => true);
  },

  /** Whether the user is at work in this very object. */
  isAt: (object: ManagedObject): boolean => object === typedText.getField() || object === choices.getChooser(),

  /** Before the object ends, or loses all that it inherits. */
  leave(object: ManagedObject): void {
    settleIf((one) => family.isWithin(one, object));
  },

  /** Before the object hands down another context. */
  leaveRecord(object: ManagedObject, context: MaybeContext, modelName?: string): void {
    settleIf((one) => {
      if (!inherits(one, object, modelName, WITH_CONTEXTS)) return false;
      const next = shownRecords.behind(context);
      const texts = shownRecords.textsOf(one);
      if (texts.length === 0) {
        // The app takes such a choice, and asks for the context then. It may give an open menu its record only now.
        const present = shownRecords.behind(one.getBindingContext(modelName));
        const isConcerned = one === choices.getChooser() || isKeptElsewhere(one, modelName);
        return isConcerned && one !== object && present !== undefined && present !== next;
      }
      const isLost = ({ binding, model }: BoundText) => {
        if (toKey(model) !== toKey(modelName) || !binding.isRelative()) return false;
        const present = binding.getContext();
        if (!present && typedText.isEarly(one)) return false;
        // Where the path leads on to another record, nobody knows yet whether the new context leads there too.
        const leadsOn = () => present !== context && binding._getRecordKey() !== shownRecords.behind(present);
        return shownRecords.behind(present) !== next || leadsOn();
      };
      return texts.some(isLost);
    });
  },

  /** Before the object hands down another model. */
  leaveModel(object: ManagedObject, modelName?: string): void {
    const isOf = ({ model }: BoundText) => toKey(model) === toKey(modelName);
    settleIf((one) => inherits(one, object, modelName, ["oModels"]) && shownRecords.textsOf(one).some(isOf));
  },

  /** Before an object that has lost its parent gets another one, which hands down this. */
  leaveParent(object: ManagedObject, { oModels, oBindingContexts }: PropagatedProperties): void {
    const [field, chooser] = [typedText.getField(), choices.getChooser()];
    // Each new row and all that is in it comes by here.
    if (!field && !chooser) return;
    const texts = [field, chooser].flatMap((one) => (one ? shownRecords.textsOf(one) : []));
    for (const { binding, model } of texts) {
      const key = toKey(model);
      // A row that moves within its list has its own.
      if (WITH_CONTEXTS.some((map) => key in object[map])) continue;
      if (oModels[key] === binding.getModel()) unfinished.leaveRecord(object, oBindingContexts[key], model);
      else unfinished.leaveModel(object, model);
    }
  },

  /** Before a binding tells another record's value. */
  leaveValue(binding: Binding): void {
    settleIf((one) => shownRecords.textsOf(one).some((text) => text.binding === binding));
  },

  /** Before a setting loses its binding. */
  leaveBinding(object: ManagedObject, name: string): void {
    settleIf((one) => object === one && [...one.aTextSettings, ...(one.aEntrySettings ?? [])].includes(name));
  },

  /** Later, since nodes that are only moved are on their way until then. */
  afterDrawing(): void {
    if (typedText.getField() || choices.getChooser())
      queueMicrotask(() => settleIf((one) => one._isClosed?.() ?? false));
  },
};

/** The text first: it may be that of the open popup. */
function settleIf(isLost: (one: Choosing) => boolean): void {
  const field = typedText.getField();
  if (field && isLost(field)) orphans.asBefore(field, typedText.leave);
  const chooser = choices.getChooser();
  if (chooser && isLost(chooser)) orphans.asBefore(chooser, choices.leave);
}

/** An app's field may keep what is entered in a setting of its own, also where it only draws the one that is typed into. */
function isKeptElsewhere(field: ManagedObject, modelName?: string): boolean {
  const written = Object.values(field.mBindingInfos).filter(({ binding }) => binding?.getBindingMode?.() === "TwoWay");
  const isKept = written.some((info) => (info.parts ?? [info]).some(({ model }) => toKey(model) === toKey(modelName)));
  const { oParent: outer, sParentAggregationName: name } = field;
  return isKept || (!!outer && !!name?.startsWith("_") && isKeptElsewhere(outer, modelName));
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

export default unfinished;
