import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import type { AggregationInfo } from "vek/ui/base/settingInfo";
import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import Lifetime from "vek/ui/util/Lifetime";
import modification from "./modification";

interface ManagedObjectObserver extends Declared<typeof ManagedObjectObserver> {
  /** Ends when the observing does. */
  _oObservation: Lifetime | undefined;
}

/** Stands in for a method. It gets the call of the object's own method, and the arguments. */
type Wrapper = (run: () => unknown, ...args: unknown[]) => unknown;

/** Each kind of change, with its generic methods and the key under which an aggregation names its own. */
const KINDS: [type: string, generic: string[], named: keyof AggregationInfo][] = [
  ["addOrSetAggregation", ["addAggregation", "setAggregation"], "_sMutator"],
  ["insertAggregation", ["insertAggregation"], "_sInsertMutator"],
  ["removeAggregation", ["removeAggregation"], "_sRemoveMutator"],
  ["removeAllAggregation", ["removeAllAggregation"], "_sRemoveAllMutator"],
  ["destroyAggregation", ["destroyAggregation"], "_sDestructor"],
];
/** These report what the aggregation held before. */
const EMPTYING = ["removeAllAggregation", "destroyAggregation"];
/**
 * Reports of these carry no parameters, so a listener learns that something changed but not what.
 */
const BINDING = ["bindProperty", "unbindProperty", "bindAggregation", "unbindAggregation"];

/** Reports the changes of one object, by standing in for the methods that change it. */
const ManagedObjectObserver = defineClass("vek.ui.dt.ManagedObjectObserver").extends(
  ManagedObject,
  {
    abstract: true,
    library: "vek.ui.dt",
    associations: { target: { type: "vek.ui.base.ManagedObject" } },
    events: { modified: modification, destroyed: {} },
  },
  {
    setTarget<This>(this: This, target?: ManagedObject | string | null): This {
      const observer = this as ManagedObjectObserver;
      observer.unobserve();
      // The instance is looked up by id in the element registry, so a target that is not
      // registered there is not observed.
      const instance = observer.setAssociation("target", target).getTargetInstance();
      if (instance) observer.observe(instance);
      return this;
    },

    getTargetInstance(): Element | undefined {
      return ElementRegistry.byId(this.getTarget());
    },

    observe(target: ManagedObject): void {
      this.unobserve();
      this._oObservation = new Lifetime();
      const report = () => this.fireModified();
      target.attachEvent("_change", report);
      this._oObservation.own(() => target.detachEvent("_change", report));
      this._wrap(target, "destroy", (run) => {
        // Ends the observation before the original runs, so that what destroy changes on the
        // object is not reported piece by piece. The listener gets a single destroyed event, once
        // the work is done.
        this.unobserve();
        return after(run, () => this.fireDestroyed());
      });
      for (const method of BINDING) this._wrap(target, method, (run) => after(run, report));
      this._observeParent(target);
      for (const kind of KINDS) this._observeAggregations(target, ...kind);
    },

    _observeParent(target: ManagedObject & { __bVekUiDtSupressParentChangeEvent?: boolean }): void {
      // A move takes the object out of its former parent by a second call within the first.
      let isMoving = false;
      this._wrap(target, "setParent", (run) => {
        // The inner call of a move passes straight through, and the outer call reports for both.
        if (isMoving) return run();
        const oldValue = target.getParent();
        let result: unknown;
        isMoving = true;
        try {
          result = run();
        } finally {
          isMoving = false;
        }
        const value = target.getParent();
        // Moving from parent A to parent B gives one report, with oldValue A and value B. Setting
        // the same parent again gives none.
        if (value !== oldValue && !target.__bVekUiDtSupressParentChangeEvent) {
          this.fireModified({ type: "setParent", value, oldValue, target: target as Element });
        }
        return result;
      });
    },

    _observeAggregations(target: ManagedObject, type: string, generic: string[], named: keyof AggregationInfo): void {
      /** The aggregations whose change a generic method has reported since their named method began. */
      const reported = new Set<string>();
      const report = (name: string, value: unknown) =>
        this.fireModified({ type, name, value, target: target as Element });
      const toReport = (name: string, given: unknown) =>
        EMPTYING.includes(type) ? target.getAggregation(name) : given;
      for (const method of generic) {
        this._wrap(target, method, (run, name, given) => {
          // Has to be read before the original runs: after removeAllAggregation or
          // destroyAggregation the former content is gone.
          const value = toReport(name as string, given);
          reported.add(name as string);
          return after(run, () => report(name as string, value));
        });
      }
      for (const { name, [named]: method } of Object.values(target.getMetadata().getAllAggregations())) {
        // Not every aggregation has a method of each kind, so those without one are skipped.
        if (typeof method !== "string") continue;
        this._wrap(target, method, (run, given) => {
          const value = toReport(name, given);
          // Forgets earlier reports, or a former direct call of the generic method would silence
          // this one. For example, addItem clears "items", and if it calls addAggregation("items",
          // x) inside, that call reports and the check below stays quiet. If it does not, the
          // named method reports by itself.
          reported.delete(name);
          return after(run, () => reported.has(name) || report(name, value));
        });
      }
    },

    _wrap(target: ManagedObject, name: string, wrapper: Wrapper): void {
      const observation = this._oObservation as Lifetime;
      const methods = target as unknown as Record<string, (...args: unknown[]) => unknown>;
      const original = methods[name];
      // Tells whether the method sat on the object itself or came from its prototype, which
      // decides how it is put back.
      const wasOwn = Object.hasOwn(target, name);
      const standIn = (...args: unknown[]) => {
        const run = () => original.apply(target, args);
        return observation.hasEnded ? run() : wrapper(run, ...args);
      };
      methods[name] = standIn;
      observation.own(() => {
        // Someone who has wrapped the method since still calls the stand-in.
        if (methods[name] !== standIn) return;
        if (wasOwn) methods[name] = original;
        else delete methods[name];
      });
    },

    unobserve(): void {
      // A second call finds nothing to end, so setTarget, observe, destroy and exit can each call
      // this without regard to the others.
      this._oObservation?.end();
      this._oObservation = undefined;
    },

    exit() {
      this.unobserve();
    },
  },
);

function after(run: () => unknown, then: () => unknown): unknown {
  // If the original throws, the report is skipped and the error goes on to the caller.
  const result = run();
  then();
  return result;
}

declare global {
  interface VekTypes {
    "vek.ui.dt.ManagedObjectObserver": ManagedObjectObserver;
  }
}

export default ManagedObjectObserver;
