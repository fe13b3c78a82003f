import leftEntries from "vek/ui/base/leftEntries";
import shownRecords from "vek/ui/base/shownRecords";
import type ComboBox from "../ComboBox";
import itemSteps from "./itemSteps";

/** A text that is stored before the items have come may name one of them. Its key follows, and a save waits for that. */
export default function awaitKey(box: ComboBox): void {
  const text = box.bIsDestroyed ? "" : box.getValue();
  if (!text.trim() || box.getSelectedKey() || !box._oLoading.isReading) return;
  const isOfRecord = shownRecords.remember(box);
  const take = () => {
    const isLeft = !box.bIsDestroyed && isOfRecord() && !box._isBeingEdited() && box.getValue() === text;
    const item = isLeft && !box.getSelectedKey() && itemSteps.findTyped(box.getItems(), text);
    if (item) box._reportSelection(() => box.setSelectedItem(item));
  };
  const check = box._oLoading.whenEnded().then(take);
  const binding = box.getBinding("selectedKey");
  if (binding) leftEntries.refuse(box, binding, check);
}
