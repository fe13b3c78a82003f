import type Filter from "../../../Filter";
import type Sorter from "../../../Sorter";

const NOTHING = {
  aSorters: [] as Sorter[],
  aFilters: [] as Filter[],
  aApplicationFilters: [] as Filter[],
  sSortParams: undefined as string | undefined,
  sFilterParams: undefined as string | undefined,
  /** The entities' keys by position, with holes where nothing was read. */
  aKeys: [] as string[],
  /** Where the binding holds the whole list: its keys before filtering and sorting. */
  aAllKeys: undefined as string[] | undefined,
  iLength: 0,
  bLengthFinal: false,
  bLengthRequested: false,
  bDataAvailable: false,
  /** Whether sorting and filtering happen in the page just now. */
  bClientOperation: false,
  /** The mode Auto has found the collection too large for that. */
  bThresholdRejected: false,
};

/** The entities as one sort, filter or refresh puts them, as far as they have come. */
export type Order = typeof NOTHING;

/**
 * What a list binding shows, and what it has asked for since. The entities on show stay until the others come, and if these
 * can't be read, for good, with the order and the filters that they came by.
 */
export default class Orders {
  /** For the binding's prototype: its members are those of the entities that it reads. */
  static readonly members: PropertyDescriptorMap = Object.fromEntries(
    (Object.keys(NOTHING) as (keyof Order)[]).map((name) => [
      name,
      {
        get(this: { _oRows: Orders }) {
          return this._oRows.asked[name];
        },
        set(this: { _oRows: Orders }, value: never) {
          this._oRows.asked[name] = value;
        },
      },
    ]),
  );

  shown: Order = { ...NOTHING };
  next?: Order;
  /** The next ones could not be read. Others may have changed the data since, so no page fits behind those on show. */
  isFormer = false;

  /** That which the binding reads. */
  get asked(): Order {
    return this.next ?? this.shown;
  }

  /** From now on the binding asks for others. */
  begin(): void {
    this.isFormer = false;
    if (this.next || this.shown.aKeys.length) this.next = { ...this.asked };
    else this.shown = { ...this.asked };
  }

  /** The others are there, or nobody shows the former ones any more. */
  turn(): void {
    this.isFormer = false;
    this.shown = this.asked;
    this.next = undefined;
  }

  /** The others could not be read. @returns Whether former ones are still on show. */
  goBack(): boolean {
    if (!this.next) return false;
    this.next = undefined;
    this.isFormer = true;
    return true;
  }
}
