import type { Extension, Property } from "./metadata/schema";

const isDay = ({ name, value }: Extension) => name === "display-format" && value === "Date";

/** Whether a property is a point in time of which only the day counts. Its values are midnights in UTC. */
export default function holdsDays(property?: Property): boolean {
  return property?.type === "Edm.DateTime" && Boolean(property.extensions?.some(isDay));
}
