import { EntityStore } from "../../../../server/odata/EntityStore.js";
import { Refusal as V2Refusal } from "../../../../server/odata/Refusal.js";
import { Refusal as V4Refusal } from "../../../odata/v4/Company.js";
import v2Metadata from "./metadata-v2.xml?raw";

/** An order, an item or a schedule line. */
export interface Part {
  ID: string;
  /** What it is a part of. */
  Above?: string;
  Text: string;
  /** That of a signed link, for instance. */
  Name: string;
  /** Entered together with the text. The service writes it with two decimals, whatever it was sent. */
  Amount: number | string;
  /** What is written in its parts, and how often. */
  Total?: string;
  Status?: string;
  version: number;
}
export type SetName = "Orders" | "Items" | "Lines";
export type Sets = Record<SetName, Part[]>;

export const SETS: SetName[] = ["Orders", "Items", "Lines"];
/** The service refuses entries that begin so. */
export const BAD = "bad";

const part = (ID: string, Above?: string): Part => ({
  ID,
  Above,
  Text: `start ${ID}`,
  Name: ID,
  Amount: "0.00",
  version: 0,
});

function start(): Sets {
  const sets: Sets = {
    Orders: ["1", "2"].map((id) => ({ ...part(id), Status: "open" })),
    Items: ["11", "12", "21"].map((id) => part(id, id[0])),
    Lines: ["111", "112", "121", "211"].map((id) => part(id, id.slice(0, 2))),
  };
  for (const line of sets.Lines) note(sets, "Lines", line);
  return sets;
}

/** Whoever changes a part changes the whole: its total, and its ETag. */
export function note(sets: Sets, set: SetName, changed: Part): void {
  changed.version++;
  const above = SETS[SETS.indexOf(set) - 1];
  const whole = above && sets[above].find(({ ID }) => ID === changed.Above);
  if (!whole) return;
  const parts = sets[set].filter(({ Above }) => Above === whole.ID);
  whole.Total = parts.map(({ Text, Total = "" }) => `${Text}(${Total})`).join();
  note(sets, above, whole);
}

/** With all that belongs to it. */
function drop(sets: Sets, set: SetName, deleted: Part): void {
  const below = SETS[SETS.indexOf(set) + 1];
  const parts = below ? sets[below].filter(({ Above }) => Above === deleted.ID) : [];
  for (const one of parts) drop(sets, below, one);
  sets[set] = sets[set].filter((one) => one !== deleted);
  note(sets, set, deleted);
}

const etagOf = ({ version }: Part) => `W/"${version}"`;

function release(sets: Sets, order: Part): void {
  order.Status = `${order.Status?.startsWith("open") ? "released" : "open"} ${order.version}`;
  note(sets, "Orders", order);
}

export class V2Ledger extends EntityStore {
  declare sets: Sets;
  private lastItem = 0;
  functions = {
    Release: ({ ID }: { ID: string }, ifMatch?: string) => {
      const order = this.sets.Orders.find((one) => one.ID === ID);
      if (!order) throw new V2Refusal(404, `There is no order ${ID}`);
      this.checkMatch("Orders", order, ifMatch);
      release(this.sets, order);
      return { data: this.show("Orders", order) };
    },
  };

  constructor(root: string) {
    super(root, v2Metadata, start());
  }

  // @ts-expect-error The sample services have no ETags unless they say so.
  etagOf(_set: string, entity: Part): string {
    return etagOf(entity);
  }

  create(set: SetName, values: Partial<Part>): Part {
    const created = { ...values, ID: `${values.Above}x${++this.lastItem}`, version: 0 } as Part;
    this.check(created);
    this.sets[set].push(created);
    note(this.sets, set, created);
    return created;
  }

  update(set: SetName, entity: Part, values: Partial<Part>): void {
    this.check(values);
    Object.assign(entity, values);
    note(this.sets, set, entity);
  }

  remove(set: SetName, entity: Part): void {
    drop(this.sets, set, entity);
  }

  private check({ Text }: Partial<Part>): void {
    if (!Text?.startsWith(BAD)) return;
    const reasons = [{ message: `"${Text}" is refused, and not only for that`, severity: "error", target: "Text" }];
    throw new V2Refusal(400, `The period of "${Text}" is closed`, undefined, reasons);
  }
}

/** Knows what the walk asks for. */
export class V4Ledger {
  sets = start();

  // biome-ignore lint/suspicious/noExplicitAny: as the service takes it.
  carryOut(method: string, url: string, eTag: string | undefined, payload: Partial<Part> = {}): any {
    const [path, query] = decodeURIComponent(url).split("?");
    const [, set, id, link, action] = /^(\w+)(?:\('(\w+)'\))?(\/Parts)?(?:\/ledger\.(\w+))?$/.exec(path) ?? [];
    const all = this.sets[set as SetName];
    const entity = all?.find(({ ID }) => ID === id) as Part;
    if (!all || (id && !entity)) throw new V4Refusal(404, `There is no ${path}`);
    const depth = query?.match(/\$expand/g)?.length ?? 0;
    if (link) return { value: this.partsOf(set as SetName, entity, depth + 1) };
    if (method === "GET" && !id) return { value: all.map((one) => this.show(set as SetName, one, depth)) };
    if (method === "GET") return this.show(set as SetName, entity, depth);
    if (eTag !== "*" && eTag !== etagOf(entity)) throw new V4Refusal(412, "Changed by somebody else");
    if (method === "DELETE") {
      drop(this.sets, set as SetName, entity);
      return undefined;
    }
    if (payload.Text?.startsWith(BAD)) throw new V4Refusal(400, `"${payload.Text}" is refused`);
    if (action) release(this.sets, entity);
    else {
      Object.assign(entity, payload, payload.Amount && { Amount: Number(payload.Amount).toFixed(2) });
      note(this.sets, set as SetName, entity);
    }
    return this.show(set as SetName, entity, 0);
  }

  private show(set: SetName, { version, ...entity }: Part, depth: number): object {
    const parts = depth && { Parts: this.partsOf(set, entity, depth) };
    return { ...entity, "@odata.etag": `W/"${version}"`, ...parts };
  }

  private partsOf(set: SetName, { ID }: Partial<Part>, depth: number): object[] {
    const below = SETS[SETS.indexOf(set) + 1];
    return this.sets[below].filter(({ Above }) => Above === ID).map((one) => this.show(below, one, depth - 1));
  }
}
