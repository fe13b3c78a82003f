import isolate from "vek/ui/util/isolate";
import log from "vek.util.log";
import EventProvider from "../EventProvider";
import ManagedObject from "../ManagedObject";
import stash from "../stash";
import unfinished from "../unfinished";
import family, { type Suppress } from "./family";
import orphans from "./orphans";
import propagation from "./propagation";

/** A managed object's place in the tree: its parent, the way of invalidation upwards, and its end. */
const parentage = {
  getParent(this: ManagedObject): ManagedObject | null {
    return this.oParent;
  },

  getEventingParent(this: ManagedObject): EventProvider | null | undefined {
    return this.oParent;
  },

  /** Asks to be drawn again; an object that is not drawn itself asks its parent. */
  invalidate(this: ManagedObject, _origin?: ManagedObject): void {
    this.oParent?.invalidate(this);
  },

  /** Called instead of `invalidate` when children came, went or moved. */
  invalidateAggregation(this: ManagedObject, _name: string, child?: ManagedObject): void {
    this.invalidate(child);
  },

  isInvalidateSuppressed(this: ManagedObject): boolean {
    return this.iSuppressInvalidate > 0 || Boolean(this.oParent?.isInvalidateSuppressed?.());
  },

  /** Without an aggregation's name the object inherits the parent's models, but is not destroyed with it. */
  setParent<This extends ManagedObject>(
    this: This,
    parent?: ManagedObject | null,
    name?: string | null,
    suppress?: boolean,
  ): This {
    if (this.bIsDestroyed) family.refuseDestroyed.call(this);
    if (!parent) {
      leaveParent(this);
      return this;
    }
    if (suppress) noteActivity();
    family.change(this, suppress, () => {
      if (this.sParentAggregationName) this.oParent?._removeChild(this, this.sParentAggregationName);
      const inherited = parent._getPropertiesToPropagate();
      unfinished.leaveParent(this, inherited);
      this.oParent = parent;
      this.sParentAggregationName = name;
      if (inherited !== this.oPropagatedProperties) {
        this.oPropagatedProperties = inherited;
        if (this.hasModel()) propagation.update(this, true);
        else this.fireModelContextChange();
      }
      if (!this.isInvalidateSuppressed()) parent.invalidateAggregation(name ?? "", this);
    });
    parent._fireModifyAggregation("insert", name, this);
    return this;
  },

  /** Takes a child out through the class's own accessors. */
  _removeChild(this: ManagedObject, child: ManagedObject, name?: string | null, suppress?: Suppress): void {
    if (!name) {
      log.error("Cannot remove aggregated child without aggregation name.", null, String(this));
      return;
    }
    const index = this.indexOfAggregation(name, child);
    // A parent that ends lets go of its children before it ends them, and is drawn no more.
    if (index === -1 && this._bIsBeingDestroyed) return;
    family.change(this, suppress, () => {
      const info = this.getMetadata().getAggregation(name);
      if (index >= 0) {
        if (info) family.call(this, info._sRemoveMutator, index);
        else this.removeAggregation(name, index, Boolean(suppress));
      } else if (index === -2 && this.getAggregation(name) === child) {
        if (info) family.call(this, info._sMutator, null);
        else this.setAggregation(name, null, Boolean(suppress));
      }
      family.invalidate(this, name);
    });
  },

  /** Ends the object and its children. */
  destroy(this: ManagedObject, suppress?: Suppress): void {
    unfinished.leave(this);
    if (this.bIsDestroyed) return;
    this._bIsBeingDestroyed = true;
    family.change(this, suppress, () => {
      // What is left behind by one that fails must not keep its place in the page.
      if (this.exit) isolate(() => this.exit?.());
      this._exitCompositeSupport?.();
      for (const name in this._mAggregations) this.destroyAggregation(name, suppress);
      for (const placeholder of stash.of(this.sId)) placeholder.destroy();
      this.deregister?.();
      if (this.sParentAggregationName) this.oParent?._removeChild(this, this.sParentAggregationName, suppress);
      this.oParent = null;
      unbindAll(this);
    });
    EventProvider.prototype.destroy.call(this);
    this.bIsDestroyed = true;
  },
};

function leaveParent(object: ManagedObject): void {
  object.oParent?._fireModifyAggregation("remove", object.sParentAggregationName, object);
  object.oParent = null;
  object.sParentAggregationName = null;
  if (object.oPropagatedProperties !== ManagedObject._oEmptyPropagatedProperties) {
    if (unfinished.isAt(object)) orphans.note(object);
    object.oPropagatedProperties = ManagedObject._oEmptyPropagatedProperties;
    if (!object._bIsBeingDestroyed) forgetInheritedSoon(object);
  }
  noteActivity();
}

/** Those that lost their parent during the running script. */
let newOrphans: ManagedObject[] | undefined;

/** Put off, because an object that only moves should keep its bindings. One timer serves all rows of a list. */
function forgetInheritedSoon(object: ManagedObject): void {
  if (newOrphans) {
    newOrphans.push(object);
    return;
  }
  const batch = [object];
  const close = () => {
    if (newOrphans === batch) newOrphans = undefined;
  };
  newOrphans = batch;
  // Not `queueMicrotask`: after a garbage collection it waits for the collector's end.
  Promise.resolve().then(close);
  setTimeout(() => {
    close();
    for (const orphan of batch) {
      if (orphan.oParent || orphan.bIsDestroyed) continue;
      unfinished.leave(orphan);
      orphans.forget(orphan);
      if (orphan.oParent || orphan.bIsDestroyed) continue;
      propagation.update(orphan, true);
    }
  });
}

/** A change that draws nothing still has to wake those who watch sizes. The monitor exists only in a page. */
function noteActivity(): void {
  (vek.util as { act?: { refresh(): void } }).act?.refresh();
}

function unbindAll(object: ManagedObject): void {
  const infos = object._mBindingInfos;
  for (const name in infos) {
    if (infos[name].factory) object.unbindAggregation(name, true);
    else object._dropBinding(infos[name]);
  }
  // All at once: to delete one key after the other takes far longer.
  if (infos) object._mBindingInfos = undefined;
  for (const key in object.mObjectBindingInfos) object.unbindObject(propagation.toName(key), true);
}

export default parentage;
