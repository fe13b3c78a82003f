// biome-ignore-all lint/suspicious/noExplicitAny: the models are used as applications use them.

import JSONModel from "vek/ui/model/json/JSONModel";
import type Model from "vek/ui/model/Model";
import V2Model from "vek/ui/model/odata/v2/ODataModel";
import V4Model from "vek/ui/model/odata/v4/ODataModel";
import { V2Service } from "../../../server/odata/V2Service.js";
import v2Metadata from "../../odata/v2/metadata.xml?raw";
import { Shop } from "../../odata/v2/Shop.js";
import { Company } from "../../odata/v4/Company.js";
import v4Metadata from "../../odata/v4/metadata.xml?raw";
import { V4Service } from "../../odata/v4/Service.js";
import type { Service } from "./Network";

/** What is stored of a record. The version changes with each write. */
export interface Stored {
  key: string;
  texts: string[];
  version?: unknown;
}

/** A model with the data behind it, as an app and its other users have to do with them. */
export interface Backend {
  model: Model;
  /** How a table binds its rows. */
  rows: { path: string; key?: string };
  /** The paths of the key and of the two texts of a record. */
  id: string;
  members: string[];
  service?: Service;
  read(): Stored[];

  // Somebody else
  change(key: string, member: number, text: string): void;
  insert(key: string, texts: string[]): void;
  remove(key: string): void;

  // The app
  save(): void;
  reset(): void;
  refresh(): void;
  delete(contexts: any[]): void;
  hasPendingChanges(): boolean;
}

export const ROOT = "/odata/walk/";

/** The keys have as many digits as any that come, so that they are in the same order as numbers and as texts. */
export const KEYS = ["11", "12", "13", "14", "15", "16"];

const START = ["k", "c", "r", "a", "m", "f"].map((letter, index) => ({
  key: KEYS[index],
  texts: [`${letter}0`, `${letter}1`],
}));

/** A client's model. Whoever changes something has the app set all data anew, as an app does that polls a service. */
function json(isKeyed: boolean): Backend {
  const record = ({ key, texts: [name, note] }: Stored) => ({ id: key, name, note });
  const model = new JSONModel({ rows: START.map(record) });
  const rows = (): any[] => model.getProperty("/rows");
  const setAnew = (changed: any[]) => model.setData({ rows: structuredClone(changed) });
  return {
    model,
    rows: isKeyed ? { path: "/rows", key: "id" } : { path: "/rows" },
    id: "id",
    members: ["name", "note"],
    read: () => rows().map(({ id, name, note }) => ({ key: id, texts: [name, note] })),
    change: (key, member, text) =>
      setAnew(rows().map((row) => (row.id === key ? { ...row, [["name", "note"][member]]: text } : row))),
    insert: (key, texts) => setAnew([record({ key, texts }), ...rows()]),
    remove: (key) => setAnew(rows().filter(({ id }) => id !== key)),
    save() {},
    reset() {},
    refresh: () => setAnew(rows().toReversed()),
    delete(contexts) {
      const gone = contexts.map((context) => context.getObject());
      model.setProperty(
        "/rows",
        rows().filter((row) => !gone.includes(row)),
      );
    },
    hasPendingChanges: () => false,
  };
}

function v2(): Backend {
  const shop: any = new Shop(ROOT);
  const product = ({ key, texts: [Name, Currency] }: Stored) => ({ ID: Number(key), Name, Currency, version: 0 });
  shop.sets.Products = START.map(product);
  const model: any = new V2Model(ROOT, { defaultBindingMode: "TwoWay" });
  return {
    model,
    rows: { path: "/Products" },
    id: "ID",
    members: ["Name", "Currency"],
    service: new V2Service(shop, () => v2Metadata),
    read: () =>
      shop.sets.Products.map(({ ID, Name, Currency, version }: any) => ({
        key: String(ID),
        texts: [Name, Currency],
        version,
      })),
    change: (key, member, text) => shop.edit(`Products(${key})`, { [["Name", "Currency"][member]]: text }),
    insert: (key, texts) => shop.sets.Products.unshift(product({ key, texts })),
    remove: (key) => (shop.sets.Products = shop.sets.Products.filter(({ ID }: any) => ID !== Number(key))),
    save: () => model.submitChanges(),
    reset: () => model.resetChanges(),
    refresh: () => model.refresh(),
    delete: (contexts) => contexts.forEach((context) => void model.remove(context.getPath())),
    hasPendingChanges: () => model.hasPendingChanges(),
  };
}

function v4(): Backend {
  const company: any = new Company();
  const employee = ({ key, texts: [Name, City] }: Stored) => {
    return { ID: key, Name, Age: 30, Address: { City, Zip: "1" }, TeamID: "T1", "@odata.etag": 'W/"0"' };
  };
  company.sets.EMPLOYEES = START.map(employee);
  const model: any = new V4Model({
    serviceUrl: ROOT,
    synchronizationMode: "None",
    operationMode: "Server",
    updateGroupId: "edit",
  });
  const attempt = async (action: () => unknown) => {
    try {
      await action();
    } catch {
      // What the model refuses becomes a message.
    }
  };
  return {
    model,
    rows: { path: "/EMPLOYEES" },
    id: "ID",
    members: ["Name", "Address/City"],
    service: new V4Service(company, () => v4Metadata),
    read: () =>
      company.sets.EMPLOYEES.map((entity: any) => ({
        key: entity.ID,
        texts: [entity.Name, entity.Address.City],
        version: entity["@odata.etag"],
      })),
    change: (key, member, text) =>
      company.edit(`EMPLOYEES('${key}')`, member ? { Address: { City: text } } : { Name: text }),
    insert: (key, texts) => company.sets.EMPLOYEES.unshift(employee({ key, texts })),
    remove: (key) => (company.sets.EMPLOYEES = company.sets.EMPLOYEES.filter(({ ID }: any) => ID !== key)),
    save: () => void attempt(() => model.submitBatch("edit")),
    reset: () => model.resetChanges("edit"),
    refresh: () => void attempt(() => model.refresh()),
    delete: (contexts) => {
      for (const context of contexts) void attempt(() => context.delete("$auto"));
    },
    hasPendingChanges: () => model.hasPendingChanges(),
  };
}

/** By the names that the command knows them by. */
export const backends = { json: () => json(true), "json-unkeyed": () => json(false), v2, v4 };
export type BackendName = keyof typeof backends;
