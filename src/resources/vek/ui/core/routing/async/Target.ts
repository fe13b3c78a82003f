import type ManagedObject from "vek/ui/base/ManagedObject";
import log from "vek.util.log";
import type View from "../../mvc/View";
import History from "../History";
import recovery from "../recovery";
import type Target from "../Target";
import type { Display } from "../types";

type Sequence = Promise<Display | undefined>;

interface Arrival {
  view: View;
  failure?: { name?: string; error: unknown };
}

let requestCount = 0;
/** By control and aggregation, the number of the latest request that has put its view there. */
const latestRequests = new WeakMap<ManagedObject, Record<string, number>>();

function isLatest(request: number, control: ManagedObject, aggregation: string): boolean {
  const latest = latestRequests.get(control);
  if ((latest?.[aggregation] ?? 0) > request) return false;
  latestRequests.set(control, { ...latest, [aggregation]: request });
  return true;
}

export default {
  display(this: Target, data?: unknown): Promise<Display> {
    return this._display(data, Promise.resolve()).catch((failure: unknown) => {
      if (failure instanceof Error) throw failure;
      return failure;
    });
  },

  _display(this: Target, data: unknown, sequence: Sequence): Promise<Display> {
    return this._place(data, this._oParent ? this._oParent._display(data, sequence) : sequence);
  },

  /** The view starts loading at once, and is placed when the sequence before it is through. */
  async _place(this: Target, ...args: [Sequence] | [data: unknown, Sequence]): Promise<Display> {
    const [data, sequence] = args.length === 1 ? [undefined, args[0]] : args;
    const { name, viewName, async, controlAggregation = "" } = this._oOptions;
    const request = ++requestCount;
    const history = History.getInstance();
    const visit = history._getVisit();
    const arriving = viewName ? bringView(this, async) : undefined;
    const parent = (await sequence) ?? {};
    if (!arriving) return { name };
    const { view, failure } = await arriving;
    // The app has been left, and its views have gone with it.
    if (this.bIsDestroyed) return { name };
    // Who has gone back meanwhile must not get it beside the page that they wanted.
    const isLeft = history._hasEnded(visit);
    if (failure) {
      if (!parent.isOvertaken && !isLeft) showFailure(this, parent, request, failure.error);
      throw failure;
    }
    if (isLeft || (parent.isOvertaken && !parent.view)) return { name, isOvertaken: true };
    this._lendTitleProvider(view);

    const validity = this._isValid(parent);
    if (validity !== true) return this._refuseInvalidTarget(name, validity);
    const control = this._findControl(parent.view, parent.control);
    if (typeof control === "string") return this._refuseInvalidTarget(name, control);

    const isOvertaken = !isLatest(request, control, controlAggregation);
    if (isOvertaken && this._displacesOthers(control)) return { name, isOvertaken };
    this._insert(view, control, data);
    return { name, view, control, ...(isOvertaken && { isOvertaken }) };
  },

  _isValid(this: Target, parent?: Display): true | string {
    const fault = this._findFault(parent?.control);
    if (fault) log.error(fault);
    return fault ?? true;
  },

  _refuseInvalidTarget(name: string | undefined, message: string): Display {
    log.error(message);
    return { name, error: message };
  },
};

/** Asks at once for what may help: after another sign-on, nobody can tell any more why the view has not come. */
function bringView(target: Target, async?: boolean): Promise<Arrival> {
  const { name } = target._oOptions;
  const request = (): Promise<Arrival> => {
    const view = target._requestView({ async });
    return view.loaded().then(
      () => ({ view }),
      (error: unknown) => ({ view, failure: { name, error } }),
    );
  };
  return request().then(async (arrival) => {
    const isWorthIt = arrival.failure && !target.bIsDestroyed && (await recovery.attempt?.());
    return isWorthIt && !target.bIsDestroyed ? request() : arrival;
  });
}

/** Unless the user has gone elsewhere meanwhile. */
function showFailure(target: Target, parent: Display, request: number, error: unknown): void {
  const { controlAggregation = "" } = target._oOptions;
  const control = target._findFault(parent.control) ?? target._findControl(parent.view, parent.control);
  if (typeof control !== "string" && isLatest(request, control, controlAggregation))
    target._insertFailureNote(control, error);
}
