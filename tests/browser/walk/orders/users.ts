// biome-ignore-all lint/suspicious/noExplicitAny: the models are used as applications use them.
import ManagedObject from "vek/ui/base/ManagedObject";
import ODataMessageParser from "vek/ui/model/odata/ODataMessageParser";
import ODataMetadata from "vek/ui/model/odata/ODataMetadata";
import V2Model from "vek/ui/model/odata/v2/ODataModel";
import V4Model from "vek/ui/model/odata/v4/ODataModel";
import { V2Service } from "../../../../server/odata/V2Service.js";
import { gateways } from "../../../odata/gateways.js";
import { V4Service } from "../../../odata/v4/Service.js";
import type { Service } from "../Network";
import { type Part, type Sets, V2Ledger, V4Ledger } from "./ledger";
import v2Metadata from "./metadata-v2.xml?raw";
import v4Metadata from "./metadata-v4.xml?raw";

/** What all users work on, and how a page of theirs does so. */
export interface Backend {
  ledger: { sets: Sets };
  connect(): Service;
  createModel(root: string): any;
  /** Has an order come with all that belongs to it, unless its items read by themselves. */
  parameters?: object;
  /** For a list of items that reads by itself. */
  itemParameters?: object;
  /** The same for a second list beside the first. */
  repeatedParameters?: object;
  /** The same for an item's lines. */
  lineParameters?: object;
  /** @param documentOf What is saved or refused by itself. */
  save(model: any, documentOf?: (part: Partial<Part>) => unknown): void;
  release(model: any, order: any, isWithNextSave: boolean): void;
  /** Whether an action parts the edits before it from those behind it. Then an item's edit can make the order's ETag an old one. */
  savesActionsInOrder?: boolean;
  /** At once. */
  delete(model: any, part: any): void;
  addItem?(model: any, order: any, text: string): void;
}

const attempt = (act: () => unknown) =>
  Promise.resolve()
    .then(act)
    .catch(() => {
      // What the model refuses becomes a message.
    });

export const backends: Record<string, () => Backend> = {
  v2() {
    const ledger = new V2Ledger("/ledger/");
    return {
      ledger,
      connect: () => new V2Service(ledger, () => v2Metadata),
      createModel: (root) =>
        new V2Model(root, {
          defaultBindingMode: "TwoWay",
          messageParser: new ODataMessageParser(root, new ODataMetadata(`${root}$metadata`)),
        } as any),
      parameters: { expand: "Parts,Parts/Parts" },
      savesActionsInOrder: true,
      save: (model, documentOf) => model.submitChanges({ documentOf }),
      release: (model, order, isWithNextSave) =>
        model.callFunction("/Release", {
          method: "POST",
          groupId: isWithNextSave ? "changes" : undefined,
          urlParameters: { ID: order.getProperty("ID") },
          eTag: model.getETag(order.getObject()),
        }),
      delete: (model, part) => model.remove(part.getPath()),
      addItem: (model, context, Text) => model.createEntry("Parts", { context, properties: { Text } }),
    };
  },

  "v2, with answers that name no request"() {
    const { connect, ...backend } = backends.v2();
    return { ...backend, connect: () => gateways.dropContentIds(connect()) };
  },

  v4: () => createV4(),
  "v4, with short answers": () => createV4(true),
  "v4, with items read by themselves": () => ({
    ...createV4(),
    parameters: undefined,
    itemParameters: { $orderby: "ID", $expand: "Parts" },
  }),
  "v4, with items and lines read by themselves": () => ({
    ...createV4(),
    parameters: undefined,
    itemParameters: { $orderby: "ID" },
    lineParameters: { $orderby: "ID" },
  }),
};

function createV4(isTerse = false): Backend {
  const ledger = new V4Ledger();
  return {
    ledger,
    connect() {
      const service = new V4Service(ledger as any, () => v4Metadata);
      service.setTerse(isTerse);
      return service as unknown as Service;
    },
    createModel: (serviceUrl) =>
      new V4Model({ serviceUrl, synchronizationMode: "None", operationMode: "Server", updateGroupId: "edit" }),
    parameters: { $expand: "Parts($expand=Parts)" },
    repeatedParameters: { $orderby: "ID asc", $expand: "Parts" },
    save: (model, documentOf) => void attempt(() => model.submitBatch("edit", documentOf)),
    release: (model, order, isWithNextSave) =>
      void attempt(() => model.bindContext("ledger.Release(...)", order).execute(isWithNextSave ? "edit" : "$auto")),
    delete: (_model, part) => void attempt(() => part.delete("$auto")),
  };
}

const metadata = {
  properties: { part: "string", text: "string", amount: "string", total: "string", status: "string" },
  aggregations: { parts: { type: "vek.ui.base.ManagedObject" }, repeated: { type: "vek.ui.base.ManagedObject" } },
};
/** Stands for the fields of an order, an item or a schedule line. */
export const Fields: any = ManagedObject.extend("walk.orders.Fields", { metadata });

/** An order's fields, with its items and their lines. */
function createFields({ itemParameters, lineParameters }: Partial<Backend>): any {
  const shared = { part: "{ID}", text: "{Text}", amount: "{Amount}" };
  const line = new Fields(shared);
  const lines = { path: "Parts", template: line, templateShareable: true, parameters: lineParameters };
  const item = new Fields({ ...shared, total: "{Total}", parts: lines });
  const items = { path: "Parts", template: item, templateShareable: false, parameters: itemParameters };
  return new Fields({ ...shared, total: "{Total}", status: "{Status}", parts: items });
}

export function createForm(models: any, id: string, backend: Backend): any {
  const { parameters } = backend;
  return createFields(backend)
    .setModel(models)
    .bindObject({ path: `/Orders('${id}')`, parameters });
}

/** Shows the form's order once more, in another place of it. */
export const repeatOrder = (form: any, { lineParameters, repeatedParameters }: Backend): any =>
  form.addRepeated(createFields({ itemParameters: repeatedParameters, lineParameters }));

/** The form's fields, and those of all that is in it. */
export const fieldsIn = (form: any): any[] => [form, ...[...form.getParts(), ...form.getRepeated()].flatMap(fieldsIn)];
