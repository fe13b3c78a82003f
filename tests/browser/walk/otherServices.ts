import type { V4Settings } from "./backends";

const MEMBERS = { path: "Members" };
const TEAM = { path: "/TEAMS('T1')", parameters: { $expand: "Members" } };
const toLongId = (key: string) => `9007199254740993${key}`;

/** The same company where the service describes itself, or answers, in other ways. */
const otherServices = {
  "v4-inherited": { prepare: (service) => service.describe("inherited keys") },
  "v4-setless": {
    rows: MEMBERS,
    outer: TEAM,
    ways: [(key) => ({ path: `/TEAMS('T1')/Members('${key}')` })],
    prepare: (service) => service.describe("no sets for what entities lead to"),
  },
  "v4-paged": { rows: MEMBERS, outer: TEAM, prepare: (service) => service.setPageSize(4) },
  "v4-long-keys": {
    idOf: toLongId,
    ways: [(key) => ({ path: `/EMPLOYEES(${toLongId(key)})` })],
    prepare: (service) => service.describe("long numbers as keys"),
  },
  "v4-own-types": { typesOf: { unlimited: 0 }, prepare: (service) => service.describe("types of its own") },
  "v4-terse": { prepare: (service) => service.setTerse(true) },
} satisfies Record<string, Partial<V4Settings>>;

export default otherServices;
