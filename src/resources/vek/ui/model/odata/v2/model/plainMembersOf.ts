import type { Value, Values } from "../../../types";
import type { Entity } from "./records";

const LINKS = ["results", "__metadata", "__deferred", "__ref", "__list"];

const isLink = (value: Value) => typeof value === "object" && LINKS.some((name) => value?.[name] !== undefined);

/** What an entity holds itself, without others that came with it. */
const plainMembersOf = (entity: Entity): Values =>
  Object.fromEntries(Object.entries(entity).filter(([name, value]) => name !== "__metadata" && !isLink(value)));

export default plainMembersOf;
