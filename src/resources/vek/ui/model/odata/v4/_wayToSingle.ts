import type { Values } from "../../types";
import type ODataMetaModel from "./ODataMetaModel";

/**
 * The part of a path that leads to a single entity of its own, by way of a navigation property. Nothing if there is none,
 * or while the metadata have yet to be read.
 */
export default function wayToSingle(metaModel: ODataMetaModel, from: string, path: string): string | undefined {
  const metadata = metaModel.oMetadataPromise;
  if (!metadata?.isFulfilled()) return undefined;
  const scope: Values = metadata.getResult();
  const [first, ...before] = from.split("/").slice(1);
  const steps = path.split("/");
  let type: Values | undefined = scope[scope[scope.$EntityContainer][nameOf(first)]?.$Type];
  let way: string | undefined;
  for (const [index, step] of [...before, ...steps].entries()) {
    if (/^\d+$/.test(step)) continue;
    const property: Values | undefined = type?.[nameOf(step)];
    type = scope[property?.$Type];
    if (property?.$kind !== "NavigationProperty") continue;
    const end = index - before.length + 1;
    way = !property.$isCollection && end > 0 ? steps.slice(0, end).join("/") : undefined;
  }
  return way;
}

const nameOf = (segment: string) => decodeURIComponent(segment.split("(")[0]);
