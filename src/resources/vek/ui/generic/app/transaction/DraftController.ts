/*
 * Takes drafts through creation, editing, validation, preparation and activation, and checks the
 * draft flags of most entities that come back. An operation usually has two halves that share one
 * record: a request is placed with the model, then a submit with the same record sends it. A wrong
 * flag rejects the promise, though the service itself reported success. Activation does more: it
 * waits for entries, notes the attempt, and after one that got no answer first finds out whether
 * the service has carried it out.
 */
import MessageToast from "vek/m/MessageToast";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import leftEntries from "vek/ui/base/leftEntries";
import type Context from "vek/ui/model/Context";
import Lifetime from "vek/ui/util/Lifetime";
import log from "vek.util.log";
import getText from "../getText";
import type { DraftFlags } from "../util/DraftUtil";
import BaseController from "./BaseController";
import changes from "./changes";
import DraftContext, { type DraftOperation } from "./DraftContext";
import isAnswer from "./isAnswer";
import LostActivations from "./LostActivations";
import pageCover from "./pageCover";
import type { Callbacks, EntityResponse, Failure, RawResponse, RequestParameters, Response } from "./records";

interface DraftController extends Declared<typeof DraftController> {
  /**
   * Made on first use by getDraftContext; read it through that method.
   */
  _oDraftContext?: DraftContext;
  /**
   * Made at the first activation and then kept, since a later attempt has to find what an earlier
   * one noted.
   */
  _oLost?: LostActivations;
}

/**
 * The life of a draft: made new or from an active document, validated, prepared, activated. The operations that end in
 * "Entity" submit and check the answer; the others only place their request.
 */
const DraftController = defineClass("vek.ui.generic.app.transaction.DraftController").extends(
  BaseController,
  {
    // biome-ignore format: a plain list.
    publicMethods: [
      "getDraftContext", "getDraftForActiveEntity", "createNewDraftEntity", "createEditDraftEntity",
      "validateDraftEntity", "validateDraft", "prepareDraft", "prepareDraftEntity", "saveAndPrepareDraftEntity",
      "activateDraftEntity", "isActiveEntity", "hasActiveEntity", "destroy",
    ],
  },
  {
    getDraftContext(): DraftContext {
      this._oDraftContext ??= this.lifetime.own(new DraftContext(this._oModel));
      return this._oDraftContext;
    },

    // An entity whose set has no drafts counts as active without a look at its flags.
    isActiveEntity(context: Context): boolean | undefined {
      return !this.getDraftContext().hasDraft(context) || this._oDraftUtil.isActiveEntity(context.getObject());
    },

    hasActiveEntity(context: Context): boolean | undefined {
      return this._oDraftUtil.hasActiveEntity(context.getObject());
    },

    /** @param path Of the collection. */
    createNewDraftEntity(entitySet: string, path: string): Promise<EntityResponse> {
      const quietly = { noShowSuccessToast: true, contexts: [] };
      const record = { ...changes.record(), ...quietly, failedMsg: getText("CREATE_FAILED") };
      // The check follows the submit here, whereas edit, preparation and activation check their
      // answer before it is joined with the submit.
      return this._submitWith(this._normalize(this.createDraft(entitySet, path, record)), record).then(checkNew);
    },

    /** @param preserveChanges Has the service refuse rather than drop another user's draft. */
    createEditDraftEntity(context: Context, preserveChanges?: boolean): Promise<EntityResponse> {
      // PreserveChanges is left out unless asked for, not sent as false, because an edit action
      // need not have that parameter; hasPreserveChanges of the draft context tells.
      const record = {
        ...changes.record("EDIT"),
        context,
        urlParameters: preserveChanges ? { PreserveChanges: true } : {},
      };
      return this._submitWith(this._normalize(this.editDraft(context, record)).then(expectDraft("Edit")), record);
    },

    // The response's context is the draft, not the active entity that was passed in. The cast
    // holds because getDraftForActive throws when it finds no draft.
    getDraftForActiveEntity(context: Context): Promise<EntityResponse> {
      const record = { ...changes.record(), noShowSuccessToast: true, contexts: [context] };
      const draft = this._normalize(this.getDraftForActive(context, record)) as Promise<EntityResponse>;
      return this._submitWith(draft, record);
    },

    // The flags of the answer are not checked, so a validation that returns no entity isn't
    // refused by this method.
    validateDraftEntity(context: Context): Promise<Response> {
      const record = { ...changes.record(), context };
      return this._submitWith(this._normalize(this.validateDraft(context, record)), record);
    },

    /** A `binding` in the record reads again after the preparation. */
    saveAndPrepareDraftEntity(context: Context, record: RequestParameters = {}): Promise<Response> {
      // Writes into the caller's own record: values from changes.record and the context replace
      // those of the same name, and the caller sees them afterwards.
      Object.assign(record, changes.record("SAVE"), { context });
      const prepared = this._normalize(this.prepareDraft(context, record)).then(expectDraft("Prepare"));
      if (record.binding) this._readAgain(record.binding);
      return this._submitWith(prepared, record);
    },

    /** Goes out by itself, without the pending changes. */
    prepareDraftEntity(context: Context): Promise<Response> {
      return this._normalize(this.prepareDraft(context, {})).then(expectDraft("Prepare"));
    },

    // After waiting for entries it starts again from the top, so the check runs once more on what
    // is there by then. A draft with a noted attempt takes the way through _activateAgain, others
    // go straight to _activate.
    activateDraftEntity(context: Context): Promise<EntityResponse> {
      const entered = this._whenEntered(context, leftEntries.requireValues);
      if (entered) return entered.then(() => this.activateDraftEntity(context));
      this._oLost ??= new LostActivations(this._oModel);
      return this._oLost.has(context)
        ? this._activateAgain(context, this._oLost)
        : this._activate(context, this._oLost);
    },

    _activate(context: Context, lost: LostActivations): Promise<EntityResponse> {
      // The time is taken once and kept in the record, so that _keepEntries later submits with the
      // time of this activation, not its own.
      const record = { ...changes.record("ACTIVATE"), context, pressedAt: performance.now() };
      const activation = this._normalize(this.activateDraft(context, record)).then(checkActive);
      // Has to stand before the submit, while the edits are still pending and can be copied. It
      // comes after the placing, so that nothing is noted if that throws at once.
      lost.note(context);
      const result = this._submitWith(activation, record);
      const forget = () => lost.forget(context);
      // Status 0, 502, 504 or none at all leaves the note in place, and the next call searches
      // before it sends. A 400 is an answer: the note goes. So is an Error, such as the one from
      // checkActive. The caller still gets the rejection, because `result` itself is returned and
      // not this branch.
      result.then(forget, (failure: Failure) => {
        if (!lost.isAnswered(failure)) return;
        forget();
        if (isAnswer(failure.response)) this._keepEntries(record);
      });
      return result;
    },

    /** What went along with a refused activation has to reach the draft all the same. */
    _keepEntries({ context, pressedAt }: RequestParameters): void {
      // A failure of this submit is swallowed, as the caller is already told of the refused
      // activation.
      const quietly = { onlyIfPending: true, noShowResponse: true, noBlockUI: true, draftSave: true };
      this.triggerSubmitChanges({ batchGroupId: changes.GROUP, context, pressedAt, ...quietly }).catch(() => {});
    },

    /** The last attempt got no answer, and a second one would be refused if it was carried out. */
    async _activateAgain(context: Context, lost: LostActivations): Promise<EntityResponse> {
      const cover = new Lifetime();
      pageCover.hold(cover);
      // Gives a context only if the draft can no longer be read and the active document holds the
      // wanted values. In other cases, such as a draft that is still there, the activation is sent
      // anew.
      const found = await lost.find(context);
      cover.end();
      if (!found) return this._activate(context, lost);
      MessageToast.show(getText("ACTIVATE_SUCCEEDED"));
      // Carries a context but no response data, since this call sent no activation.
      return { context: found };
    },

    createDraft(entitySet: string, path: string, record: RequestParameters = {}): Promise<RawResponse> {
      if (!entitySet) throw new Error("No entity set");
      const { batchGroupId, changeSetId } = record;
      const model = this._oModel;
      // Stays undefined until the request is placed. Hence the guard in `abort`, and a function
      // rather than a path as the last argument of _place.
      let entry: Context | undefined;
      const request = ({ success, error }: Callbacks) => {
        // The model would keep a refused creation, and send it again with every submit.
        const abort = () => entry && model.resetChanges([entry.getPath()]);
        // The entry is taken back before the failure is passed on, so that handlers find the model
        // without it.
        const fail = (reason: unknown) => {
          abort();
          error(reason);
        };
        entry = model.createEntry(path, { batchGroupId, changeSetId, success, error: fail });
        if (!entry) throw new Error(`No entity can be created at ${path}`);
        return { abort };
      };
      return this._place(record, request, () => entry?.getPath());
    },

    editDraft(context: Context, record: RequestParameters = {}): Promise<RawResponse> {
      return this._callDraftOperation("EditAction", context, record);
    },

    prepareDraft(context: Context, record: RequestParameters = {}): Promise<RawResponse> {
      return this._callDraftOperation("PreparationAction", context, record);
    },

    validateDraft(context: Context, record: RequestParameters = {}): Promise<RawResponse> {
      return this._callDraftOperation("ValidationFunction", context, record);
    },

    activateDraft(context: Context, record: RequestParameters = {}): Promise<RawResponse> {
      return this._callDraftOperation("ActivationAction", context, record);
    },

    discardDraft(context: Context, record: RequestParameters = {}): Promise<RawResponse> {
      if (!context) throw new Error("No context");
      return this._remove(context.getPath(), record);
    },

    // Reads the active entity together with its sibling, which for an active entity is its draft.
    getDraftForActive(context: Context, record: RequestParameters = {}): Promise<RawResponse> {
      if (!context) throw new Error("No context");
      // Replaces any URL parameters that the caller put into the record.
      record.urlParameters = { $expand: "SiblingEntity" };
      return this._read(context.getPath(), record).then((response) => {
        const draft = this._oModelUtil.getContextFromResponse(response.responseData?.SiblingEntity);
        if (!draft) throw new Error("No draft entity could be found");
        // Only the context is exchanged; the response data remain those of the active entity.
        return { ...response, context: draft };
      });
    },

    // Common way of the four operations above, which differ just in the annotation property that
    // names their function import.
    _callDraftOperation(operation: DraftOperation, context: Context, record: RequestParameters): Promise<RawResponse> {
      const path = this.getDraftContext().getODataDraftFunctionImportName(context, operation);
      // Anew each time: a record that the caller uses twice still names the former operation.
      return this._callAction(path, context, this._prepareCallAction(path, context, record));
    },

    // Callers place their request within the first argument. It is evaluated before this method
    // runs, so the operation has been started when the submit is triggered.
    _submitWith<Given extends Response>(operation: Promise<Given>, record: RequestParameters): Promise<Given> {
      return this._returnPromiseAll(operation, this.triggerSubmitChanges(record));
    },
  },
);

/**
 * A response without a context and a context without data both end in the error; after it the
 * flags can be read without a test.
 */
function expectEntity(response: Response): [EntityResponse, DraftFlags] {
  const flags = response.context?.getObject() ?? fail("Activate function returned no entity");
  return [response as EntityResponse, flags];
}

/**
 * A new draft must be neither active nor have a draft of its own, so either flag being true
 * rejects it.
 */
function checkNew(answer: Response): EntityResponse {
  const [response, { IsActiveEntity, HasDraftEntity }] = expectEntity(answer);
  if (IsActiveEntity) {
    const text = `New draft entity is not marked as draft - isActiveEntity = ${IsActiveEntity}`;
    log.error(text);
    throw text;
  }
  return HasDraftEntity
    ? fail(`Wrong value for HasTwin of new draft entity - HasDraftEntity = ${HasDraftEntity}`)
    : response;
}

/**
 * The operation's name appears in the log alone; the error that is thrown reads the same for edit
 * and preparation. A missing flag passes as a draft.
 */
const expectDraft =
  (operation: string) =>
  (answer: Response): EntityResponse => {
    const [response, { IsActiveEntity }] = expectEntity(answer);
    if (!IsActiveEntity) return response;
    const fact = `not a draft instance - IsActiveEntity = ${IsActiveEntity}`;
    return fail(`Returned entity ist ${fact}`, `${operation} function returned an entity which is ${fact}`);
  };

/**
 * The reverse of expectDraft: a missing flag is refused just like false.
 */
function checkActive(answer: Response): EntityResponse {
  const [response, { IsActiveEntity }] = expectEntity(answer);
  if (IsActiveEntity) return response;
  const fact = `still a draft instance - IsActiveEntity = ${IsActiveEntity}`;
  return fail(`Returned entity is ${fact}`, `Activate function returned an entity which is ${fact}`);
}

/**
 * The type `never` lets it stand as a value after `??` or in a conditional, without widening the
 * type of the result.
 */
function fail(text: string, logged = text): never {
  log.error(logged);
  throw new Error(text);
}

declare global {
  interface VekTypes {
    "vek.ui.generic.app.transaction.DraftController": DraftController;
  }
}

export default DraftController;
