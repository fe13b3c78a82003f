import type { EntityType } from "../../metadata/schema";
import type { Entity, Request } from "./records";

/** These choose among a read's totals, and leave the sums as they are. */
const CHOOSING = /^\$(skip|skiptoken|top|orderby|inlinecount|expand|format)=/;

/**
 * What an analytical query gives is no record that lists share: services name a total by the values of its dimensions, and
 * under another selection or filter the same name stands for another sum. So each is kept by what it was asked for, too.
 */
const totals = {
  /** Notes it in the entities of an answer; their keys contain it from then on. */
  keepApart({ method, requestUri }: Request, type: EntityType | undefined, entities: unknown): void {
    const isQuery = type?.extensions?.some(({ name, value }) => name === "semantics" && value === "aggregate");
    if (!isQuery || method !== "GET" || !Array.isArray(entities)) return;
    const [path, query = ""] = requestUri.split(/\?(.*)/);
    const parameters = path.includes("(") ? path : "";
    const question = [parameters, ...query.split("&").filter((option) => !CHOOSING.test(option))].filter(Boolean);
    const text = question.join("&").replace(/[/?#']/g, escapeSign);
    for (const entity of entities as (Entity | undefined)[]) {
      if (entity?.__metadata) entity.__metadata.totalOf = text;
    }
  },

  /** In brackets, as all that tells entities apart. A "#" is encoded wherever else it stands in a key. */
  keyFor: (key: string, { totalOf }: Entity): string => (totalOf === undefined ? key : `${key}#(${totalOf})`),

  /** The path as the service knows it. */
  addressOf: (path: string): string => path.replace(/#\([^/]*\)/g, ""),
};

const escapeSign = (sign: string) => `%${sign.charCodeAt(0).toString(16).toUpperCase()}`;

export default totals;
