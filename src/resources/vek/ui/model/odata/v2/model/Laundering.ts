import script from "vek.util.script";
import type { Value, Values } from "../../../types";
import EntityStore from "./EntityStore";
import type { Entity, Request } from "./records";

/** Which paths have changes on their way to the service. */
export default class Laundering {
  /** By path: how many unanswered changes touch it. */
  readonly counts: Record<string, number> = {};

  increaseLaundering(path: string, data?: Entity): void {
    for (const touched of pathsIn(path, data)) this.counts[touched] = (this.counts[touched] ?? 0) + 1;
  }

  decreaseLaundering(path: string, data?: Entity): void {
    for (const touched of pathsIn(path, data)) {
      if (this.counts[touched] > 1) this.counts[touched]--;
      else delete this.counts[touched];
    }
  }

  /** @param step For a request that leaves, or has ended in whichever way. */
  follow({ data }: Request, step: "increase" | "decrease"): void {
    const key = EntityStore.keyOf(data);
    if (key) this[`${step}Laundering`](`/${key}`, data);
  }
}

function pathsIn(path: string, data?: Values): string[] {
  if (!data) return [];
  const below = ([name, value]: [string, Value]) => {
    if (name === "__metadata") return [];
    return script.isPlainObject(value) ? pathsIn(`${path}/${name}`, value) : `${path}/${name}`;
  };
  return [...Object.entries(data).flatMap(below), path];
}
