import leftEntries from "vek/ui/base/leftEntries";
import shownRecords from "vek/ui/base/shownRecords";
import BindingMode from "vek/ui/model/BindingMode";
import CompositeBinding from "vek/ui/model/CompositeBinding";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import type ComboBox from "../ComboBox";
import itemSteps from "./itemSteps";

/**
 * A text that is stored before the items have come may name one of them. Its key follows, also if the user has gone on to
 * another record since, and a save waits for that.
 */
export default function awaitKey(box: ComboBox): void {
  const text = box.bIsDestroyed ? "" : box.getValue();
  if (!text.trim() || box.getSelectedKey() || !box._oLoading.isReading) return;
  const isOfRecord = shownRecords.remember(box);
  const areSameItems = rememberItems(box);
  const binding = box.getBinding<PropertyBinding>("selectedKey");
  const isAsLeft = rememberEntry(box);
  const place = isAsLeft && binding?.getModel().bindProperty(binding.getPath(), binding.getContext());
  place?.setType(binding?.getType(), binding?.sInternalType);
  const take = () => {
    const item = !box.bIsDestroyed && areSameItems() && itemSteps.findTyped(box.getItems(), text);
    if (item && !isOfRecord()) {
      if (isAsLeft?.()) place?.setExternalValue(item.getKey());
    } else if (item && !box._isBeingEdited() && box.getValue() === text && !box.getSelectedKey()) {
      box._reportSelection(() => box.setSelectedItem(item));
    }
    place?.destroy();
  };
  const check = box._oLoading.whenEnded().then(take);
  if (binding) leftEntries.refuse(box, binding, check);
  if (binding && place) leftEntries.expect(shownRecords.at(binding), place, check);
}

function rememberItems(box: ComboBox): () => boolean {
  const binding = box.getBinding("items");
  const context = binding?.getContext();
  return () => box.getBinding("items") === binding && (!binding?.isRelative() || binding.getContext() === context);
}

/** @returns Whether the record still holds the text, and no key. Nothing if it doesn't hold both by itself. */
function rememberEntry(box: ComboBox): (() => boolean) | undefined {
  const parts = ["value", "selectedKey"].map((name) => {
    const binding = box.getBinding<PropertyBinding>(name);
    const isPlain = binding && !(binding instanceof CompositeBinding) && binding.isRelative();
    const context = isPlain && binding.getBindingMode() === BindingMode.TwoWay && binding.getContext();
    return context ? { context, path: binding.getPath() } : undefined;
  });
  const read = () => parts.map((part) => part?.context.getProperty(part.path));
  const before = read();
  return parts.every(Boolean) ? () => read().every((value, index) => value === before[index]) : undefined;
}
