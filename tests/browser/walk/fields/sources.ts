// biome-ignore-all lint/suspicious/noExplicitAny: the models are used as applications use them.
import JSONModel from "vek/ui/model/json/JSONModel";
import V2Model from "vek/ui/model/odata/v2/ODataModel";
import V4Model from "vek/ui/model/odata/v4/ODataModel";
import { EntityStore } from "../../../../server/odata/EntityStore.js";
import { V2Service } from "../../../../server/odata/V2Service.js";
import { Company, Refusal } from "../../../odata/v4/Company.js";
import { V4Service } from "../../../odata/v4/Service.js";
import type { Service } from "../Network";
import { type Described, describeChoices, describeRecords } from "./describe";
import { ITEMS } from "./kinds";

/** The data behind the form, with three records. */
export interface Source {
  model: any;
  service?: Service;
  /** One that knows nothing yet but by the service, as that of a user who comes now. */
  createModel?(): any;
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
  /** @param onLeft Told if the save has left edits behind, and has said so. */
  save(onLeft: () => void): void;
  /** Whether edits that the service has turned down wait for the next save. */
  hasUnsaved?(): boolean;
  /** The paths of other records with edits that were sent together with the record's own, and must be in its way. */
  findInTheWay?(key: string): string[];
  /** Whether the service turns down all edits. @param onRefused Told of each one. */
  refuse?(isFussy: boolean, onRefused: () => void): void;
}

const MEMBERS = { key: "ID", value: "Value", note: "Note" };
/** Of amounts. */
const UNITS = ["EUR", "USD", "JPY"];
/** Lets the data behind a service turn down edits. */
function makeFussy(data: any, isEdit: (method: string) => boolean): Source["refuse"] {
  const carryOut = data.carryOut.bind(data);
  return (isFussy, onRefused) => {
    data.carryOut = (method: string, ...details: unknown[]) => {
      if (!isFussy || !isEdit(method)) return carryOut(method, ...details);
      onRefused();
      throw Object.assign(new Refusal(400, "Not today"), { name: "Refusal", target: "Value" });
    };
  };
}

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
  const createModel = (): any => {
    const annotations = kind.isListed && { annotationURI: `${root}annotations` };
    const model: any = new V2Model(root, { defaultBindingMode: "TwoWay", ...annotations });
    // As for the models of a component.
    model._provideMessageParser();
    return model;
  };
  const model = createModel();
  return {
    model,
    createModel,
    service: new V2Service(store, (name: string) => documents[name]),
    members: MEMBERS,
    pathTo: (place) => `/Records(${place + 1})`,
    read: () => new Map(store.sets.Records.map(({ ID, Value }: any) => [String(ID), Value])),
    change(place, value) {
      store.edit(`Records(${place + 1})`, { Value: value ?? null });
      model.refresh();
    },
    refresh: () => model.refresh(),
    save: (onLeft) => model.submitChanges({ error: onLeft }),
    hasUnsaved: () => model.hasPendingChanges(),
    findInTheWay(key) {
      const changed = Object.keys(model.mChangedEntities);
      const own = `Records(${key})`;
      return changed.includes(own) ? changed.filter((other) => other !== own).map((other) => `/${other}`) : [];
    },
    refuse: makeFussy(store, (method) => method === "MERGE" || method === "PUT"),
  };
}

function v4(values: unknown[], kind: Described, root: string): Source {
  const company: any = new Company();
  company.sets.EMPLOYEES = values.map((value, index) => ({
    ID: `${index + 1}`,
    Value: value ?? null,
    Note: noteOf(index),
  }));
  const createModel = (): any =>
    new V4Model({ serviceUrl: root, synchronizationMode: "None", operationMode: "Server", updateGroupId: "$auto" });
  const model = createModel();
  return {
    model,
    createModel,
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
    refuse: makeFussy(company, (method) => method === "PATCH"),
  };
}

export const sources = { json, v2, v4 };
