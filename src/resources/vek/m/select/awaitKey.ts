import leftEntries from "vek/ui/base/leftEntries";
import shownRecords from "vek/ui/base/shownRecords";
import BindingMode from "vek/ui/model/BindingMode";
import ClientModel from "vek/ui/model/ClientModel";
import CompositeBinding from "vek/ui/model/CompositeBinding";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import type { MaybeContext } from "vek/ui/model/types";
import type ComboBox from "../ComboBox";
import ItemInquiry from "./ItemInquiry";
import itemSteps from "./itemSteps";

/**
 * A text that is stored before the items have come may name one of them. Its key follows, also if the user has gone on to
 * another record since, or the box has ended, and a save waits for that.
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
  const inquiry = new ItemInquiry(box, (typed, items) => itemSteps.findTyped(items, typed)?.getKey());
  const take = () => {
    const item = areSameItems() && itemSteps.findTyped(box.getItems(), text);
    if (!isOfRecord()) {
      const key = item ? item.getKey() : inquiry.read(text, undefined);
      if (key !== undefined && isAsLeft?.()) place?.setExternalValue(key);
    } else if (item && !box._isBeingEdited() && box.getValue() === text && !box.getSelectedKey()) {
      box._reportSelection(() => box.setSelectedItem(item));
    }
    place?.destroy();
    inquiry.end();
  };
  const check = box._oLoading.whenEnded(inquiry).then(take);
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
    const isPlain = binding && !(binding instanceof CompositeBinding);
    const context = isPlain && binding.getBindingMode() === BindingMode.TwoWay && contextOf(binding);
    return context ? { context, path: binding.getPath() } : undefined;
  });
  const read = () => parts.map((part) => part?.context.getProperty(part.path));
  const before = read();
  return parts.every(Boolean) ? () => read().every((value, index) => value === before[index]) : undefined;
}

/** What a page holds by itself, such as for a dialog, needs no record. */
function contextOf(binding: PropertyBinding): MaybeContext {
  const model = binding.getModel();
  if (binding.isRelative()) return binding.getContext();
  return model instanceof ClientModel ? model.getContext("/") : undefined;
}
