import bindingInfo, { type StoredBindingInfo } from "vek/ui/base/bindingInfo";
import type { VekEvent } from "vek/ui/base/Event";
import type { PropagatedProperties } from "vek/ui/base/managed/propagation";
import type Control from "vek/ui/core/Control";
import type Item from "vek/ui/core/Item";
import type ListBinding from "vek/ui/model/ListBinding";
import Model, { type Discard } from "vek/ui/model/Model";
import getText from "../helpers/getText";
import SelectList from "../SelectList";

/** @returns The key, or the keys, that a text means. Nothing if some of it names no item. */
export type Reading = (text: string, items: Item[], present: unknown) => unknown;

/** Those that wait for an answer. */
const open = new Set<ItemInquiry>();

/**
 * Waits for the items that a combo box needs for a text. If the box goes on to another record meanwhile, or ends, they are
 * read for the text alone.
 */
export default class ItemInquiry {
  /** Rejected once the text is worth another attempt. */
  readonly check: Promise<void>;
  private answer = (): void => {};
  private readonly info: StoredBindingInfo;
  /** The models and records that the text was entered for. */
  private readonly surroundings: PropagatedProperties;
  /** The binding that reads the items at present. */
  private source?: ListBinding;
  private list?: SelectList;

  constructor(
    box: Control,
    private readonly reading: Reading,
  ) {
    this.check = new Promise((_, reject) => {
      this.answer = () => {
        open.delete(this);
        reject(new Error(getText("COMBOBOX_CHOOSE")));
      };
    });
    // Who waits for the box itself has the answer from there.
    this.check.catch(() => {});
    this.info = box.getBindingInfo("items") as StoredBindingInfo;
    this.surroundings = box._getPropertiesToPropagate();
    this.follow(this.info.binding);
  }

  private follow(binding: ListBinding): void {
    this.source = binding;
    open.add(this);
    binding._whenCome().then(() => binding === this.source && this.answer());
  }

  /** The model has ended, and answers no more. */
  loseModel(model: Model): void {
    if (this.source?.getModel() === model) this.answer();
  }

  /** The box shows another record, has other items, or has ended. */
  goOn(): void {
    if (this.list) return;
    this.list = new SelectList();
    this.list._inherit(this.surroundings, true);
    // The box may end, and its template with it.
    const template = this.info.template?.clone();
    const making = template && { template, factory: undefined, templateShareable: false as const };
    const info = { ...bindingInfo.copy(this.info), events: undefined, ...making };
    this.list.bindItems(info);
    const binding = this.list.getBinding<ListBinding>("items");
    if (binding) this.follow(binding);
    else this.answer();
  }

  /**
   * For an inquiry that has gone on, once the check has ended.
   * @param present What the box would show in place of the text. Nothing if nobody knows that yet.
   * @returns Nothing if the text is no value.
   */
  read(text: string, present: unknown): unknown {
    return this.reading(text, this.list?.getItems() ?? [], present);
  }

  end(): void {
    open.delete(this);
    this.list?.destroy();
    this.list = undefined;
  }
}

Model.discards.attachEvent("discard", (event: VekEvent<Discard>) => {
  const { model } = event.getParameters();
  if (model.bDestroyed) for (const inquiry of open) inquiry.loseModel(model);
});
