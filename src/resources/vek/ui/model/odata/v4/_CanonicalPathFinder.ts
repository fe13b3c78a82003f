import log from "vek.util.log";
import type { Values } from "../../types";
import ODataHelper from "./_ODataHelper";
import type Context from "./Context";
import SyncPromise from "./lib/_SyncPromise";

type Piece = string | (() => SyncPromise<string>);

/**
 * Works out the address of a context's entity: by its set where the metadata name one, whichever way the entity was
 * reached, and otherwise by way of the entity that leads to it.
 */
export default class CanonicalPathFinder {
  private readonly container: Values;
  /** The last entity set or singleton on the way, and the properties since. */
  private set: Values = {};
  private since: string[] = [];
  private type: Values = {};
  /** The pieces of the address. Keys are only asked for where they become a part of it. */
  private pieces: Piece[] = [];
  /** The address by way of the entity that leads to this one, for one that was read without its key. */
  private detour?: Piece[];
  /** The address is that of a list, from which a key leads on. */
  private awaitsKey = false;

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

    let walked = `/${first}`;
    for (const [index, segment] of rest.entries()) {
      if (/^\d+$/.test(segment)) this.addKey(`${walked}/${segment}`);
      else this.follow(segment, walked, index === rest.length - 1);
      walked += `/${segment}`;
    }
    if (this.awaitsKey) this.addKey(path);
    return join(this.pieces).then((address) => `/${address}`);
  }

  private enterSet(name: string, predicate: string, detour?: Piece[]): void {
    const set: Values = this.container[name] ?? this.fail(`Not an entity set: ${name}`, this.context.getPath());
    this.set = set;
    this.since = [];
    this.detour = detour;
    this.type = this.scope[set.$Type];
    this.pieces = [encodeURIComponent(name) + predicate];
    this.awaitsKey = !predicate && set.$kind !== "Singleton";
  }

  private follow(segment: string, from: string, isLast: boolean): void {
    const name = nameOf(segment);
    const predicate = predicateOf(segment);
    const property: Values | undefined = this.type?.[name];
    const isNavigation = property?.$kind === "NavigationProperty";
    if (!property || (isLast && !isNavigation)) {
      this.fail(`Not a navigation property: ${name}`, this.context.getPath());
    }
    this.since.push(name);
    const target = this.set.$NavigationPropertyBinding?.[this.since.join("/")];
    if (this.awaitsKey) this.addKey(from);
    this.pieces.push(`/${segment}`);
    if (isNavigation && this.container[target]) {
      this.enterSet(target, predicate, property.$isCollection ? undefined : this.pieces);
    } else {
      this.awaitsKey = !!property.$isCollection && !predicate;
      this.type = this.scope[property.$Type];
    }
  }

  private addKey(entityPath: string): void {
    const { context, type, pieces, detour } = this;
    this.awaitsKey = false;
    this.pieces = [
      () => {
        const isOwn = entityPath === context.getPath();
        const entity = isOwn ? context.fetchValue("") : context.fetchAbsoluteValue(entityPath);
        return entity.then((found) => {
          try {
            return join([...pieces, ODataHelper.getKeyPredicate(type, found, this.scope)]);
          } catch (error) {
            return found && detour ? join(detour) : this.fail((error as Error).message, entityPath);
          }
        });
      },
    ];
  }

  private fail(reason: string, entityPath: string): never {
    const path = this.context.getPath();
    const message = entityPath === path ? reason : `${reason} at ${entityPath}`;
    log.error(message, path, "vek.ui.model.odata.v4.ODataMetaModel");
    throw new Error(`${path}: ${message}`);
  }
}

const join = (pieces: Piece[]): SyncPromise<string> =>
  SyncPromise.all(pieces.map((piece) => (typeof piece === "string" ? piece : piece()))).then((found) => found.join(""));

const predicateOf = (segment: string) => /\(.*/.exec(segment)?.[0] ?? "";
const nameOf = (segment: string) => decodeURIComponent(segment.split("(")[0]);
