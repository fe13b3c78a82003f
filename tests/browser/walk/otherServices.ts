/*
 * Lists variants of the services, by protocol version and then by name, as settings that differ
 * from the usual ones. An entry's prepare gets the service and either returns what a gateway makes
 * of it, or changes it in place and returns undefined. The helpers at the end build the second
 * sort for v4.
 */
import { gateways } from "../../odata/gateways.js";
import type { V2Settings, V4Settings } from "./backends";

const MEMBERS = { path: "Members" };
const TEAM = { path: "/TEAMS('T1')", parameters: { $expand: "Members" } };
/**
 * The prefix is 2^53 + 1, which a JavaScript number can't hold: it would become 9007199254740992.
 * So the id has to stay a string, "7" giving "90071992547409937".
 */
const toLongId = (key: string) => `9007199254740993${key}`;
/**
 * Full of characters that mean something in a URL or a key. In a path the quotes are doubled and
 * the rest is encoded, so that %41 becomes %2541; decoded once too often, it would end as "A".
 */
const toOddId = (key: string) => `Ö 'a/b' (1+1)&=#?%41 ${key}`;

/** The same shop and company where the service describes itself, or answers, in other ways. */
const otherServices = {
  v2: {
    "v2-unbatched": { parameters: { useBatch: false } },
    "v2-renewed": { prepare: gateways.renewETags },
    "v2-mute": { prepare: gateways.dropETags },
    "v2-unmarked": { prepare: gateways.doWithoutETags, overwrites: true },
    "v2-bare": { prepare: (service) => gateways.dropMetadata(gateways.answerBriefly(service)) },
    "v2-redirected": { parameters: { useBatch: false }, prepare: gateways.signOnByRedirect },
    "v2-cached": { parameters: { useBatch: false }, prepare: gateways.allowCaching },
    "v2-skipless": { prepare: gateways.passOverSkip },
    "v2-paged": {
      isPaged: true,
      prepare(service) {
        service.setPageSize(4);
        return undefined;
      },
    },
    "v2-paged-tree": {
      setName: "Categories",
      isPaged: true,
      prepare(service) {
        service.setPageSize(2);
        return undefined;
      },
    },
    "v2-terse": {
      hidesCreated: true,
      // Status 204 comes without a body, so the answer to a creation can't show the new entity;
      // hidesCreated goes with that.
      prepare(service) {
        service.answerCreationsBy(204, "X-Other");
        return undefined;
      },
    },
  } satisfies Record<string, V2Settings>,

  v4: {
    "v4-inherited": describedWith("inherited keys"),
    "v4-setless": {
      rows: MEMBERS,
      outer: TEAM,
      ways: [(key) => ({ path: `/TEAMS('T1')/Members('${key}')` })],
      ...describedWith("no sets for what entities lead to"),
    },
    "v4-paged": { rows: MEMBERS, outer: TEAM, isPaged: true, prepare: after((service) => service.setPageSize(4)) },
    "v4-linked-pages": { isPaged: true, prepare: after((service) => service.setPageSize(4, true)) },
    "v4-bare": { prepare: gateways.dropMetadata },
    "v4-skipless": { prepare: gateways.passOverSkip },
    "v4-long-keys": {
      idOf: toLongId,
      ways: [(key) => ({ path: `/EMPLOYEES(${toLongId(key)})` })],
      ...describedWith("long numbers as keys"),
    },
    "v4-odd-keys": {
      idOf: toOddId,
      ways: [(key) => ({ path: `/EMPLOYEES('${encodeURIComponent(toOddId(key).replaceAll("'", "''"))}')` })],
    },
    "v4-own-types": { typesOf: { unlimited: 0 }, ...describedWith("types of its own") },
    "v4-terse": { prepare: after((service) => service.setTerse(true)) },
    "v4-mute": {
      // Both ways at once: the service is made terse in place, and then the gateway's result is
      // what counts.
      prepare(service) {
        service.setTerse(true);
        return gateways.dropETags(service);
      },
    },
    "v4-renewed": { prepare: gateways.renewETags },
    "v4-renewed-part": { rows: MEMBERS, outer: TEAM, prepare: gateways.renewETags },
    "v4-restless": {
      hasCityOnly: true,
      prepare: (service) => gateways.renewNames(gateways.renewETags(service)),
    },
  } satisfies Record<string, Partial<V4Settings>>,
};

type Prepare = V4Settings["prepare"];

/**
 * Drops whatever the change returns, so that a setter's result is never mistaken for a service to
 * use instead.
 */
function after(change: (service: Parameters<Prepare>[0]) => void): Prepare {
  return (service) => {
    change(service);
    return undefined;
  };
}

/**
 * Meant to be spread into an entry. It brings a prepare of its own, so of two in one entry the
 * later would win.
 */
function describedWith(name: string): Pick<V4Settings, "prepare"> {
  return { prepare: after((service) => service.describe(name)) };
}

export default otherServices;
