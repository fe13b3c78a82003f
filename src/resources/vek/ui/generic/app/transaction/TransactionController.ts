import defineClass, { type Declared } from "vek/ui/base/defineClass";
import pressSeries from "vek/ui/core/input/pressSeries";
import type Context from "vek/ui/model/Context";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type Queue from "../util/Queue";
import seenRecords from "../util/seenRecords";
import BaseController from "./BaseController";
import changes from "./changes";
import DraftController from "./DraftController";
import type { ChangedBinding, EntityResponse, RequestParameters, Response } from "./records";

interface TransactionController extends Declared<typeof TransactionController> {
  _oDraftController?: DraftController;
}

const pathOf = (entity: string | Context) => (typeof entity === "string" ? entity : entity.getPath());

/** Edits, deletes and calls actions, through drafts where the service has them. Holders get only its public methods. */
const TransactionController = defineClass("vek.ui.generic.app.transaction.TransactionController").extends(
  BaseController,
  {
    // biome-ignore format: a plain list.
    publicMethods: [
      "destroy", "setBatchStrategy", "getDraftController", "invokeAction", "editEntity", "deleteEntity",
      "deleteEntities", "propertyChanged", "hasClientValidationErrors", "resetChanges",
    ],
  },
  {
    constructor: function (
      this: TransactionController,
      model: ODataModel,
      queue?: Queue,
      options?: { noBatchGroups?: boolean },
    ) {
      BaseController.call(this, model, queue);
      if (!options?.noBatchGroups) changes.defer(model);
      return this.getInterface();
    },

    /** @param single Whether each changed entity travels in a change set of its own. */
    setBatchStrategy(single: boolean): void {
      const groups = Object.entries(this._oModel.getChangeGroups());
      this._oModel.setChangeGroups(Object.fromEntries(groups.map(([type, group]) => [type, { ...group, single }])));
    },

    getDraftController(): DraftController {
      this._oDraftController ??= this.lifetime.own(new DraftController(this._oModel, this._oQueue));
      return this._oDraftController;
    },

    /** @returns The context to edit: that of a new draft for an active document, else the given one. */
    async editEntity(context: Context, preserveChanges?: boolean): Promise<EntityResponse> {
      const drafts = this.getDraftController();
      const needsDraft = drafts.getDraftContext().hasDraft(context) && drafts.isActiveEntity(context);
      return needsDraft ? drafts.createEditDraftEntity(context, preserveChanges) : { context };
    },

    deleteEntity(entity: string | Context, record: RequestParameters = {}): Promise<Response> {
      Object.assign(
        record,
        changes.record(this._deletionTexts([entity])),
        typeof entity !== "string" && { context: entity },
        {
          contexts: [],
        },
      );
      const deletion = this._normalize(this._remove(pathOf(entity), record));
      return this._returnPromiseAll(deletion, this.triggerSubmitChanges(record));
    },

    /** Gives the outcome of each, and fails only if all do. */
    deleteEntities(entities: (string | Context)[], record: RequestParameters = {}): Promise<unknown[]> {
      Object.assign(record, changes.record(this._deletionTexts(entities)), { contexts: [] });
      // One that can't be deleted must not keep the others.
      const deletions = entities.map((entity, index) =>
        this._normalize(this._remove(pathOf(entity), { ...record, changeSetId: `${changes.GROUP}${index}` })),
      );
      return this._atLeastOnePromiseResolved([...deletions, this.triggerSubmitChanges(record)], true);
    },

    /** What goes with a draft are changes; a saved document, or an item, goes itself. */
    _deletionTexts(entities: (string | Context)[]): "DELETE" | "REMOVE" {
      const facts = this.getDraftController().getDraftContext();
      const isDraft = (context: Context) => facts.hasDraftRoot(context) && !context.getProperty("IsActiveEntity");
      return entities.map(pathOf).some((path) => isDraft(this._oModel.getContext(path))) ? "DELETE" : "REMOVE";
    },

    /** All bound data is read again with the call. */
    invokeAction(path: string, context: Context | undefined, { urlParameters }: RequestParameters): Promise<Response> {
      pressSeries.end();
      const entered = context && this._whenEntered(context);
      if (entered) return entered.then(() => this.invokeAction(path, context, { urlParameters }));
      const eTag = context && seenRecords.eTagOf(context);
      const record = { ...changes.record("CALL"), urlParameters, context, eTag };
      const call = this._normalize(this._callAction(path, context, record));
      this._readAgain();
      return this._returnPromiseAll(call, this.triggerSubmitChanges(record));
    },

    /** Saves the change, and has the draft prepared if the property has a side effect. */
    propertyChanged(entitySet: string, propertyPath: string, binding: ChangedBinding): Promise<Response> {
      const record = { batchGroupId: changes.GROUP, changeSetId: changes.GROUP, binding };
      const drafts = this.getDraftController();
      if (!drafts.getDraftContext().checkUpdateOnChange(entitySet, propertyPath)) {
        return this.triggerSubmitChanges({ ...record, onlyIfPending: true, noShowResponse: true, noBlockUI: true });
      }
      const context = binding.getBoundContext?.() as Context;
      if (drafts.getDraftContext().hasDraftPreparationAction(context))
        return drafts.saveAndPrepareDraftEntity(context, record);
      return this.triggerSubmitChanges({ ...record, onlyIfPending: true });
    },

    resetChanges(paths?: string[]): void {
      this._oModel.resetChanges(paths);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.generic.app.transaction.TransactionController": TransactionController;
  }
}

export default TransactionController;
