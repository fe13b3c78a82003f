import type { Datum } from "../drawingRecords";

/**
 * The uids that a chart gives to what it draws. They are not written into the records, since another chart that shows
 * the same ones names them differently.
 */
export default class Uids {
  private readonly uids = new WeakMap<object, string>();

  readonly give = (record: object, uid: string): void => {
    this.uids.set(record, uid);
  };

  of(record: Datum | null | undefined): string | undefined {
    return record ? this.uids.get(record) : undefined;
  }
}
