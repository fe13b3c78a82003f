import { parseFilter } from "./parseFilter.js";
import { Refusal } from "./Refusal.js";
import { readMethods, readSchema } from "./readSchema.js";
import { compare, fromPayload, LITERAL, readLiteral, toPayload, writeLiteral } from "./values.js";

const SEGMENT = /(\$?\w+)(?:\(((?:'[^']*'|[^')])*)\))?(?:\/|$)/gy;
const KEY = new RegExp(`(?:(\\w+)=)?(${LITERAL.source})(?:,|$)`, "gy");

/**
 * The data side of a V2 service, driven by its metadata: entities, navigation and query options. A service derives from
 * it, and overrides `related`, `query`, `create`, `update` and `remove` where it has rules of its own.
 */
export class EntityStore {
  /** The function imports by name: each gets its parameters and gives an answer as `carryOut` does. */
  functions = {};

  /** @param sets Lists of plain records by the name of their entity set. */
  constructor(root, metadata, sets) {
    this.root = root;
    this.schema = readSchema(metadata);
    this.methods = readMethods(metadata);
    this.sets = { ...Object.fromEntries([...this.schema.keys()].map((name) => [name, []])), ...sets };
  }

  /** Changes an entity as another user would, and gives it. */
  edit(path, changes) {
    return Object.assign(this.find(path).found, changes);
  }

  /** Gives `{ status, data, headers }`, of which each may be missing. */
  carryOut(method, url, ifMatch, payload = {}) {
    const [address, search] = url.split("?");
    const path = decodeURIComponent(address);
    const options = Object.fromEntries(new URLSearchParams(search));
    if (!path) return { data: { EntitySets: [...this.schema.keys()] } };
    if (Object.hasOwn(this.functions, path)) {
      // A GET bears no token, so any site could have a picture call what changes data.
      if (method !== (this.methods.get(path) ?? "POST")) throw new Refusal(405, `${method} doesn't call ${path}`);
      return this.functions[path](parametersOf(options), ifMatch);
    }

    const { set, found, inherited } = this.find(path.replace(/\/\$count$/, ""));
    const isList = Array.isArray(found);
    if (method === "GET" && isList) return { data: this.#list(set, found, options, path.endsWith("/$count")) };
    if (method === "GET") return found ? { data: this.show(set, found, options) } : { status: 204 };
    if (method === "POST" && isList) {
      return { status: 201, data: this.show(set, this.#createDeep(set, payload, inherited)) };
    }
    if (method === "POST" || isList || !found) throw new Refusal(405, `${method} is not possible for ${path}`);
    const etag = this.etagOf(set, found);
    this.checkMatch(set, found, ifMatch);
    if (method === "DELETE") this.remove(set, found);
    else this.update(set, found, this.#read(set, payload));
    return { status: 204, headers: method !== "DELETE" && etag ? { ETag: this.etagOf(set, found) } : {} };
  }

  /** The mark of an entity's present state, by which changes of an older one are refused; undefined for no such check. */
  etagOf(_set, _entity) {
    return undefined;
  }

  /** Refuses what was meant for an older state of the entity. Functions get the mark after their parameters. */
  checkMatch(set, entity, ifMatch) {
    const etag = this.etagOf(set, entity);
    if (etag && ifMatch && ifMatch !== "*" && ifMatch !== etag) throw new Refusal(412, "It has changed meanwhile.");
  }

  /** Called when a `$batch`, or a request outside of one, has been carried out. */
  finish() {}

  /** What a path names: `found` is an entity, a list, or null for an empty link; `set` is the name of its set. */
  find(path) {
    const segments = [...path.matchAll(SEGMENT)];
    const missing = () => new Refusal(404, `There is no ${path}`);
    if (segments.map(([text]) => text).join("") !== path) throw missing();
    let place;
    for (const [, name, key] of segments) {
      if (place) place = place.found && !Array.isArray(place.found) && this.#follow(place, name);
      else place = this.schema.has(name) && { set: name, found: this.sets[name] };
      if (place && key) place = this.#pick(place, key);
      if (!place) throw missing();
    }
    return place;
  }

  /** The entities at the other end of a link, as a list also where there is one at most. */
  related(set, entity, name) {
    const link = this.schema.get(set).links.get(name);
    if (!link.pairs.length) return [];
    return this.sets[link.set].filter((other) =>
      link.pairs.every(([own, foreign]) => compare(entity[own], other[foreign]) === 0),
    );
  }

  /** The entities that a request asks for, before they are sorted and paged. */
  query(set, entities, { $filter, search }) {
    const passes = $filter ? parseFilter($filter, (path) => this.#readerOf(set, path)) : () => true;
    const wanted = search?.toLowerCase();
    const mentions = (value) => typeof value === "string" && value.toLowerCase().includes(wanted);
    return entities.filter((entity) => passes(entity) && (!wanted || Object.values(entity).some(mentions)));
  }

  create(set, values) {
    const { keys } = this.schema.get(set);
    const missing = keys.find((name) => values[name] === undefined || values[name] === null);
    if (missing) throw new Refusal(400, `${missing} is needed`, missing);
    const address = this.addressOf(set, values);
    if (this.sets[set].some((other) => this.addressOf(set, other) === address)) {
      throw new Refusal(409, `${address} exists already`);
    }
    this.sets[set].push(values);
    return values;
  }

  update(_set, entity, values) {
    Object.assign(entity, values);
  }

  remove(set, entity) {
    this.sets[set] = this.sets[set].filter((other) => other !== entity);
  }

  /** The entity's address, relative to the root. */
  addressOf(set, entity) {
    const { keys, properties } = this.schema.get(set);
    const literal = (name) => encodeURIComponent(writeLiteral(entity[name], properties.get(name).type));
    return `${set}(${keys.length === 1 ? literal(keys[0]) : keys.map((name) => `${name}=${literal(name)}`)})`;
  }

  /** An entity as it goes over the wire. */
  show(set, entity, { $expand = "", $select = "*" } = {}) {
    const { type, properties, links } = this.schema.get(set);
    const uri = `${this.root}${this.addressOf(set, entity)}`;
    const [expanded, selected] = [$expand, $select].map(byFirstSegment);
    const unknown = [...expanded.keys(), ...selected.keys()].find((name) => !properties.has(name) && !links.has(name));
    if (unknown && unknown !== "*") throw new Refusal(400, `${set} has no ${unknown}`);
    const isSelected = (name) => selected.has("*") || selected.has(name);
    const shown = { __metadata: { uri, type, etag: this.etagOf(set, entity) } };
    for (const [name, property] of properties) if (isSelected(name)) shown[name] = toPayload(entity[name], property);
    for (const [name, link] of links) {
      if (!isSelected(name)) continue;
      shown[name] = { __deferred: { uri: `${uri}/${name}` } };
      if (!expanded.has(name)) continue;
      const inner = {
        $expand: expanded.get(name).join(),
        $select: selected
          .get(name)
          ?.map((rest) => rest || "*")
          .join(),
      };
      const results = this.related(set, entity, name).map((other) => this.show(link.set, other, inner));
      shown[name] = link.isMany ? { results } : (results[0] ?? null);
    }
    return shown;
  }

  #list(set, all, options, isCount) {
    const { $orderby, $skip = 0, $top = Infinity, $inlinecount } = options;
    const entities = this.query(set, all, options);
    if (isCount) return entities.length;
    for (const order of $orderby?.split(",").reverse() ?? []) {
      const [path, direction] = order.trim().split(/\s+/);
      const read = this.#readerOf(set, path);
      entities.sort((a, b) => compare(read(a), read(b)) * (direction === "desc" ? -1 : 1));
    }
    const results = entities.slice(+$skip, +$skip + +$top).map((entity) => this.show(set, entity, options));
    return { results, __count: $inlinecount === "allpages" ? String(entities.length) : undefined };
  }

  #readerOf(set, path) {
    const [name, ...rest] = path.split("/");
    const { properties, links } = this.schema.get(set);
    if (properties.has(name)) return (entity) => rest.reduce((value, member) => value?.[member], entity[name]) ?? null;
    if (!links.has(name) || !rest.length) throw new Refusal(400, `${set} has no property ${path}`);
    const read = this.#readerOf(links.get(name).set, rest.join("/"));
    return (entity) => read(this.related(set, entity, name)[0] ?? {});
  }

  #follow({ set, found }, name) {
    const link = this.schema.get(set).links.get(name);
    if (!link) return undefined;
    const others = this.related(set, found, name);
    return { set: link.set, found: link.isMany ? others : (others[0] ?? null), inherited: handedDown(link, found) };
  }

  #pick({ set, found }, key) {
    const { keys } = this.schema.get(set);
    const values = new Map([...key.matchAll(KEY)].map(([, name = keys[0], text]) => [name, readLiteral(text)]));
    const matches = (entity) => keys.every((name) => values.has(name) && compare(entity[name], values.get(name)) === 0);
    const entity = Array.isArray(found) && found.find(matches);
    return entity && { set, found: entity };
  }

  /** An entity with those that its payload carries inline. */
  #createDeep(set, payload, inherited) {
    const entity = this.create(set, { ...this.#read(set, payload), ...inherited });
    for (const [name, link] of this.schema.get(set).links) {
      const inline = payload[name]?.__deferred ? [] : (payload[name]?.results ?? payload[name] ?? []);
      for (const child of [inline].flat()) this.#createDeep(link.set, child, handedDown(link, entity));
    }
    return entity;
  }

  #read(set, payload) {
    const { properties, links } = this.schema.get(set);
    const entries = Object.entries(payload).filter(([name]) => name !== "__metadata" && !links.has(name));
    return Object.fromEntries(
      entries.map(([name, value]) => {
        if (!properties.has(name)) throw new Refusal(400, `${set} has no property ${name}`);
        return [name, fromPayload(value, properties.get(name))];
      }),
    );
  }
}

/** The values by which a new entity at the other end of a link refers to this one. */
const handedDown = (link, entity) => Object.fromEntries(link.pairs.map(([own, foreign]) => [foreign, entity[own]]));

function parametersOf(options) {
  const own = Object.entries(options).filter(([name]) => /^\w+$/.test(name));
  return Object.fromEntries(own.map(([name, text]) => [name, readLiteral(text)]));
}

/** "A/B,A/C,D" gives A with B and C, and D with an empty rest. */
function byFirstSegment(list) {
  const paths = new Map();
  for (const path of list.split(",").filter(Boolean)) {
    const [first, ...rest] = path.trim().split("/");
    paths.set(first, [...(paths.get(first) ?? []), rest.join("/")]);
  }
  return paths;
}
