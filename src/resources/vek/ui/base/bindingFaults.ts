import type Binding from "vek/ui/model/Binding";
import log from "vek.util.log";
import type { BindingPart } from "./bindingInfo";
import type ManagedObject from "./ManagedObject";

/** What isn't there yet may be on its way, or about to be asked for. */
const PATIENCE = 1000;

/** Stands between what has failed and its place. */
const LOCATION = ", for ";

const told = new Set<string>();

/** What has failed during the running script. */
let failures = new Set<string>();

let watched: { object: ManagedObject; setting: string; binding: Binding }[] = [];

/** Tells developers which bindings of their views lead nowhere; once each, however many rows have them. */
const bindingFaults = {
  tell(object: ManagedObject, setting: string, fault: string): void {
    tellOnce(object, `${fault}, which "${setting}" of`, "is bound with");
  },

  /** The same for a setting that names something: the fault follows the object's name. */
  tellOfNames(object: ManagedObject, fault: string): void {
    tellOnce(object, "", fault);
  },

  /**
   * For what a user has entered where the binding only shows its value: as its model's bindings do by default, or since
   * nobody can read back what a formatter writes. A control whose events somebody listens to may be read by them.
   */
  tellOfLostEntry(object: ManagedObject, setting: string): void {
    const info = object._mBindingInfos?.[setting];
    if (info?.binding?.getBindingMode() !== "OneWay") return;
    const parts = info.parts as BindingPart[];
    const isFormatted = [info, ...parts].some(({ formatter }) => formatter);
    if (!isFormatted && [info, ...parts].some(({ mode }) => mode)) return;
    if (Object.keys(object.getMetadata().getAllEvents()).some((id) => object.hasListeners(id))) return;
    const reason = isFormatted
      ? "has a formatter, an expression or text around its binding, where only a type could read entries"
      : "is bound one way, which is the model's default";
    tellOnce(object, "", `doesn't bring entries into its model: "${setting}" ${reason}`, "warning");
  },

  /** For a binding that finds nothing: should its path be to blame, that is told once its model waits for no answer. */
  watch(object: ManagedObject, setting: string, binding: Binding): void {
    if (!binding._findFault || !binding._findsNothing()) return;
    if (!watched.length) {
      // One timer for all that one task binds.
      const batch = watched;
      setTimeout(() => batch.forEach(look), PATIENCE);
      queueMicrotask(() => {
        watched = [];
      });
    }
    watched.push({ object, setting, binding });
  },

  /**
   * For what has failed with one object or binding of many, as an error that nobody has caught. All rows together tell it
   * once.
   */
  report(error: unknown, object: ManagedObject, setting?: string): void {
    const key = [object.getMetadata().getName(), setting, String(error).split(LOCATION)[0]].join();
    if (failures.has(key)) return;
    if (!failures.size) {
      queueMicrotask(() => {
        failures = new Set();
      });
    }
    failures.add(key);
    reportError(bindingFaults.locate(error, object, setting));
  },

  /** @returns Nothing where the work, which is an app's, fails for one of many. */
  attempt<Result>(object: ManagedObject, setting: string, work: () => Result): Result | undefined {
    try {
      return work();
    } catch (error) {
      bindingFaults.report(error, object, setting);
      return undefined;
    }
  },

  /** Has what a model says of a binding name the place that is bound. */
  locate(error: unknown, object: ManagedObject, setting?: string): unknown {
    if (!(error instanceof Error) || error.message.includes(LOCATION)) return error;
    const view = viewAround(object);
    error.message += `${LOCATION}${setting ? `"${setting}" of ` : ""}${object}${view ? ` in ${view}` : ""}`;
    return error;
  },

  /** The settings that wait for a model, each with the model's name. */
  missingModels(object: ManagedObject): [setting: string, model: string | undefined][] {
    const missing: [string, string | undefined][] = [];
    const infos = object._mBindingInfos;
    for (const setting in infos) {
      const info = infos[setting];
      if (info.binding) continue;
      const part = ((info.parts ?? [info]) as BindingPart[]).find(({ model }) => !object.getModel(model));
      if (part) missing.push([setting, part.model]);
    }
    return missing;
  },
};

function tellOnce(object: ManagedObject, before: string, after: string, level: "error" | "warning" = "error"): void {
  const view = viewAround(object);
  const key = [view?.sViewName, object.getMetadata().getName(), before, after].join();
  if (told.has(key)) return;
  told.add(key);
  log[level](`${before} ${object} ${after}`.trim(), view && `in ${view}`);
}

function look({ object, setting, binding }: (typeof watched)[number]): void {
  if (object.bIsDestroyed) return;
  if (binding._isModelReading?.()) {
    bindingFaults.watch(object, setting, binding);
    return;
  }
  const fault = binding._findFault?.();
  if (fault) bindingFaults.tell(object, setting, fault);
}

function viewAround(object: ManagedObject): (ManagedObject & { sViewName?: string }) | null {
  let outer: (ManagedObject & { sViewName?: string }) | null = object;
  while (outer && !outer.sViewName) outer = outer.getParent();
  return outer;
}

export default bindingFaults;
