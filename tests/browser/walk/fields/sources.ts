// biome-ignore-all lint/suspicious/noExplicitAny: the models are used as applications use them.
import JSONModel from "vek/ui/model/json/JSONModel";
import V2Model from "vek/ui/model/odata/v2/ODataModel";
import V4Model from "vek/ui/model/odata/v4/ODataModel";
import { V2Service } from "../../../../server/odata/V2Service.js";
import { Shop } from "../../../odata/v2/Shop.js";
import { Company } from "../../../odata/v4/Company.js";
import { V4Service } from "../../../odata/v4/Service.js";
import { ROOT } from "../backends";
import type { Service } from "../Network";

/** Of the records' values, as OData names it. */
export type ValueType = "String" | "Int32" | "Boolean";

/** The data behind the form, with three records. */
export interface Source {
  model: any;
  service?: Service;
  /** The paths of a record's key, value and note. */
  members: { key: string; value: string; note: string };
  pathTo(place: number): string;
  /** What each record holds, by its key. */
  read(): Map<string, unknown>;
  /** Somebody else does it, or the app reads the same again. */
  change(place: number, value: unknown): void;
  refresh(): void;
  /** Another record comes to each place. */
  rearrange?(): void;
  save(): void;
}

const MEMBERS = { key: "ID", value: "Value", note: "Note" };
const noteOf = (index: number) => `note ${index + 1}`;

function json(values: unknown[]): Source {
  const model: any = new JSONModel({
    rows: values.map((value, index) => ({ key: `${index + 1}`, value, note: noteOf(index) })),
  });
  const setAnew = (change: (rows: any[]) => any[]) =>
    model.setData({ rows: change(structuredClone(model.getProperty("/rows"))) });
  return {
    model,
    members: { key: "key", value: "value", note: "note" },
    pathTo: (place) => `/rows/${place}`,
    read: () => new Map(model.getProperty("/rows").map(({ key, value }: any) => [key, value])),
    change: (place, value) => setAnew((rows) => rows.with(place, { ...rows[place], value })),
    refresh: () => setAnew((rows) => rows),
    rearrange: () => setAnew(([first, ...others]) => [...others, first]),
    save() {},
  };
}

function v2(values: unknown[], type: ValueType): Source {
  const shop: any = new Shop(ROOT);
  shop.sets.Categories = values.map((value, index) => ({ ID: index + 1, Value: value ?? null, Note: noteOf(index) }));
  const model: any = new V2Model(ROOT, { defaultBindingMode: "TwoWay" });
  return {
    model,
    service: new V2Service(shop, () => describe(2, type)),
    members: MEMBERS,
    pathTo: (place) => `/Categories(${place + 1})`,
    read: () => new Map(shop.sets.Categories.map(({ ID, Value }: any) => [String(ID), Value])),
    change(place, value) {
      shop.edit(`Categories(${place + 1})`, { Value: value ?? null });
      model.refresh();
    },
    refresh: () => model.refresh(),
    save: () => model.submitChanges(),
  };
}

function v4(values: unknown[], type: ValueType): Source {
  const company: any = new Company();
  company.sets.EMPLOYEES = values.map((value, index) => ({
    ID: `${index + 1}`,
    Value: value ?? null,
    Note: noteOf(index),
  }));
  const model: any = new V4Model({
    serviceUrl: ROOT,
    synchronizationMode: "None",
    operationMode: "Server",
    updateGroupId: "$auto",
  });
  return {
    model,
    service: new V4Service(company, () => describe(4, type)),
    members: MEMBERS,
    pathTo: (place) => `/EMPLOYEES('${place + 1}')`,
    read: () => new Map(company.sets.EMPLOYEES.map(({ ID, Value }: any) => [ID, Value])),
    change(place, value) {
      company.edit(`EMPLOYEES('${place + 1}')`, { Value: value ?? null });
      model.refresh();
    },
    refresh: () => model.refresh(),
    save() {},
  };
}

/** @param version Of OData, whose namespaces differ. */
function describe(version: 2 | 4, type: ValueType): string {
  const oasis = "http://docs.oasis-open.org/odata/ns";
  const microsoft = "http://schemas.microsoft.com/ado";
  const [edmx, edm, keyType, set] =
    version === 4
      ? [`${oasis}/edmx`, `${oasis}/edm`, "String", "EMPLOYEES"]
      : [`${microsoft}/2007/06/edmx`, `${microsoft}/2008/09/edm`, "Int32", "Categories"];
  return `<edmx:Edmx Version="${version === 4 ? "4.0" : "1.0"}" xmlns:edmx="${edmx}"><edmx:DataServices>
    <Schema Namespace="walk" xmlns="${edm}">
      <EntityType Name="Record">
        <Key><PropertyRef Name="ID"/></Key>
        <Property Name="ID" Type="Edm.${keyType}" Nullable="false"/>
        <Property Name="Value" Type="Edm.${type}"/>
        <Property Name="Note" Type="Edm.String"/>
      </EntityType>
      <EntityContainer Name="All"><EntitySet Name="${set}" EntityType="walk.Record"/></EntityContainer>
    </Schema>
  </edmx:DataServices></edmx:Edmx>`;
}

export const sources = { json, v2, v4 };
