import type { StoredBindingInfo } from "vek/ui/base/bindingInfo";
import shownRecords from "vek/ui/base/shownRecords";
import typedText from "vek/ui/base/typedText";
import type ListBinding from "vek/ui/model/ListBinding";
import type ComboBoxBase from "../ComboBoxBase";
import tellReadFailure from "../list/tellReadFailure";
import type ItemInquiry from "./ItemInquiry";

/** A combo box without items gets them from the service that its binding reads, or from its app. */
export default class ItemLoading {
  /** What goes on once they are there, by the name of the request. */
  private readonly waiting = new Map<unknown, () => void>();
  /** What tells those who wait for the end, by their inquiries. */
  private readonly ends = new Map<ItemInquiry, () => void>();

  constructor(private readonly box: ComboBoxBase) {}

  /** Whether the service is about to answer, as after a filter. */
  get isReading(): boolean {
    const { binding, startIndex, length } = this.box.getBindingInfo("items") ?? {};
    return this.box.getItems().length === 0 && Boolean(binding?._awaitsEntries(startIndex, length));
  }

  /** Who asks for the items then has the service asked again. */
  private get hasFailed(): boolean {
    const { failure, isOpen } = this.box.getBinding("items")?._oArrival ?? {};
    return !!failure && !isOpen;
  }

  /** The same without another attempt after a failure, which is for the user to begin. */
  get isStillReading(): boolean {
    return !this.hasFailed && this.isReading;
  }

  request(
    callback?: () => void,
    { name, busyIndicator = true }: { name?: string; busyIndicator?: boolean } = {},
  ): void {
    const { box, isReading } = this;
    // The text takes the place of the item that an earlier key was to lead to.
    if (name === "input") this.waiting.delete("key");
    if (box.getItems().length > 0 || !(isReading || box.hasLoadItemsEventListeners())) {
      // They may just have come, and the former request be about to go on.
      this.waiting.delete(name);
      callback?.();
      return;
    }
    // What the user does is meant for the record that is on show.
    const isOfRecord = shownRecords.remember(box);
    if (callback) this.waiting.set(name ?? callback, () => isOfRecord() && callback.call(box));
    if (box.bProcessingLoadItemsEvent) return;
    box.bProcessingLoadItemsEvent = true;
    if (busyIndicator || isReading) box._oList?.setBusy(true);
    if (!isReading) box.fireLoadItems();
  }

  /** Also without any items. If the box ends before them, or gets others, the inquiry has them. */
  whenEnded(inquiry: ItemInquiry): Promise<void> {
    this.request(undefined, { busyIndicator: false });
    return new Promise((resolve) => this.ends.set(inquiry, resolve));
  }

  /** Who waits for items that are given up goes on alone. */
  leave(): void {
    for (const [inquiry, end] of this.ends) {
      inquiry.goOn();
      inquiry.check.catch(end);
    }
    this.ends.clear();
    this.endSoon();
  }

  /** Nobody wants to go on any more. */
  forget(): void {
    this.waiting.clear();
  }

  /** An answer may bring nothing, be it that nothing fits or that the service is away. */
  follow({ binding }: StoredBindingInfo): void {
    (binding as ListBinding).attachEvent("dataReceived", async () => {
      await binding._whenCome();
      if (this.box.getBinding("items") !== binding) return;
      this.end();
      this.closeIfEmpty();
    });
  }

  /** Later, since an app's items come one by one. */
  endSoon(): void {
    const { box } = this;
    if (!box.bProcessingLoadItemsEvent || box.lifetime.isPending("loading")) return;
    box.lifetime.start("loading", 0, () => this.end());
  }

  /** Unless those of another filter, or of a binding that is new, are still to come. */
  private end(): void {
    const { box, ends, waiting } = this;
    if (!box.bProcessingLoadItemsEvent || this.isStillReading) return;
    const callbacks = [...ends.values(), ...waiting.values()];
    ends.clear();
    waiting.clear();
    box.bProcessingLoadItemsEvent = false;
    box._oList?.setBusy(false);
    for (const callback of callbacks) callback();
  }

  /** On phones the list has a field to type in. While the user types, that decides. */
  private closeIfEmpty(): void {
    const { box } = this;
    if (box.getItems().length > 0) return;
    if (this.hasFailed && box.isOpen()) tellReadFailure(box);
    if (box.getPickerType() !== "Dropdown") return;
    if (!typedText.isOf(box) && !this.isStillReading) box.close();
  }
}
