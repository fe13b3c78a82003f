import script from "vek.util.script";
import type { Value, Values } from "../../types";
import isWorkedOut from "../isWorkedOut";
import type { Seen } from "../sync/types";
import entities from "./lib/_entities";
import type ODataModel from "./ODataModel";

/** A plain value, as the metadata describe it. */
interface Member {
  type: string;
  isComputed: boolean;
}

const COMPUTED = "@Org.OData.Core.V1.Computed";

/** By the metadata: what they say of each path. Thousands of rows have the same. */
const known = new WeakMap<object, Map<string, Member | undefined>>();

/** The values by which a user decides upon an entity, such as to approve it. */
export default function seenIn(model: ODataModel, key: string, record: Values): Seen[] {
  if (Array.isArray(record)) return [];
  const set = model.oMetaModel.getMetaContext(`/${key}`).getPath();
  const members = Object.entries<Value>(record).flatMap(([path, value]) => {
    const member = path.includes("@") ? undefined : describe(model, `${set}/${path}`);
    return member ? { ...member, path, value } : [];
  });
  const marksNone = !members.some(({ isComputed }) => isComputed);
  return members.flatMap(({ isComputed, path, type, value }) => {
    const isShown = () => entities.isFollowedAt({ owner: record, path });
    if (isWorkedOut(type, isComputed, isShown)) return [];
    // Who marks nothing may reckon any number.
    const isReckoned = isComputed || (marksNone && isWorkedOut(type, true, isShown));
    return { key, path, value: script.deepCopy(value), isReckoned };
  });
}

function describe({ oMetaModel: metaModel }: ODataModel, path: string): Member | undefined {
  const metadata: Values = metaModel.fetchEntityContainer().getResult();
  const members = known.get(metadata) ?? new Map<string, Member | undefined>();
  known.set(metadata, members);
  if (!members.has(path)) {
    const { $kind, $Type }: Values = metaModel.getObject(path) ?? {};
    const isComputed = !!metaModel.getObject(path + COMPUTED);
    members.set(path, $kind === "Property" ? { type: $Type, isComputed } : undefined);
  }
  return members.get(path);
}
