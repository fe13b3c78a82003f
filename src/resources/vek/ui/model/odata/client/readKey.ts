import type { Values } from "../../types";
import type { EntityType } from "../metadata/schema";
import decodeKey from "./decodeKey";
import edmValues from "./edmValues";

/** `'it''s'`, `guid'0-1'`, `12L` or `true`, behind the name of its property if there are several. */
const PART = /(?:^|,)(?:(\w+)=)?(?:\w*'((?:[^']|'')*)'|(true|false)|([\d.-]+)\w?)/g;

/** What an entity's address says of it. Nothing for the address of a collection. */
export default function readKey(path: string, { key, property }: EntityType): Values | undefined {
  const [, written] = /\((.*)\)$/.exec(decodeKey(path)) ?? [];
  if (written === undefined) return undefined;
  const parts = [...written.matchAll(PART)].map(([, name = key.propertyRef[0].name, text, flag, number]) => {
    const type = property.find((one) => one.name === name)?.type;
    return [name, text === undefined ? (number ?? flag === "true") : edmValues.read(text.replaceAll("''", "'"), type)];
  });
  return Object.fromEntries(parts);
}
