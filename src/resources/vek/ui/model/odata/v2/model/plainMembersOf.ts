import type { Value, Values } from "../../../types";
import type { Entity } from "./records";

const LINKS = ["results", "__metadata", "__deferred", "__ref", "__list"];

const isLink = (value: Value) => typeof value === "object" && LINKS.some((name) => value?.[name] !== undefined);

/** What an entity holds itself, without others that came with it. Lists bring thousands. */
export default function plainMembersOf(entity: Entity): Values {
  const members: Values = {};
  for (const name in entity)
    if (name !== "__metadata" && name !== "__proto__" && !isLink(entity[name])) members[name] = entity[name];
  return members;
}
