import encoder from "vek.util.encoder";
import log from "vek.util.log";
import script from "vek.util.script";
import Context from "../../../Context";
import type { MaybeContext, Value } from "../../../types";
import type { RequestError } from "../../client/records";
import type { EntityType } from "../../metadata/schema";
import toFailure from "../../toFailure";
import Helper from "./Helper";
import type { BindingParameters, Entity, Journey, OnError, OnSuccess, Response } from "./records";
import selectAndExpand from "./selectAndExpand";

/** What is wanted of one entity: its type, and the entries of `select` and `expand` that begin there. */
interface Wanted {
  type?: EntityType;
  select: string[];
  expand: string[];
}

/**
 * With the failure, if the service has not said which entity it is, or that there is none.
 * @param none How it has said that.
 */
type OnContext = (context: Context | null, failure?: RequestError, none?: RequestError) => void;

/** Entities as `select` and `expand` ask for them: put together from the store, or read where it lacks something. */
export default class AssembledEntities extends Helper {
  /** A copy of the entity. Nothing if some of what the parameters ask for is not loaded. */
  getObject(path: string, context?: MaybeContext | BindingParameters, given?: BindingParameters): Value {
    const parameters = script.isPlainObject(context) ? (context as BindingParameters) : given;
    const resolved = this.model.resolve(path, context instanceof Context ? context : undefined);
    const value = resolved ? this.model._getObject(resolved) : this.model._getObject(path);
    if (!value?.__metadata?.uri) return value;
    if (!parameters?.select && !parameters?.expand) return script.deepCopy(value);
    const wanted = this.wantedAt(resolved, parameters);
    return wanted.type ? this.assemble(value, wanted) : value;
  }

  _isReloadNeeded(path: string, parameters?: BindingParameters): boolean {
    const value = this.model._getObject(path);
    return !this.model._isCreatedEntity(value) && this.isIncomplete(value, this.wantedAt(path, parameters));
  }

  /** Context and parameters may be left out before the callback. Gives nothing where the entity must be read first. */
  createBindingContext(path: string, ...rest: Value[]): MaybeContext {
    const at = rest.findIndex((argument) => typeof argument === "function");
    const [context, parameters]: [MaybeContext, BindingParameters?] = (at < 0 ? rest : rest.slice(0, at)) as [Value];
    const callback: OnContext | undefined = rest[at];
    const resolved = this.model.resolve(path, context);
    if (resolved && (rest[at < 0 ? 3 : at + 1] ?? this._isReloadNeeded(resolved, parameters))) {
      if (callback) this.readContext(path, context, parameters, callback);
      return undefined;
    }
    const canonical = this.model.resolve(path, context, true);
    const found = canonical ? this.model.getContext(canonical) : null;
    callback?.(found);
    return found;
  }

  createCustomParams(parameters?: BindingParameters): string {
    const write = (name: string, value: unknown) => `${name}=${encoder.encodeURL(String(value))}`;
    const options = Object.entries(parameters ?? {}).flatMap(([kind, given]) => {
      if (kind === "expand" || kind === "select") return given ? write(`$${kind}`, given) : [];
      return Object.entries(kind === "custom" ? (given ?? {}) : {}).flatMap(([name, value]) => {
        if (!name.startsWith("$")) return value == null ? name : write(name, value);
        log.warning(`${this.model} - Trying to set OData parameter '${name}' as custom query option!`);
        return [];
      });
    });
    return options.join("&");
  }

  /** Puts copies of the linked entities in the place of a record's links. */
  _restoreReferences(record: Entity, restored: Record<string, Entity | undefined> = {}): Entity {
    const restore = (key: string) => {
      const entity = restored[key] ? undefined : script.deepCopy(this.model._getObject(`/${key}`));
      if (entity) {
        restored[key] = entity;
        this._restoreReferences(entity, restored);
      }
      return restored[key];
    };
    for (const [name, link] of Object.entries(record)) {
      if (link?.__list) record[name] = { results: link.__list.map(restore).filter(Boolean) };
      else if (link?.__ref !== undefined) record[name] = link.__ref === null ? null : (restore(link.__ref) ?? {});
    }
    return record;
  }

  private wantedAt(path?: string, parameters?: BindingParameters): Wanted {
    return {
      type: this.model.oMetadata._getEntityTypeByPath(path),
      select: selectAndExpand._splitEntries(parameters?.select),
      expand: selectAndExpand._splitEntries(parameters?.expand),
    };
  }

  private wantedBelow({ type, select, expand }: Wanted, name: string): Wanted {
    return {
      type: type && this.model.oMetadata._getEntityTypeByNavProperty(type, name),
      select: selectAndExpand._filterSelectByNavProp(select, name),
      expand: selectAndExpand._filterExpandByNavProp(expand, name),
    };
  }

  private assemble(entity: Entity | undefined, wanted: Wanted): Entity | undefined {
    if (!entity) return undefined;
    const { type, select, expand } = wanted;
    const lacks = (what: string, name: string) => {
      log.fatal(`No data loaded for ${what} property: ${name} of entry: ${this.model.getKey(entity)}`);
      return undefined;
    };

    const result: Entity = {};
    for (const name of selectAndExpand._filterOwnSelect(select, type?.property)) {
      if (entity[name] === undefined && !this.model._isCreatedEntity(entity)) return lacks("select", name);
      result[name] = script.deepCopy(entity[name]);
    }
    result.__metadata = script.deepCopy(entity.__metadata);

    const expanded = selectAndExpand._filterOwnExpand(expand, select);
    for (const name of expanded) {
      const { __ref: key, __list: keys = key && [key] } = entity[name] ?? {};
      if (!keys) continue;
      const below = this.wantedBelow(wanted, name);
      const related = keys.map((each: string) => this.assemble(this.store.get(each), below));
      if (related.includes(undefined)) return lacks("expand", name);
      result[name] = key ? related[0] : related;
    }
    for (const name of selectAndExpand._filterOwnSelect(select, type?.navigationProperty)) {
      if (!expanded.includes(name)) result[name] = { __deferred: { uri: `${entity.__metadata.uri}/${name}` } };
    }
    return result;
  }

  private isIncomplete(entity: Entity | null | undefined, wanted: Wanted): boolean {
    const { type, select, expand } = wanted;
    if (!type || entity === null) return false;
    const isUnread = (name: string) => entity?.[name] === undefined || !!entity[name]?.__deferred;
    const isUnreadBelow = (name: string) => {
      const { __ref: key, __list: keys = key ? [key] : [] } = entity?.[name] ?? {};
      return keys.some((each: string) => this.isIncomplete(this.store.get(each), this.wantedBelow(wanted, name)));
    };
    return (
      !entity ||
      selectAndExpand._filterOwnSelect(select, type.property).some(isUnread) ||
      selectAndExpand._filterOwnExpand(expand, select).some((name) => isUnread(name) || isUnreadBelow(name))
    );
  }

  /** What a relative path led to is noted as a link in the entity where it starts. */
  private readContext(
    path: string,
    context: MaybeContext,
    parameters: BindingParameters | undefined,
    callback: OnContext,
  ): void {
    const resolved = this.model.resolve(path, context) as string;
    const askedAt = this.heart.tick();
    const link = (key: string | null, journey?: Journey) => {
      if (path && !path.startsWith("/") && context) this.store.link(context.getPath().slice(1), path, key, journey);
    };
    const success: OnSuccess = (data, { _journey: journey }: Response) => {
      const key = this.model._getKey(data) ?? null;
      link(key, journey);
      callback(key ? this.model.getContext(`/${key}`) : null);
    };
    const error: OnError = (failure) => {
      const isNone = toFailure(failure).kind === "gone";
      if (isNone) {
        link(null);
        this.helpers.inquiries.noteGone(resolved, failure, askedAt);
      }
      if (isNone) callback(null, undefined, failure);
      else callback(null, failure);
    };
    const { batchGroupId, groupId = batchGroupId } = parameters ?? {};
    this.model.read(resolved, { urlParameters: this.createCustomParams(parameters), groupId, success, error });
  }
}
