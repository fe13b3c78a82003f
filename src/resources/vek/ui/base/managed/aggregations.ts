// biome-ignore-all lint/suspicious/noExplicitAny: by its name alone an aggregation may hold anything.
import log from "vek.util.log";
import objects from "vek.util.objects";
import DataType from "../DataType";
import type { Handler } from "../EventProvider";
import EventProvider from "../EventProvider";
import ManagedObject from "../ManagedObject";
import type { AggregationInfo } from "../settingInfo";
import stash from "../stash";
import family, { type Suppress } from "./family";

type Child = ManagedObject | null | undefined;

const MODIFY = "_modifyAggregation";
const FEW = 8;

/** The children that a managed object owns. */
const aggregations = {
  /** Gives the child back if the aggregation may hold it, and throws otherwise. */
  validateAggregation<Given>(this: ManagedObject, name: string, child: Given, multiple: boolean): Given {
    const info = this.getMetadata().getManagedAggregation(name);
    if (!info) throw new Error(`Aggregation "${name}" does not exist in ${this}`);
    if (info.multiple !== multiple) {
      const declared = info.multiple ? "0..n" : "0..1";
      throw new Error(`Aggregation '${name}' of ${this} used with wrong cardinality (declared as ${declared})`);
    }
    if ((!multiple && !child) || fits(child, info)) return child;
    throw new Error(`"${child}" is not valid for aggregation "${name}" of ${this}`);
  },

  /** The child, or a copy of the list of children. An empty aggregation takes the default as its content. */
  getAggregation<Content = any>(this: ManagedObject, name: string, defaultValue?: unknown): Content {
    if (defaultValue && !this._mAggregations?.[name]) this.mAggregations[name] = defaultValue;
    const content = this._mAggregations?.[name];
    return (Array.isArray(content) ? content.slice() : content || null) as Content;
  },

  /** -1 if the child is not in the list; -2 if the aggregation holds a single object, whichever. */
  indexOfAggregation(this: ManagedObject, name: string, child: unknown): number {
    const content = this._mAggregations?.[name];
    if (Array.isArray(content)) return content.indexOf(child);
    return content ? -2 : -1;
  },

  setAggregation<This extends ManagedObject>(this: This, name: string, child?: unknown, suppress?: boolean): This {
    const old = this._mAggregations?.[name];
    if ((old ?? null) === (child ?? null)) return this;
    const content = admit(this, name, child, false);
    family.change(this, suppress, () => {
      if (old instanceof ManagedObject && !old.bIsDestroyed) old.setParent(null);
      if (content === null || content === undefined) delete this.mAggregations[name];
      else this.mAggregations[name] = content;
      if (content instanceof ManagedObject) content.setParent(this, name, suppress);
      else family.invalidate(this, name);
    });
    return this;
  },

  /** A child that is in the list already moves to its end. */
  addAggregation<This extends ManagedObject>(this: This, name: string, child: Child, suppress?: boolean): This {
    if (!child) return this;
    const admitted = admit(this, name, child, true);
    const children = this._mAggregations?.[name];
    // `push` would make room for 17 more, which is most of what a row with a few cells needs.
    if (children?.length > FEW) children.push(admitted);
    else this.mAggregations[name] = children ? children.concat([admitted]) : [admitted];
    admitted.setParent(this, name, suppress);
    return this;
  },

  /** A child that is in the list already moves to the index. */
  insertAggregation<This extends ManagedObject>(
    this: This,
    name: string,
    child: Child,
    index?: number,
    suppress?: boolean,
  ): This {
    if (!child) return this;
    const { length } = this._mAggregations?.[name] ?? [];
    const admitted = admit(this, name, child, true);
    const position = Math.min(Math.max(index || 0, 0), length);
    if (index && index !== position) {
      log.warning(
        `ManagedObject.insertAggregation: index '${index}' out of range [0,${length}], forced to ${position}`,
      );
    }
    this.mAggregations[name] ??= [];
    this.mAggregations[name].splice(position, 0, admitted);
    admitted.setParent(this, name, suppress);
    return this;
  },

  /** @param which The child, its id or its index. */
  removeAggregation<Removed = any>(
    this: ManagedObject,
    name: string,
    which: Child | string | number,
    suppress?: boolean,
  ): Removed | null {
    const children = this._mAggregations?.[name];
    if (!Array.isArray(children)) return null;
    const index = findIndex(children, which);
    const child = children[index];
    if (!child) {
      if (typeof which === "number") {
        log.warning(`ManagedObject.removeAggregation called with invalid index: ${name}, ${index}`);
      }
      return null;
    }
    family.change(this, suppress, () => {
      children.splice(index, 1);
      child.setParent(null);
      family.invalidate(this, name);
    });
    return child;
  },

  removeAllAggregation<Removed = any>(this: ManagedObject, name: string, suppress?: boolean): Removed[] {
    const content = this._mAggregations?.[name];
    if (!content) return [];
    const children = Array.isArray(content) ? content : [content];
    family.change(this, suppress, () => {
      delete this.mAggregations[name];
      for (const child of children) child.setParent?.(null);
      family.invalidate(this, name);
    });
    return children;
  },

  destroyAggregation<This extends ManagedObject>(this: This, name: string, suppress?: Suppress): This {
    for (const placeholder of stash.of(this.sId)) {
      if (placeholder.sParentAggregationName === name) placeholder.destroy();
    }
    const content = this._mAggregations?.[name];
    if (!content) return this;
    family.change(this, suppress, () => {
      // Gone first, so that each child finds nothing to remove itself from.
      delete this.mAggregations[name];
      for (const child of Array.isArray(content) ? content.toReversed() : [content]) {
        if (!(child instanceof ManagedObject)) continue;
        child.destroy(suppress);
        this._fireModifyAggregation("remove", name, child);
      }
      family.invalidate(this, name);
    });
    return this;
  },

  /** The children, each followed by its own if `recursive` is set. The filter does not stop the descent. */
  findAggregatedObjects(
    this: ManagedObject,
    recursive?: boolean,
    filter?: (child: ManagedObject) => unknown,
  ): ManagedObject[] {
    const found: ManagedObject[] = [];
    const visit = ({ _mAggregations: contents }: ManagedObject) => {
      for (const name in contents) {
        const content = contents[name];
        for (const child of Array.isArray(content) ? content : [content]) {
          if (!(child instanceof ManagedObject)) continue;
          if (typeof filter !== "function" || filter(child)) found.push(child);
          if (recursive) visit(child);
        }
      }
    };
    visit(this);
    return found;
  },

  /** Listens to children that come to or leave one public aggregation, or any without a name. */
  _attachModifyAggregation<This extends ManagedObject>(
    this: This,
    name: string | null | undefined,
    data: object | null | undefined,
    handler: Handler,
    listener?: object,
  ): This {
    if (!name || this.getMetadata().hasAggregation(name)) this.attachEvent(toEventId(name), data, handler, listener);
    return this;
  },

  _detachModifyAggregation<This extends ManagedObject>(
    this: This,
    name: string | null | undefined,
    handler: Handler,
    listener?: object,
  ): This {
    return this.detachEvent(toEventId(name), handler, listener);
  },

  _fireModifyAggregation(this: ManagedObject, type: string, name: string | null | undefined, object: unknown): void {
    const { fireEvent } = EventProvider.prototype;
    if (name && this.hasListeners(toEventId(name))) fireEvent.call(this, toEventId(name), { type, name, object });
    if (this.hasListeners(MODIFY)) fireEvent.call(this, MODIFY, { type, name, object });
  },
};

/** Checks a child before anything changes, and takes it out first if it is in this very aggregation. */
function admit<Given>(parent: ManagedObject, name: string, given: Given, multiple: boolean): Given {
  const child = parent.validateAggregation(name, given, multiple);
  if (!(child instanceof ManagedObject)) return child;
  if (child.bIsDestroyed) family.refuseDestroyed.call(child);
  if (child.oParent === parent && child.sParentAggregationName === name) {
    parent._removeChild(child, name);
    child.oParent = null;
  }
  return child;
}

function fits(child: any, info: AggregationInfo): boolean {
  if (info._oClass && child instanceof (info._oClass as any)) return true;
  const declared = objects.getObject(info.type);
  if (typeof declared === "function" && child instanceof declared) {
    info._oClass = declared;
    return true;
  }
  if (child?.getMetadata?.().isInstanceOf(info.type)) return true;
  if (info.altTypes?.length && (child === null || child === undefined)) return true;
  return info.altTypes?.some((name) => DataType.getType(name)?.isValid?.(child)) || DataType.isInterfaceType(info.type);
}

function findIndex(children: ManagedObject[], which: Child | string | number): number {
  if (typeof which === "number") return which;
  if (typeof which === "string") return children.findIndex((child) => child?.getId() === which);
  return children.indexOf(which as ManagedObject);
}

const eventIds: Record<string, string> = Object.create(null);

/** Kept, since a text that is put together anew has to be hashed again for each child. */
function toEventId(name?: string | null): string {
  if (!name) return MODIFY;
  eventIds[name] ??= `${MODIFY}_${name}`;
  return eventIds[name];
}

export default aggregations;
