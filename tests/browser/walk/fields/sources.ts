// biome-ignore-all lint/suspicious/noExplicitAny: the models are used as applications use them.
import JSONModel from "vek/ui/model/json/JSONModel";
import V2Model from "vek/ui/model/odata/v2/ODataModel";
import V4Model from "vek/ui/model/odata/v4/ODataModel";
import { EntityStore } from "../../../../server/odata/EntityStore.js";
import { V2Service } from "../../../../server/odata/V2Service.js";
import { Company } from "../../../odata/v4/Company.js";
import { V4Service } from "../../../odata/v4/Service.js";
import type { Service } from "../Network";
import { type Described, describeChoices, describeRecords } from "./describe";
import { ITEMS } from "./kinds";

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
/** Of amounts. */
const UNITS = ["EUR", "USD", "JPY"];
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

function v2(values: unknown[], kind: Described, root: string): Source {
  const documents: Record<string, string> = {
    "metadata.xml": describeRecords(2, kind),
    "annotations.xml": describeChoices(),
  };
  const Records = values.map((value, index) => ({
    ID: index + 1,
    Value: value ?? null,
    Note: noteOf(index),
    Unit: UNITS[index],
  }));
  const Choices = ITEMS.map(({ key, text }) => ({ Key: key, Text: text }));
  const store = new EntityStore(root, documents["metadata.xml"], { Records, Choices });
  const model: any = new V2Model(root, {
    defaultBindingMode: "TwoWay",
    ...(kind.isListed && { annotationURI: `${root}annotations` }),
  });
  return {
    model,
    service: new V2Service(store, (name: string) => documents[name]),
    members: MEMBERS,
    pathTo: (place) => `/Records(${place + 1})`,
    read: () => new Map(store.sets.Records.map(({ ID, Value }: any) => [String(ID), Value])),
    change(place, value) {
      store.edit(`Records(${place + 1})`, { Value: value ?? null });
      model.refresh();
    },
    refresh: () => model.refresh(),
    save: () => model.submitChanges(),
  };
}

function v4(values: unknown[], kind: Described, root: string): Source {
  const company: any = new Company();
  company.sets.EMPLOYEES = values.map((value, index) => ({
    ID: `${index + 1}`,
    Value: value ?? null,
    Note: noteOf(index),
  }));
  const model: any = new V4Model({
    serviceUrl: root,
    synchronizationMode: "None",
    operationMode: "Server",
    updateGroupId: "$auto",
  });
  return {
    model,
    service: new V4Service(company, () => describeRecords(4, kind)),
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

export const sources = { json, v2, v4 };
