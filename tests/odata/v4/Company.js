const NAMES = ["Ada", "Ben", "Cy", "Dee", "Eve", "O'Neil"];
const NAVIGATION = {
  Me: (sets) => sets.EMPLOYEES[0],
  COACHES: (sets) => sets.EMPLOYEES,
  Leaves: () => [{ Year: 2020, Kind: "x" }],
  Team: (sets, employee) => sets.TEAMS.find(({ ID }) => ID === employee.TeamID) ?? null,
  Lead: (sets, team) => sets.EMPLOYEES.find(({ ID }) => ID === team.LeadID) ?? null,
  Members: (sets, team) => sets.EMPLOYEES.filter(({ TeamID }) => TeamID === team.ID),
};

export class Refusal extends Error {
  /** @param {string} [target] The value that it is about. */
  constructor(status, message, target) {
    super(message);
    this.status = status;
    this.target = target;
  }
}

/** The data and operations that metadata.xml describes. Every change needs the entity's present ETag. */
export class Company {
  pageSize = Infinity;
  sets = {
    TEAMS: ["T1", "T2"].map((ID) => ({ ID, Name: `Team ${ID}`, "@odata.etag": 'W/"0"' })),
    EMPLOYEES: NAMES.map((Name, i) => ({
      ID: String(i + 1),
      Name,
      Age: 30 + i,
      Address: { City: "Rome", Zip: "00100" },
      TeamID: i < 3 ? "T1" : "T2",
      "@odata.etag": 'W/"0"',
    })),
  };

  addsUp = false;
  sharesVersions = false;
  trustsActions = false;
  /** Whether it passes over `$skip`. */
  hasLinksOnly = false;

  dropETags() {
    for (const entity of Object.values(this.sets).flat()) delete entity["@odata.etag"];
  }

  edit(path, changes) {
    const entity = this.#find(path);
    if (!changes) return entity;
    if (this.sharesVersions) this.#renewAround(entity);
    const hasETag = "@odata.etag" in entity;
    const version = Number(/\d+/.exec(entity["@odata.etag"])) + 1;
    const address = changes.Address && { Address: { ...entity.Address, ...changes.Address } };
    return Object.assign(entity, changes, address, hasETag && { "@odata.etag": `W/"${version}"` });
  }

  /** A team and its members share their ETags. */
  #renewAround(entity) {
    const team = entity.TeamID ?? entity.ID;
    const all = [
      ...this.sets.TEAMS.filter(({ ID }) => ID === team),
      ...this.sets.EMPLOYEES.filter(({ TeamID }) => TeamID === team),
    ];
    for (const one of all) if (one !== entity) one["@odata.etag"] = `W/"${Number(/\d+/.exec(one["@odata.etag"])) + 1}"`;
  }

  carryOut(method, url, eTag, payload) {
    const [, encodedPath, query] = /^([^?]*)\??(.*)/.exec(url);
    const path = decodeURIComponent(encodedPath);
    if (method === "GET") return this.#read(path, Object.fromEntries(new URLSearchParams(query)));

    const [entityPath, action] = path.split("/hr.");
    const entity = this.#find(entityPath);
    const isTrusted = !eTag && action && this.trustsActions;
    if (!eTag && !isTrusted && entity["@odata.etag"]) throw new Refusal(428, "If-Match is missing");
    if (!isTrusted && eTag !== "*" && eTag !== entity["@odata.etag"])
      throw new Refusal(412, "Changed by somebody else");
    if (method === "PATCH" && "Name" in payload && !payload.Name) throw new Refusal(400, "A name is needed", "Name");
    const team = this.addsUp && entity.TeamID && this.sets.TEAMS.find(({ ID }) => ID === entity.TeamID);
    if (team) this.edit(`TEAMS('${team.ID}')`, { Name: `${team.Name}+` });
    if (method === "POST" && action === "Celebrate")
      return this.edit(entityPath, { Age: (entity.Age ?? 0) + payload.Years });
    if (method === "POST" && action === "Hire") return this.#hire(entity, payload.Name);
    if (method === "PATCH") {
      const { ID: _, ...changes } = payload;
      return this.edit(path, { ...changes, ...(payload.Name && { Name: payload.Name.trim() }) });
    }
    if (method !== "DELETE") throw new Refusal(405, `Cannot ${method} ${path}`);
    for (const name in this.sets) this.sets[name] = this.sets[name].filter((other) => other !== entity);
  }

  /**
   * A team and an employee may have the same number.
   * @param {any} team
   * @param {string} Name
   */
  #hire({ ID }, Name) {
    this.edit(`TEAMS('${ID}')`, {});
    const employee = { ...this.sets.EMPLOYEES[0], ID, Name, TeamID: ID, "@odata.etag": 'W/"0"' };
    this.sets.EMPLOYEES.push(employee);
    return employee;
  }

  #find(path) {
    let value = this.sets;
    const start = path.replace(/^FindEmployee\(Name=(.*)\)/, (_, name) => this.#pathOfNamed(name));
    // A key may have slashes within its quotes.
    for (const segment of start.match(/(?:[^/']|'[^']*')+/g)) {
      const [, name, key] = /^(\w+)(?:\((.*)\))?$/.exec(segment) ?? [];
      value = NAVIGATION[name] ? NAVIGATION[name](this.sets, value) : value[name];
      if (key) value = value?.find((entity) => readKey(key).every(([part, text]) => String(entity[part]) === text));
      if (value === undefined) throw new Refusal(404, `No ${segment}`);
    }
    return value;
  }

  #pathOfNamed(literal) {
    return `EMPLOYEES('${this.sets.EMPLOYEES.find(({ Name }) => Name === readLiteral(literal))?.ID}')`;
  }

  /** A list that comes along comes in pages, too. */
  #expand(path, entity, option) {
    const [, list, term] = /^(\w+)\(\$filter=(.*)\)$/.exec(decodeURIComponent(option ?? "")) ?? [];
    if (list) return { [list]: NAVIGATION[list](this.sets, entity).filter((each) => holds(term, each)) };
    const [, name, select, further] = /^(\w+)(?:\((?:\$select=(\w+)|\$expand=(.+))\))?$/.exec(option) ?? [];
    const given = NAVIGATION[name](this.sets, entity);
    const expand = (each) => ({ ...each, ...this.#expand(`${path}/${name}`, each, further) });
    const found = further ? (Array.isArray(given) ? given.map(expand) : given && expand(given)) : given;
    if (select) return { [name]: { [select]: found[select], "@odata.etag": found["@odata.etag"] } };
    if (!(found?.length > this.pageSize)) return { [name]: found };
    return {
      [name]: found.slice(0, this.pageSize),
      [`${name}@odata.nextLink`]: `${path}/${name}?$skiptoken=${this.pageSize}`,
    };
  }

  #read(
    path,
    /** @type {Record<string, any>} */ { $expand, $filter, $orderby, $select, $skip = 0, $skiptoken, $top = Infinity },
  ) {
    const found = this.#find(path);
    const names = $select?.split(",").map((each) => each.split("/")[0]);
    const isSelected = (name) => !names || name[0] === "@" || names.includes(name);
    const select = (entity) => Object.fromEntries(Object.entries(entity).filter(([name]) => isSelected(name)));
    const expand = (entity) =>
      typeof entity === "object" ? { ...select(entity), ...($expand && this.#expand(path, entity, $expand)) } : entity;
    if (!Array.isArray(found)) return typeof found === "object" ? found && expand(found) : { value: found };

    const list = found.filter((entity) => !$filter || $filter.split(" and ").every((term) => holds(term, entity)));
    const [property, descending] = $orderby?.split(" ") ?? [];
    const sortedBy = (entity) => property.split("/").reduce((value, name) => value[name], entity) ?? "";
    if (property) list.sort((a, b) => (sortedBy(a) < sortedBy(b) ? -1 : 1) * (descending ? -1 : 1));
    const first = Number($skiptoken ?? (this.hasLinksOnly ? 0 : $skip));
    const wanted = list.slice(first, first + Number($top));
    const options = Object.entries({ $expand, $filter, $orderby, $skiptoken: first + this.pageSize });
    const query = options.flatMap(([name, value]) =>
      value === undefined ? [] : `${name}=${encodeURIComponent(value)}`,
    );
    const nextLink = wanted.length > this.pageSize && { "@odata.nextLink": `${path}?${query.join("&")}` };
    return { value: wanted.slice(0, this.pageSize).map(expand), ...nextLink };
  }
}

function holds(term, entity) {
  const [, text, part] = /^contains\((\w+),'(\w+)'\)$/.exec(term) ?? [];
  if (text) return entity[text].includes(part);
  const [, property, operator, literal] = /^\(*(\w+) (eq|gt|lt) ('(?:[^']|'')*'|\d+)\)*$/.exec(term) ?? [];
  if (!operator) throw new Refusal(400, `Cannot read ${term}`);
  const [a, b] = [entity[property], readLiteral(literal)];
  return { eq: a === b, gt: a > b, lt: a < b }[operator];
}

/** `('1')`, `(ID='1')`, `(TeamID='T1',ID='1')`, or any other values that tell the entity apart. */
const readKey = (key) =>
  [...key.matchAll(/(?:(\w+)=)?('(?:[^']|'')*'|[^,]+)/g)].map(([, part = "ID", literal]) => [
    part,
    literal.replace(/^'|'$/g, "").replaceAll("''", "'"),
  ]);

/** Long numbers stay texts. */
function readLiteral(text) {
  if (text[0] === "'") return text.slice(1, -1).replaceAll("''", "'");
  return text.length > 15 ? text : Number(text);
}
