import script from "vek.util.script";
import type { Value, Values } from "../../types";
import isWorkedOut from "../isWorkedOut";
import type { Seen } from "../sync/types";
import entities from "./lib/_entities";
import type ODataModel from "./ODataModel";

/** The values by which a user decides upon an entity, such as to approve it. */
export default function seenIn({ oMetaModel: metaModel }: ODataModel, key: string, record: Values): Seen[] {
  const kind = metaModel._kindAt(`/${key}`);
  const members = Object.entries<Value>(record).flatMap(([path, value]) => {
    const { $kind, $Type: type }: Values = kind?.type[path] ?? {};
    return kind && $kind === "Property" ? { path, value, type, isComputed: kind.isComputed(path) } : [];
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
