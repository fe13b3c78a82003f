import type { StoredBindingInfo } from "vek/ui/base/bindingInfo";
import type { VekEvent } from "vek/ui/base/Event";
import type Control from "vek/ui/core/Control";
import type Item from "vek/ui/core/Item";
import Message from "vek/ui/core/message/Message";
import hasReadFailed from "vek/ui/model/hasReadFailed";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import getText from "../helpers/getText";

interface Choice extends Control {
  getItemByKey(key: string): Item | null;
}

/** Those whose last read has failed, with what tells of it. */
const warnings = new WeakMap<Choice, Message>();

/** A choice whose items could not be read can't show what its record holds. It is marked until they come. */
const unreadItems = {
  /** For the binding of its items. */
  watch(choice: Choice, { binding }: StoredBindingInfo): void {
    binding.attachEvent("dataReceived", (event: VekEvent) => {
      if (choice.bIsDestroyed || choice.getBinding("items") !== binding) return;
      unreadItems.mark(choice, hasReadFailed(event));
    });
  },

  /** After the choice has got another record, or another key. */
  mark(choice: Choice, hasFailed = warnings.has(choice)): void {
    const former = warnings.get(choice);
    if (!former && !hasFailed) return;
    const warning = former ?? new Message({ type: "Warning", message: getText("LIST_READ_FAILED") });
    if (hasFailed) warnings.set(choice, warning);
    else warnings.delete(choice);
    for (const name of ["selectedKey", "selectedKeys"]) {
      const binding = choice.getBinding<PropertyBinding>(name);
      if (!binding) continue;
      const keys: string[] = [choice.getProperty(name) ?? []].flat();
      // A text that is bound, too, shows what there is.
      const isBlind = hasFailed && !choice.isBound("value") && keys.some((key) => key && !choice.getItemByKey(key));
      const others = binding
        .getDataState()
        .getControlMessages()
        .filter((message) => message !== warning);
      binding.getDataState().setControlMessages(isBlind ? [...others, warning] : others);
      binding.checkDataState();
    }
  },
};

export default unreadItems;
