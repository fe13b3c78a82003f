import log from "vek.util.log";
import type { Value } from "../../types";
import type EntityKind from "./_EntityKind";
import ODataHelper from "./_ODataHelper";
import type Context from "./Context";
import SyncPromise from "./lib/_SyncPromise";
import type ODataMetaModel from "./ODataMetaModel";

/** What stands above an entity, its own name there, and its position if it is one of a list. */
const STEPS = /^(.*)\/(?!\d+$)([^/]+)(?:\/\d+)?$/;

/**
 * Works out the address of a context's entity: by its set where the metadata name one, whichever way the entity was
 * reached, and otherwise by way of the entity that leads to it.
 */
export default class CanonicalPathFinder {
  constructor(
    private readonly metaModel: ODataMetaModel,
    private readonly context: Context,
  ) {}

  find(): SyncPromise<string> {
    const path = this.context.getPath();
    const [, above, name] = STEPS.exec(path) as string[];
    if (!this.metaModel._kindAt(path)?.isEntity)
      this.fail(`Not ${above ? "a navigation property" : "an entity set"}: ${name.split("(")[0]}`, path);
    return this.fetch(path).then((address) => `/${address}`);
  }

  /** Keys are only asked for where they become a part of the address. */
  private fetch(path: string): SyncPromise<string> {
    const kind = this.metaModel._kindAt(path) as EntityKind;
    const [, above, name] = STEPS.exec(path) as string[];
    const fetchWay = () =>
      above ? this.fetch(above).then((address) => `${address}/${name}`) : SyncPromise.resolve(name);
    const ownWay = name.endsWith(")") ? name : "";
    return (kind.isWithin ? fetchWay() : SyncPromise.resolve(ownWay)).then((way) => {
      const address = kind.addressOf({}, way);
      if (address) return address;
      return this.fetchEntity(path).then((entity) => {
        const found = entity && kind.addressOf(entity, way);
        // One that was read without its key is still known by the way.
        return found || (entity && !kind.isList ? fetchWay() : this.explain(kind, entity, path));
      });
    });
  }

  private fetchEntity(path: string): SyncPromise {
    const { context } = this;
    return path === context.getPath() ? context.fetchValue("") : context.fetchAbsoluteValue(path);
  }

  private explain({ type }: EntityKind, entity: Value, path: string): string {
    try {
      return ODataHelper.getKeyPredicate(type, entity);
    } catch (error) {
      return this.fail((error as Error).message, path);
    }
  }

  private fail(reason: string, entityPath: string): never {
    const path = this.context.getPath();
    const message = entityPath === path ? reason : `${reason} at ${entityPath}`;
    log.error(message, path, "vek.ui.model.odata.v4.ODataMetaModel");
    throw new Error(`${path}: ${message}`);
  }
}
