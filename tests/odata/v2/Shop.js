// The data side of the V2 service: entities with ETags (all but the categories), query options, functions.
import { Refusal } from "../../../server/odata/Refusal.js";

const TYPES = { Products: "shop.Product", Suppliers: "shop.Supplier", Categories: "shop.Category" };
const LINKS = {
  Products: {
    Supplier: ({ Suppliers }, product) => ["Suppliers", Suppliers.find(({ ID }) => ID === product.SupplierID) ?? null],
  },
  Suppliers: { Products: ({ Products }, { ID }) => ["Products", Products.filter((each) => each.SupplierID === ID)] },
};
const TESTS = { eq: (a, b) => a === b, le: (a, b) => a <= b, gt: (a, b) => a > b };

/** 45 products; the first two have the first supplier, the third has the second. */
const product = (_, i) => ({
  ID: i + 1,
  Name: `P${i + 1}`,
  Price: `${i + 1}.50`,
  Currency: "EUR",
  Released: "/Date(86400000)/",
  Size: { Width: 1, Height: 2 },
  SupplierID: [1, 1, 2][i] ?? null,
});
/** In the order of the tree; a name is that of the parent and one more sign. */
const CATEGORIES = ["A", "A1", "A1x", "A1x!", "A1y", "A2", "B", "B1"];

export class Shop {
  sets = {
    Products: Array.from({ length: 45 }, product),
    Suppliers: [1, 2].map((ID) => ({ ID, Name: `S${ID}`, Opens: "PT08H30M00S" })),
    Categories: CATEGORIES.map((Name, ID) => ({
      ID,
      Name,
      Parent: CATEGORIES.indexOf(Name.slice(0, -1)),
      Level: Name.length - 1,
    })),
  };

  addsUp = false;
  sharesVersions = false;
  /** Whether products are deleted with their supplier. */
  deletesAlong = false;
  /** Where the service has pages of its own: how many entities each has. Then it passes over `$skip`. */
  pageSize = Infinity;

  constructor(root) {
    this.root = root;
  }

  edit(path, changes) {
    const [set, entity] = this.#find(path);
    if (!changes) return entity;
    Object.assign(entity, changes);
    for (const one of this.sharesVersions ? this.#allAround(set, entity) : [entity])
      one.version = (one.version ?? 0) + 1;
    // Like most services, by the property's scale.
    if (changes.Price) entity.Price = Number(changes.Price).toFixed(2);
    return entity;
  }

  /** Gives `{ status, data, headers }`. */
  carryOut(method, url, ifMatch, /** @type {Record<string, any>} */ { __metadata, ...payload } = {}) {
    const [path, search] = url.split("?");
    const query = Object.fromEntries(new URLSearchParams(search));
    if (path === "Recount") return { status: 204 };
    if (path === "Cheapest") return this.carryOut("GET", "Products?$top=2", ifMatch);
    if (path === "Praise") {
      const [set, praised] = this.#find(`Products(${query.ID})`);
      if (ifMatch !== etagOf(praised, set)) throw new Refusal(412, "The entity has changed");
      this.edit(`Products(${query.ID})`, { Name: `${praised.Name}!` });
      return { status: 204 };
    }
    if (path === "Rename") {
      return { data: this.#show("Products", this.edit(`Products(${query.ID})`, { Name: literal(query.Name) })) };
    }
    const [set, found] = this.#find(path.replace("/$count", ""));
    if (method === "GET") {
      if (!Array.isArray(found)) return { data: this.#show(set, found, query) };
      return { data: this.#list(set, found, query, path.endsWith("/$count")) };
    }

    if (payload.Name === "") throw new Refusal(400, "A name is needed", "Name");
    if (__metadata?.created) throw new Refusal(400, "Unknown member of __metadata");
    if (method === "POST") {
      if (found.some(({ ID }) => ID === payload.ID)) throw new Refusal(409, "There is such an entity already");
      const all = this.sets[set];
      const [, holder] = /^Suppliers\((\d+)\)\//.exec(path) ?? [];
      const entity = { ...payload, ID: payload.ID ?? all.at(-1).ID + 1, ...(holder && { SupplierID: +holder }) };
      all.push(entity);
      this.#addUp(set, entity);
      return { status: 201, data: this.#show(set, entity) };
    }
    if (ifMatch !== "*" && ifMatch !== etagOf(found, set))
      throw new Refusal(ifMatch ? 412 : 428, "The entity has changed");
    this.#addUp(set, found);
    if (method !== "DELETE") {
      const ETag = etagOf(this.edit(path, payload), set);
      return { status: 204, headers: ETag && { ETag } };
    }
    if (this.sharesVersions) this.edit(path, {});
    this.sets[set] = this.sets[set].filter((entity) => entity !== found);
    if (this.deletesAlong && set === "Suppliers")
      this.sets.Products = this.sets.Products.filter(({ SupplierID }) => SupplierID !== found.ID);
    return { status: 204 };
  }

  #allAround(set, { ID, SupplierID }) {
    const holder = set === "Suppliers" ? ID : SupplierID;
    const { Suppliers, Products } = this.sets;
    return [...Suppliers.filter((one) => one.ID === holder), ...Products.filter((one) => one.SupplierID === holder)];
  }

  /** A supplier's name tells how often its products were changed. */
  #addUp(set, { SupplierID }) {
    const supplier = this.addsUp && set === "Products" && this.sets.Suppliers.find(({ ID }) => ID === SupplierID);
    if (supplier) this.edit(`Suppliers(${SupplierID})`, { Name: `${supplier.Name}+` });
  }

  #find(path) {
    const [start, ...links] = path.split("/");
    const [, name, id] = /^(\w+)(?:\((\d+)\))?$/.exec(start) ?? [];
    const all = Object.hasOwn(this.sets, name) ? this.sets[name] : undefined;
    const first = id ? all?.find(({ ID }) => ID === Number(id)) : all;
    const follow = ([set, from], link) => (from ? LINKS[set][link](this.sets, from) : [set, from]);
    const [set, found] = links.reduce(follow, [name, first]);
    if (!found) throw new Refusal(404, `There is no ${path}`);
    return [set, found];
  }

  #list(set, all, query, countOnly) {
    const { $filter, $orderby, $skip = 0, $top = Infinity, $inlinecount } = query;
    let entities = all.filter((entity) => !$filter || passes(entity, $filter));
    if (countOnly) return entities.length;
    if (set === "Categories") entities = entities.map((category) => drilled(category, entities, all));
    const [member, direction] = $orderby?.split(" ") ?? [];
    if (member) entities.sort((a, b) => (a[member] < b[member] ? -1 : 1) * (direction === "desc" ? -1 : 1));
    const __count = $inlinecount && String(entities.length);
    const { $skiptoken = 0, $skip: _, ...others } = query;
    const first = Number.isFinite(this.pageSize) ? +$skiptoken : +$skip;
    const end = first + Math.min(+$top, this.pageSize);
    const results = entities.slice(first, end).map((entity) => this.#show(set, entity, query));
    if (!Number.isFinite(this.pageSize) || end >= entities.length) return { results, __count };
    const more = new URLSearchParams({ ...others, $skiptoken: String(end) });
    return { results, __count, __next: `http://back-end${this.root}${set}?${more}` };
  }

  #show(set, entity, { $expand = undefined, $select = undefined } = {}) {
    if (!entity) return null;
    const uri = `http://back-end${this.root}${set}(${entity.ID})`;
    const { version: _, ...members } = entity;
    for (const [name, follow] of Object.entries(LINKS[set] ?? {})) {
      const [target, related] = follow(this.sets, entity);
      if ($expand !== name) members[name] = { __deferred: { uri: `${uri}/${name}` } };
      else if (Array.isArray(related)) members[name] = { results: related.map((each) => this.#show(target, each)) };
      else members[name] = this.#show(target, related);
    }
    const selected = Object.entries(members).filter(([name]) => $select?.split(",").includes(name) ?? true);
    return { __metadata: { uri, type: TYPES[set], etag: etagOf(entity, set) }, ...Object.fromEntries(selected) };
  }
}

const etagOf = ({ version = 0 }, set) => (set === "Categories" ? undefined : `W/"${version}"`);
const literal = (text) => (text.startsWith("'") ? text.slice(1, -1).replaceAll("''", "'") : Number.parseFloat(text));

/** Knows comparisons joined by "and", of which each may list alternatives. */
function passes(entity, filter) {
  return filter
    .replace(/[()]/g, "")
    .split(" and ")
    .every((term) =>
      term.split(" or ").some((comparison) => {
        const [, member, operator, value] = /^(\w+) (\w+) (.+)$/.exec(comparison);
        return TESTS[operator](entity[member], literal(value));
      }),
    );
}

function drilled(category, listed, all) {
  const isBelow = ({ Parent }) => {
    const parent = all.find(({ ID }) => ID === Parent);
    return parent === category || (!!parent && isBelow(parent));
  };
  const Below = listed.filter(isBelow).length;
  return { ...category, Below, Drill: Below ? "expanded" : all.some(isBelow) ? "collapsed" : "leaf" };
}
