import type { StoredBindingInfo } from "vek/ui/base/bindingInfo";
import heldValues from "vek/ui/base/heldValues";
import type Control from "vek/ui/core/Control";
import type Item from "vek/ui/core/Item";
import Message from "vek/ui/core/message/Message";
import type ListBinding from "vek/ui/model/ListBinding";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import getText from "../helpers/getText";

interface Choice extends Control {
  getItems(): Item[];
  /** While an app that was asked for items has yet to bring them. */
  bProcessingLoadItemsEvent?: boolean;
}

const NAMES: readonly string[] = ["selectedKey", "selectedKeys"];
/** By then a model has asked for the items that it lacks, and an app has set what belongs together. */
const PAUSE = 100;

/** What tells that a choice doesn't show what its record holds. */
const warnings = new WeakMap<Choice, Message>();

/**
 * A choice can't show a key that none of its items has, be it that they could not be read, or that the record's unit is
 * no longer offered. It is marked until the record has another key, or the item comes.
 */
const unshownKeys = {
  /** For the binding of its items. */
  watch(choice: Choice, { binding }: StoredBindingInfo): void {
    const markNow = () => {
      if (!choice.bIsDestroyed && choice.getBinding("items") === binding) unshownKeys.mark(choice);
    };
    binding.attachEvent("change", () => unshownKeys.markSoon(choice));
    binding.attachEvent("dataRequested", markNow);
    binding.attachEvent("dataReceived", markNow);
  },

  /** After items have come or gone, of which there may be many. */
  markSoon(choice: Choice): void {
    if (!NAMES.some((name) => choice.isBound(name)) || choice.lifetime.isPending("unshown")) return;
    choice.lifetime.start("unshown", PAUSE, () => mark(choice, true));
  },

  /** After the choice has got another record, or the record another key. */
  mark(choice: Choice): void {
    mark(choice, false);
  },

  /** After a setting has been brought into a model. */
  markWritten(choice: Choice, name: string): void {
    if (NAMES.includes(name) && warnings.has(choice)) mark(choice, false);
  },
};

function mark(choice: Choice, isSettled: boolean): void {
  const former = warnings.get(choice);
  const name = NAMES.find((each) => choice.getBinding(each));
  const binding = name && choice.getBinding<PropertyBinding>(name);
  if (!binding || (!former && hasOwnState(choice, binding))) return;
  const text = isUnshown(choice, name, binding) ? findText(choice, former) : undefined;
  if (!text && !former) return;
  if (text && text !== former?.message && !isSettled && !arrivalOf(choice)?.failure) {
    unshownKeys.markSoon(choice);
    return;
  }
  const warning = text === former?.message ? former : text && new Message({ type: "Warning", message: text });
  if (warning) warnings.set(choice, warning);
  else warnings.delete(choice);
  const dataState = binding.getDataState();
  const others = dataState.getControlMessages().filter((message) => message !== former);
  dataState.setControlMessages(warning ? [...others, warning] : others);
  binding.checkDataState();
}

/** Whether the app, or the field about a typed text, says something of its own. */
function hasOwnState(choice: Choice, binding: PropertyBinding): boolean {
  if (choice.isBound("valueState")) return true;
  return choice.getProperty("valueState") !== "None" && !binding.oDataState?.getMessages().length;
}

/** What the user is still choosing or typing changes nothing yet. */
function isUnshown(choice: Choice, name: string, binding: PropertyBinding): boolean {
  // A text that is bound, too, shows what there is.
  if (choice.isBound("value")) return false;
  const isStored = binding.getBindingMode() === "TwoWay";
  const held = [isStored ? heldValues.of(choice, name) : choice.getProperty(name)].flat();
  const keys = held.filter((key) => !heldValues.isNothing(key)).map(String);
  if (keys.length === 0) return false;
  const offered = new Set(choice.getItems().map((item) => item.getKey()));
  return keys.some((key) => !offered.has(key));
}

/** None while the items may be on their way. */
function findText(choice: Choice, former?: Message): string | undefined {
  const arrival = arrivalOf(choice);
  if (arrival?.failure) return getText("LIST_READ_FAILED");
  if (choice.getItems().length === 0 || choice.bProcessingLoadItemsEvent) return undefined;
  return arrival?.isOpen ? former?.message : getText("COMBOBOX_NOT_LISTED");
}

const arrivalOf = (choice: Choice) => choice.getBinding<ListBinding>("items")?._oArrival;

export default unshownKeys;
