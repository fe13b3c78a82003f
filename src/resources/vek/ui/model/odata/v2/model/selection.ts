/*
 * Puts entities together from the store in the shape that `select` and `expand` describe, and
 * decides whether the store holds enough for that or the service must be asked. Both lists of
 * entries are handed down along the navigation properties, and each level keeps the entries that
 * lie below it, without their first step. Assembling and checking walk the same way, but where
 * data is missing the one logs and gives up while the other asks for a reload. A context that
 * needs a reload arrives through the callback, after the read.
 */
import encoder from "vek.util.encoder";
import log from "vek.util.log";
import script from "vek.util.script";
import Context from "../../../Context";
import type { MaybeContext, Value } from "../../../types";
import type { EntityType, Named } from "../../metadata/schema";
import type ODataModel from "../ODataModel";
import type { BindingParameters, Entity, OnError, OnSuccess } from "./records";

/** What is wanted of one entity: its type, and the entries of `select` and `expand` that begin there. */
interface Wanted {
  type?: EntityType;
  select: string[];
  expand: string[];
}

/**
 * Gets null where the path leads to no entity or the read has failed.
 */
type OnContext = (context: Context | null) => void;

/** Entities as `select` and `expand` ask for them: put together from the store, or read where it lacks something. */
const selection = {
  /** A copy of the entity. Nothing if some of what the parameters ask for is not loaded. */
  getObject(
    this: ODataModel,
    path: string,
    context?: MaybeContext | BindingParameters,
    given?: BindingParameters,
  ): Value {
    const parameters = script.isPlainObject(context) ? (context as BindingParameters) : given;
    const resolved = this.resolve(path, context instanceof Context ? context : undefined);
    const value = resolved ? this._getObject(resolved) : this._getObject(path);
    // Values without a metadata URI, such as a single property or a list of keys, are not
    // entities, so `select` and `expand` do not apply to them.
    if (!value?.__metadata?.uri) return value;
    if (!parameters?.select && !parameters?.expand) return script.deepCopy(value);
    const wanted = wantedAt(this, resolved, parameters);
    return wanted.type ? assemble(this, value, wanted) : value;
  },

  // An entity marked as created is not read again, however much it lacks.
  _isReloadNeeded(this: ODataModel, path: string, parameters?: BindingParameters): boolean {
    const value = this._getObject(path);
    return !this._isCreatedEntity(value) && isIncomplete(this, value, wantedAt(this, path, parameters));
  },

  /** Context and parameters may be left out before the callback. Gives nothing where the entity must be read first. */
  createBindingContext(this: ODataModel, path: string, ...rest: Value[]): MaybeContext {
    // The callback's position tells the arguments apart. In (path, context, callback, true) it
    // sits at 1, so the parameters stay undefined and the reload flag is rest[2]. Without a
    // callback the flag is expected at rest[3], behind the callback's empty place.
    const at = rest.findIndex((argument) => typeof argument === "function");
    const [context, parameters]: [MaybeContext, BindingParameters?] = (at < 0 ? rest : rest.slice(0, at)) as [Value];
    const callback: OnContext | undefined = rest[at];
    const resolved = this.resolve(path, context);
    // A flag of false suppresses the reload even where the store lacks something, because just
    // null and undefined fall through to the check.
    if (resolved && (rest[at < 0 ? 3 : at + 1] ?? this._isReloadNeeded(resolved, parameters))) {
      if (callback) readContext(this, path, context, parameters, callback);
      return undefined;
    }
    const canonical = this.resolve(path, context, true);
    const found = canonical ? this.getContext(canonical) : null;
    callback?.(found);
    return found;
  },

  // For example, { expand: "Items", custom: { a: 1, b: null } } becomes "$expand=Items&a=1&b".
  // Other kinds of parameters, such as `groupId`, do not belong in the URL and are passed over.
  createCustomParams(this: ODataModel, parameters?: BindingParameters): string {
    const write = (name: string, value: unknown) => `${name}=${encoder.encodeURL(String(value))}`;
    const options = Object.entries(parameters ?? {}).flatMap(([kind, given]) => {
      if (kind === "expand" || kind === "select") return given ? write(`$${kind}`, given) : [];
      return Object.entries(kind === "custom" ? (given ?? {}) : {}).flatMap(([name, value]) => {
        if (!name.startsWith("$")) return value == null ? name : write(name, value);
        log.warning(`${this} - Trying to set OData parameter '${name}' as custom query option!`);
        return [];
      });
    });
    return options.join("&");
  },

  _splitEntries: (text?: string): string[] => text?.match(/[^,\s]+/g) ?? [],

  // With the properties ID and Name, the entries ["Name", "Items/ID"] give ["Name"]. The result
  // keeps the order of the metadata, and names unknown there drop out.
  _filterOwnSelect(select: string[], properties: Named[] = []): string[] {
    const names = properties.map(({ name }) => name);
    return !select.length || select.includes("*") ? names : names.filter((name) => select.includes(name));
  },

  /** A navigation property that is not selected does not come, even if it is expanded. */
  _filterOwnExpand(expand: string[], select: string[]): string[] {
    const selected = select.map(firstStep);
    return [...new Set(expand.map(firstStep))].filter((name) => !select.length || selected.includes(name));
  },

  // The entries ["Items/ID", "Items"] give ["ID", "*"] for "Items": a navigation property that is
  // itself selected brings all properties of its target.
  _filterSelectByNavProp: (select: string[], name: string): string[] =>
    entriesBelow(select, name).concat(select.includes(name) ? "*" : []),

  _filterExpandByNavProp: entriesBelow,
};

const firstStep = (entry: string) => entry.split("/")[0];

/**
 * The slash takes part in the comparison, so that "Item" does not catch "Items/ID".
 */
function entriesBelow(entries: string[], name: string): string[] {
  return entries.filter((entry) => entry.startsWith(`${name}/`)).map((entry) => entry.slice(name.length + 1));
}

function wantedAt(model: ODataModel, path?: string, parameters?: BindingParameters): Wanted {
  return {
    type: model.oMetadata._getEntityTypeByPath(path),
    select: model._splitEntries(parameters?.select),
    expand: model._splitEntries(parameters?.expand),
  };
}

function wantedBelow(model: ODataModel, { type, select, expand }: Wanted, name: string): Wanted {
  return {
    type: type && model.oMetadata._getEntityTypeByNavProperty(type, name),
    select: model._filterSelectByNavProp(select, name),
    expand: model._filterExpandByNavProp(expand, name),
  };
}

/**
 * One missing piece, however deep, makes the whole result undefined, so a caller does not get a
 * half-filled entity without noticing.
 */
function assemble(model: ODataModel, entity: Entity | undefined, wanted: Wanted): Entity | undefined {
  if (!entity) return undefined;
  const { type, select, expand } = wanted;
  const lacks = (what: string, name: string) => {
    log.fatal(`No data loaded for ${what} property: ${name} of entry: ${model.getKey(entity)}`);
    return undefined;
  };

  const result: Entity = {};
  for (const name of model._filterOwnSelect(select, type?.property)) {
    if (entity[name] === undefined && !model._isCreatedEntity(entity)) return lacks("select", name);
    result[name] = script.deepCopy(entity[name]);
  }
  result.__metadata = script.deepCopy(entity.__metadata);

  const expanded = model._filterOwnExpand(expand, select);
  for (const name of expanded) {
    // A single link is handled as a list of one key, and line by line the same code serves both. A
    // link that is null or not loaded yields no keys and is left out of the result.
    const { __ref: key, __list: keys = key && [key] } = entity[name] ?? {};
    if (!keys) continue;
    const below = wantedBelow(model, wanted, name);
    const related = keys.map((each: string) => assemble(model, model.oData[each], below));
    if (related.includes(undefined)) return lacks("expand", name);
    result[name] = key ? related[0] : related;
  }
  // Navigation properties that were selected but not expanded appear as deferred links, built from
  // the entity's own URI.
  for (const name of model._filterOwnSelect(select, type?.navigationProperty)) {
    if (!expanded.includes(name)) result[name] = { __deferred: { uri: `${entity.__metadata.uri}/${name}` } };
  }
  return result;
}

/**
 * Null means that the entity is known not to exist, so reading again would bring nothing;
 * undefined means that it was not read. Without a type there is nothing to measure the entity
 * against.
 */
function isIncomplete(model: ODataModel, entity: Entity | null | undefined, wanted: Wanted): boolean {
  if (!wanted.type || entity === null) return false;
  if (!entity) return true;
  if (model._filterOwnSelect(wanted.select, wanted.type.property).some((name) => entity[name] === undefined)) {
    return true;
  }
  return model._filterOwnExpand(wanted.expand, wanted.select).some((name) => {
    const link = entity[name];
    if (link === undefined || link?.__deferred) return true;
    const keys: string[] = link?.__list ?? (link?.__ref ? [link.__ref] : []);
    // The recursion ends even where entities link back to each other, since the entries of
    // `expand` lose one step at each level.
    return keys.some((key) => isIncomplete(model, model.oData[key], wantedBelow(model, wanted, name)));
  });
}

/** What a relative path led to is noted as a link in the entity where it starts. */
function readContext(
  model: ODataModel,
  path: string,
  context: MaybeContext,
  parameters: BindingParameters | undefined,
  callback: OnContext,
): void {
  const link = (key: string | null) => {
    const parent = path && !path.startsWith("/") && context && model.oData[context.getPath().slice(1)];
    if (parent) parent[path] = { __ref: key };
  };
  const success: OnSuccess = (data) => {
    const key = model._getKey(data) ?? null;
    link(key);
    callback(key ? model.getContext(`/${key}`) : null);
  };
  // A 404 proves that nothing is there, so the link is stored as null. After other failures the
  // link stays as it was, and a later call can try again.
  const error: OnError = ({ statusCode }) => {
    if (Number(statusCode) === 404) link(null);
    callback(null);
  };
  const groupId = parameters?.groupId ?? parameters?.batchGroupId;
  model.read(model.resolve(path, context) as string, {
    urlParameters: model.createCustomParams(parameters),
    groupId,
    success,
    error,
  });
}

export default selection;
