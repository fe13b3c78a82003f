import type { StoredBindingInfo } from "vek/ui/base/bindingInfo";
import type ListBinding from "vek/ui/model/ListBinding";
import type ComboBoxBase from "../ComboBoxBase";

/** A combo box without items gets them from the service that its binding reads, or from its app. */
export default class ItemLoading {
  /** What goes on once they are there, by the name of the request. */
  private readonly waiting = new Map<unknown, () => void>();

  constructor(private readonly box: ComboBoxBase) {}

  /** Whether the service is about to answer, as after a filter. */
  get isReading(): boolean {
    const { binding, startIndex, length } = this.box.getBindingInfo("items") ?? {};
    return this.box.getItems().length === 0 && Boolean(binding?._awaitsEntries(startIndex, length));
  }

  request(
    callback?: () => void,
    { name, busyIndicator = true }: { name?: string; busyIndicator?: boolean } = {},
  ): void {
    const { box, isReading } = this;
    if (box.getItems().length > 0 || !(isReading || box.hasLoadItemsEventListeners())) {
      callback?.();
      return;
    }
    if (callback) this.waiting.set(name ?? callback, callback);
    if (box.bProcessingLoadItemsEvent) return;
    box.bProcessingLoadItemsEvent = true;
    if (busyIndicator || isReading) box._oList?.setBusy(true);
    if (!isReading) box.fireLoadItems();
  }

  /** Nobody wants to go on any more. */
  forget(): void {
    this.waiting.clear();
  }

  /** An answer may bring nothing, be it that nothing fits or that the service is away. */
  follow({ binding }: StoredBindingInfo): void {
    (binding as ListBinding).attachEvent("dataReceived", () => {
      this.endSoon();
      this.box.lifetime.start("received", 0, () => this.closeIfEmpty());
    });
  }

  /** Later, since items come one by one. */
  endSoon(): void {
    const { box, waiting } = this;
    if (!box.bProcessingLoadItemsEvent || box.lifetime.isPending("loading")) return;
    box.lifetime.start("loading", 0, () => {
      const callbacks = [...waiting.values()];
      waiting.clear();
      box.bProcessingLoadItemsEvent = false;
      box._oList?.setBusy(false);
      for (const callback of callbacks) callback.call(box);
    });
  }

  /** On phones the list has a field to type in. */
  private closeIfEmpty(): void {
    const { box } = this;
    if (box.getItems().length === 0 && box.getPickerType() === "Dropdown") box.close();
  }
}
