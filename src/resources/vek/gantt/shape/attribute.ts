import type { Datum, RowInfo } from "../drawingRecords";

/** Legends draw without a row. */
export type Row = RowInfo | null;
export type Getter<Value> = (datum?: Datum | null, row?: Row) => Value;

interface Configured {
  _isConfigured(name: string): boolean;
  _configFirst<Value>(name: string, datum?: Datum | null, isScaled?: boolean): Value;
}

/** Makes the getters of attributes that need no computing. All of them give way to the shape's configuration. */
const attribute = {
  /** Otherwise the property of that name. */
  plain: <Value>(name: string): Getter<Value> =>
    function (this: Configured, datum) {
      return this._configFirst(name, datum);
    },

  /** The same for pixels, which grow and shrink with the density. */
  size: (name: string): Getter<number> =>
    function (this: Configured, datum) {
      return this._configFirst(name, datum, true);
    },

  /** Otherwise this value. */
  fixed: <Value>(name: string, value: Value): Getter<Value> =>
    function (this: Configured, datum) {
      return this._isConfigured(name) ? this._configFirst(name, datum) : value;
    },
};

export default attribute;
