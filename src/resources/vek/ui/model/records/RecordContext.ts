import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import type ClientModel from "../ClientModel";
import Context from "../Context";
import type { EntryKey } from "../ListBinding";
import type { Value } from "../types";
import type RecordList from "./RecordList";

/** What knows where a record is: its list, or the context of the entry in which it lies. */
interface Holder {
  key?: EntryKey;
  readAt(context: RecordContext): Value;
  pathOf(context: RecordContext): string;
}

interface RecordContext extends Declared<typeof RecordContext> {
  oModel: ClientModel;
  _oHolder: Holder;
  /** The record's index in the list, negative while it isn't there; or its path below the entry. */
  _vPlace: number | string;
  /** Later contexts have a higher one. */
  _iNumber: number;
  /** What was handed out below the record, by the path from there. */
  _mLists?: Map<string, RecordList>;
  _mMembers?: Map<string, RecordContext>;
}

let count = 0;

/** Stands for a record in a list, or in an entry of one, wherever that moves. Without its record it is empty. */
const RecordContext = defineClass("vek.ui.model.records.RecordContext").extends(
  Context,
  {},
  {
    constructor: function (this: RecordContext, model: ClientModel, holder: Holder, place: number | string) {
      BaseObject.call(this);
      this.oModel = model;
      this._oHolder = holder;
      this._vPlace = place;
      this._iNumber = ++count;
    },

    /** The record; nothing if it is no longer in the model. */
    _getRecord(): Value {
      return this._oHolder.readAt(this);
    },

    /** Says what tells the entries of its list apart. */
    _identifyBy(key: EntryKey): void {
      if (typeof this._vPlace === "number") this._oHolder.key = key;
    },

    /** For the contexts of the records that lie in this one. */
    readAt(member: RecordContext): Value {
      const record = this._getRecord();
      return record === undefined ? undefined : this.oModel._getRecordIn(record, member._vPlace as string);
    },

    pathOf(member: RecordContext): string {
      return `${this.sPath}/${member._vPlace}`;
    },
  },
);

// Most contexts have nothing below them.
Object.assign(RecordContext.prototype, { _mLists: undefined, _mMembers: undefined });

// Worked out when it is asked for, so that a move of many records writes numbers only.
Object.defineProperty(RecordContext.prototype, "sPath", {
  get(this: RecordContext): string {
    return this._oHolder.pathOf(this);
  },
});

declare global {
  interface VekTypes {
    "vek.ui.model.records.RecordContext": RecordContext;
  }
}

export default RecordContext;
