import defineClass, { type Declared } from "vek/ui/base/defineClass";
import script from "vek.util.script";
import ClientModel from "../ClientModel";
import type Context from "../Context";
import makes from "../makes";
import parseJson from "../odata/client/parseJson";
import RecordContext from "../records/RecordContext";
import type { MaybeContext, Value, Values } from "../types";
import JSONListBinding from "./JSONListBinding";
import JSONPropertyBinding from "./JSONPropertyBinding";
import JSONTreeBinding from "./JSONTreeBinding";

interface JSONModel extends Declared<typeof JSONModel> {
  /** The record in which `_getObject` looked up its last step. */
  _oLastHolder?: object;
}

/** A model over nested records and lists, given or loaded from an address. */
const JSONModel = defineClass("vek.ui.model.json.JSONModel").extends(
  ClientModel,
  { publicMethods: ["setJSON", "getJSON"] },
  {
    constructor: function (this: JSONModel, dataOrUrl?: Value) {
      ClientModel.call(this);
      this._oLastHolder = undefined;
      if (typeof dataOrUrl === "string") this.loadData(dataOrUrl);
      else if (dataOrUrl) this.setData(dataOrUrl);
    },

    /** Makes that very record the model's data, or merges it into a copy of the present data. */
    setData(data: Value, merge?: boolean): void {
      this.oData = merge ? script.deepExtend(Array.isArray(this.oData) ? [] : {}, this.oData, data) : data;
      this._iChanges++;
      this.checkUpdate();
      this._tellLoaded();
    },

    setJSON(text: string, merge?: boolean): void {
      takeText(this, text, merge);
    },

    getJSON(): string {
      return JSON.stringify(this.oData);
    },

    loadData(
      url: string,
      parameters?: string | Values | null,
      async?: boolean,
      type?: string,
      merge?: boolean,
      cache?: boolean,
      headers?: Record<string, string>,
    ): void {
      const request = { url, parameters, async: async !== false, type: type || "GET", cache, headers, merge };
      this._load({ ...request, accept: "application/json" }, (text) => takeText(this, text || "{}", merge));
    },

    getProperty(path: string, context?: MaybeContext): Value {
      return this._getObject(path, context);
    },

    _getObject(path: string, context?: MaybeContext): Value {
      this._oLastHolder = undefined;
      if (path?.[0] === "/") return follow(this, this.oData, path);
      if (context) return follow(this, objectAt(this, context), path);
      return this.isLegacySyntax() ? follow(this, this.oData, path) : undefined;
    },

    setProperty(path: string, value: Value, context?: MaybeContext, async?: boolean): boolean {
      const resolved = this.resolve(path, context);
      if (!resolved || REACHES_PROTOTYPE.test(resolved)) return false;
      if (resolved === "/") {
        this.oData = value;
        this._iChanges++;
        this.checkUpdate(false, async);
        return true;
      }
      const slash = resolved.lastIndexOf("/");
      const holder = follow(this, this.oData, resolved.slice(0, slash));
      if (!isObject(holder)) return false;
      const member = resolved.slice(slash + 1);
      const isPlainChange = !isObject(holder[member]) && !isObject(value);
      // The context of a record that is gone leads there.
      if (Array.isArray(holder) && Number(member) < 0) return false;
      if (Array.isArray(holder) && isPlainChange) this._oRecords.beforeEdit(resolved, value);
      if (!isPlainChange || !Object.is(holder[member], value)) this._iChanges++;
      holder[member] = value;

      // A plain value concerns those who read its record. The rest are asked once, after a burst of such changes.
      const readers = isPlainChange && !async ? this._oBindings.readersOf(holder, member) : undefined;
      if (readers) for (const binding of readers) binding.checkUpdate();
      this.checkUpdate(false, async || !!readers);
      return true;
    },

    _getRoot(): Value {
      return this.oData;
    },

    _getEntriesIn(record: Value, steps: readonly string[]): readonly Value[] | undefined {
      const entries = walk(this, record, steps);
      if (!Array.isArray(entries)) return undefined;
      this._oLastHolder = entries;
      return entries;
    },

    _getRecordIn(record: Value, path: string): Value {
      return follow(this, record, path);
    },

    _getMembersOf(record: Value): Values | undefined {
      return script.isPlainObject(record) ? record : undefined;
    },

    bindProperty: makes(() => JSONPropertyBinding),
    bindList: makes(() => JSONListBinding),
    bindTree: makes(() => JSONTreeBinding),
  },
);

/** Writing there would change every object of the page. */
const REACHES_PROTOTYPE = /\/(__proto__|constructor\/prototype)(\/|$)/;

const isObject = (value: Value): boolean => typeof value === "object" && value !== null;

/** The value at a path below `start`. A path ends at its first empty step, or at a missing value. */
function follow(model: JSONModel, start: Value, path: string): Value {
  if (!path) return start;
  let node = start;
  for (let from = path[0] === "/" ? 1 : 0; from < path.length && node !== undefined && node !== null; ) {
    const slash = path.indexOf("/", from);
    if (slash === from) break;
    const to = slash < 0 ? path.length : slash;
    if (typeof node === "object") model._oLastHolder = node;
    node = node[path.slice(from, to)];
    from = to + 1;
  }
  return node;
}

/** Every binding of a row starts at the row's context, so its path is cut into steps only once. */
function objectAt(model: JSONModel, context: Context): Value {
  if (context instanceof RecordContext) return context._getRecord();
  context._aSteps ??= toSteps(context.sPath);
  return walk(model, model.oData, context._aSteps);
}

function walk(model: JSONModel, start: Value, steps: readonly (string | number)[]): Value {
  let node = start;
  // An iterator would cost more than the steps: this runs for each binding at each check.
  for (let index = 0; index < steps.length && node !== undefined && node !== null; index++) {
    if (typeof node === "object") model._oLastHolder = node;
    node = node[steps[index]];
  }
  return node;
}

const toSteps = (path: string) =>
  path
    .split("/")
    .filter(Boolean)
    .map((name) => (`${+name}` === name ? +name : name));

/** Gives the reason if the text is no JSON. */
function takeText(model: JSONModel, text: string, merge?: boolean): string | undefined {
  let data: Value;
  try {
    data = parseJson(text);
  } catch (error) {
    const reason = (error as SyntaxError).message;
    model.fireParseError({ url: "", errorCode: -1, reason, srcText: "", line: -1, linepos: -1, filepos: -1 });
    return reason;
  }
  model.setData(data, merge);
  return undefined;
}

declare global {
  interface VekTypes {
    "vek.ui.model.json.JSONModel": JSONModel;
  }
}

export default JSONModel;
