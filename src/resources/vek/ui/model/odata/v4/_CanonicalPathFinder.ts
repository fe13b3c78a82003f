import log from "vek.util.log";
import type { Values } from "../../types";
import ODataHelper from "./_ODataHelper";
import type Context from "./Context";
import SyncPromise from "./lib/_SyncPromise";

/** Works out the address of a context's entity that does not depend on the way by which it was reached. */
export default class CanonicalPathFinder {
  private readonly container: Values;
  /** The entity set or singleton; none within contained data. */
  private set?: Values;
  private setName = "";
  private type: Values = {};
  /** The pieces of the path so far, some of which wait for keys; none while the entity's key is still to come. */
  private pieces: unknown[] = [];

  constructor(
    private readonly scope: Values,
    private readonly context: Context,
  ) {
    this.container = scope[scope.$EntityContainer];
  }

  find(): SyncPromise<string> {
    const path = this.context.getPath();
    const [, first, ...rest] = path.split("/");
    this.enterSet(nameOf(first), predicateOf(first));
    if (!this.set) this.fail(`Not an entity set: ${this.setName}`, path);
    this.type = this.scope[this.set.$Type];

    let walked = `/${first}`;
    for (const segment of rest) {
      if (!/^\d+$/.test(segment)) this.navigate(segment, walked);
      else if (!this.set) this.pieces.push(this.fetchKey(`${walked}/${segment}`));
      walked += `/${segment}`;
    }
    if (!this.pieces.length) this.addEntity(path);
    return SyncPromise.all(this.pieces).then((pieces) => `/${pieces.join("")}`);
  }

  private enterSet(name: string, predicate: string): void {
    this.setName = name;
    this.set = this.container[name];
    this.pieces = predicate ? [encodeURIComponent(name) + predicate] : [];
  }

  private navigate(segment: string, from: string): void {
    const name = nameOf(segment);
    const property = this.type[name];
    if (property?.$kind !== "NavigationProperty")
      this.fail(`Not a navigation property: ${name}`, this.context.getPath());
    if (!this.set || property.$ContainsTarget) {
      if (!this.pieces.length) this.addEntity(from);
      this.pieces.push(`/${segment}`);
      this.set = undefined;
    } else {
      const target = this.set.$NavigationPropertyBinding?.[name];
      if (!this.container[target]) this.fail(`No entity set for navigation property: ${name}`, this.context.getPath());
      this.enterSet(target, predicateOf(segment));
    }
    this.type = this.scope[property.$Type];
  }

  private addEntity(entityPath: string): void {
    this.pieces.push(encodeURIComponent(this.setName));
    if (this.set?.$kind !== "Singleton") this.pieces.push(this.fetchKey(entityPath));
  }

  private fetchKey(entityPath: string): SyncPromise<string> {
    const { context, type } = this;
    const entity = entityPath === context.getPath() ? context.fetchValue("") : context.fetchAbsoluteValue(entityPath);
    return entity.then((found) => {
      try {
        return ODataHelper.getKeyPredicate(type, found);
      } catch (error) {
        return this.fail((error as Error).message, entityPath);
      }
    });
  }

  private fail(reason: string, entityPath: string): never {
    const path = this.context.getPath();
    const message = entityPath === path ? reason : `${reason} at ${entityPath}`;
    log.error(message, path, "vek.ui.model.odata.v4.ODataMetaModel");
    throw new Error(`${path}: ${message}`);
  }
}

const predicateOf = (segment: string) => /\(.*/.exec(segment)?.[0] ?? "";
const nameOf = (segment: string) => decodeURIComponent(segment.split("(")[0]);
