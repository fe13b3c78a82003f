/*
 * Carries out an action, named by its function import, on the contexts it has been given. `call`
 * puts the action's metadata and the ETags on the instance, where the later steps read them.
 * `_prepareParameters` then separates the values that the entities supply from those still to be
 * given, and `_initiateCall` either invokes the action at once or opens a dialog through `_ask`.
 * An action that is sent passes through `_note`, which records whether it succeeded and hands the
 * outcome on. A later call overwrites this state, so two calls on one instance are not
 * independent.
 */
import Button from "vek/m/Button";
import Dialog from "vek/m/Dialog";
import MessageBox from "vek/m/MessageBox";
import Text from "vek/m/Text";
import VBox from "vek/m/VBox";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import findRefusedField from "vek/ui/comp/findRefusedField";
import SmartField from "vek/ui/comp/smartfield/SmartField";
import SmartLabel from "vek/ui/comp/smartfield/SmartLabel";
import type View from "vek/ui/core/mvc/View";
import SimpleForm from "vek/ui/layout/form/SimpleForm";
import type Context from "vek/ui/model/Context";
import type Model from "vek/ui/model/Model";
import type { EntityType, FunctionImport, Property } from "vek/ui/model/odata/metadata/schema";
import type ODataMetaModel from "vek/ui/model/odata/ODataMetaModel";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { Values } from "vek/ui/model/types";
import log from "vek.util.log";
import script from "vek.util.script";
import type ApplicationController from "../ApplicationController";
import getText from "../getText";
import criticalActions from "./criticalActions";
import ModelUtil from "./ModelUtil";
import seenRecords from "./seenRecords";

/**
 * `parameterData` has an entry for each parameter of the action, by name, even where the value is
 * undefined.
 */
interface ParameterData {
  parameterData: Values;
  /** What the user must still give. */
  additionalParameters: Property[];
}

interface ViewController {
  getView(): View;
  getApplicationController?(): ApplicationController;
}

/**
 * Merges with the constant of the same name, and adds the fields that `call` and `_note` set. None
 * of them has a value before the first call.
 */
interface ActionUtil extends Declared<typeof ActionUtil> {
  _sFunctionImportPath: string;
  _sFunctionImportLabel: string;
  _oFunctionImport: FunctionImport;
  _oMetaModel: ODataMetaModel;
  _bExecutedSuccessfully?: boolean;
  /** Of the entities, from before the user was asked anything. */
  _aSeenETags: (string | undefined)[];
}

const COMMON = "com.vek.vocabularies.Common.v1";
const LABEL = `${COMMON}.Label`;
const COMPACT = "vekUiSizeCompact";

/** Runs an action on the selected entities: asks before a critical one, and for the parameters that are missing. */
const ActionUtil = defineClass("vek.ui.generic.app.util.ActionUtil").extends(
  ManagedObject,
  {
    properties: {
      controller: { type: "object", group: "Misc", defaultValue: null },
      applicationController: { type: "object", group: "Misc", defaultValue: null },
      contexts: { type: "object", group: "Misc", defaultValue: null },
      /** For callers; it is never called here. */
      successCallback: { type: "function", group: "Misc", defaultValue: null },
      operationGrouping: { type: "string", group: "Misc", defaultValue: null },
    },
  },
  {
    /** @returns The action's result; null if the user declines it, nothing if the user leaves its dialog. */
    async call(path: string, label?: string): Promise<unknown> {
      if (!this.getController()) throw new Error("Controller not provided");
      // "Service/Approve" gives "Approve". Without a slash `indexOf` gives -1, so the slice starts
      // at 0 and takes the whole path.
      const name = path.slice(path.indexOf("/") + 1);
      this._sFunctionImportPath = path;
      this._sFunctionImportLabel = label || name;
      this._oMetaModel = (this._getView().getModel() as ODataModel).getMetaModel();
      this._oFunctionImport = this._oMetaModel.getODataFunctionImport(name);
      if (!this._oFunctionImport) throw new Error(`Unknown Function Import ${name}`);

      // Nobody is to fill in a dialog for an action that can't be carried out.
      await this._getApplicationController()._whenAllEntered(this._getContexts());
      // One for each context, in the same order: `_ask` takes the first for its single entry,
      // `_call` passes them all. They are read before the questions below, because the data may
      // change while a dialog is open.
      this._aSeenETags = this._getContexts().map(seenRecords.eTagOf);
      if (this._isActionCritical()) {
        const sClass = this._getCompactModeStyleClass();
        const isAgreed = await criticalActions.ask(this._sFunctionImportLabel, this._getContexts(), sClass);
        // What the user has agreed to is not the action of a later call.
        if (!isAgreed || path !== this._sFunctionImportPath) return null;
      }
      // Not awaited in a `try`: a refused action rejects the promise that the caller holds.
      return this._initiateCall(this._prepareParameters());
    },

    getFunctionImportLabel(): string {
      return this._sFunctionImportLabel;
    },

    // Undefined until a first action has settled. A call that the user declines or leaves doesn't
    // reset it, so it then still tells of the action before.
    getExecutedSuccessfully(): boolean | undefined {
      return this._bExecutedSuccessfully;
    },

    _isActionCritical(): boolean {
      return criticalActions.includes(this._oFunctionImport);
    },

    // Metadata has its flags as strings, and a plain `Boolean("false")` would be true. "False" and
    // a single blank give false, "0" gives true, and undefined gives false.
    _toBoolean(value: unknown): boolean {
      return typeof value === "string" ? !["false", "", " "].includes(value.toLowerCase()) : Boolean(value);
    },

    /** What the entities have in common; a parameter in which they differ starts empty. */
    _prepareParameters(): ParameterData | undefined {
      const contexts = this._getContexts();
      // An action without entities has nothing to take values from. It goes out without a dialog
      // and without parameters.
      if (!contexts.length) return undefined;
      const entities: Values[] = contexts.map((context) => context.getObject() ?? {});
      const type = this._getEntityType(contexts[0]);
      const keys = this._getPropertyKeys(type);
      const parameters = this._oFunctionImport.parameter ?? [];
      const values = parameters.map((parameter) => {
        const { name } = parameter;
        this._addParameterLabel(parameter, type);
        // The first entity sets the value and the others are compared with it. If both of two have
        // Plant "10", the result is "10"; with "10" and "20" it is undefined. For a single entity
        // `others` is empty, so its own value stands.
        const [value, ...others] = entities.map((entity) => (Object.hasOwn(entity, name) ? entity[name] : undefined));
        // A key is never asked for in the dialog, so without it the action could not say which
        // entity it means. Only the first entity is checked here.
        if (keys.has(name) && value === undefined) {
          const text = `Key parameter of action not found in current context: ${name}`;
          log.error(text);
          throw new Error(text);
        }
        return [name, others.every((other) => script.equal(value, other)) ? value : undefined];
      });
      // The user is asked for a parameter even if the entities agree on it; their common value
      // then merely fills the field in advance. One whose mode is absent is not asked for.
      return {
        parameterData: Object.fromEntries(values),
        additionalParameters: parameters.filter(({ name, mode }) => !keys.has(name) && mode?.toUpperCase() === "IN"),
      };
    },

    // Undefined if the entity set isn't found. Then no parameter counts as a key, and each one
    // with the mode "IN" is asked for.
    _getEntityType(context: Context): EntityType | undefined {
      const set = this._oMetaModel.getODataEntitySet(ModelUtil.getEntitySetFromContext(context));
      return (set && this._oMetaModel.getODataEntityType(set.entityType)) ?? undefined;
    },

    _getPropertyKeys: (type?: EntityType): Set<string> => new Set(type?.key?.propertyRef.map(({ name }) => name)),

    // Writes into the metadata's parameter itself, from where `_getParameterName` reads it when
    // the form is built. A label that the parameter already has is kept.
    _addParameterLabel(parameter: Property, type?: EntityType): void {
      const label = type && this._oMetaModel.getODataProperty(type, parameter.name)?.[LABEL];
      if (label) parameter[LABEL] ??= label;
    },

    _getParameterName: (parameter: Property): string => parameter[LABEL]?.String ?? parameter.name,

    _initiateCall(data?: ParameterData): Promise<unknown> {
      // `data` is undefined when there are no contexts, which also leads to the direct call.
      if (data?.additionalParameters.length) return this._ask(data);
      // Each of several goes with its own values.
      return this._call(this._getContexts().length === 1 ? data?.parameterData : undefined);
    },

    _call(urlParameters?: Values): Promise<unknown> {
      const parameters = { urlParameters, operationGrouping: this.getOperationGrouping(), eTags: this._aSeenETags };
      const application = this._getApplicationController();
      return this._note(application.invokeActions(this._sFunctionImportPath, this._getContexts(), parameters));
    },

    async _note(outcome: Promise<unknown>): Promise<unknown> {
      // `allSettled` doesn't reject, so the flag is set in either case. Returning `outcome`
      // afterwards passes a failure on, and whoever awaits this finds the flag already up to date.
      const [{ status }] = await Promise.allSettled([outcome]);
      this._bExecutedSuccessfully = status === "fulfilled";
      return outcome;
    },

    async _ask(data: ParameterData): Promise<unknown> {
      const application = this._getApplicationController();
      const [label, { name }] = [this._sFunctionImportLabel, this._oFunctionImport];
      // With several entities the first one only lends its context to the form; the action itself
      // then goes through `_call`.
      const action = application.getNewActionContext(this._sFunctionImportPath, this._getContexts()[0], {
        urlParameters: {},
        eTag: this._aSeenETags[0],
      });
      const context = await action.context;
      const model = context.getModel() as ODataModel;
      // Fills the fields in advance. This must come before the form is bound, and undefined values
      // are copied as well, so a parameter in which the entities differ starts empty.
      Object.assign(model.getData(context.getPath()), data.parameterData);
      const { form, fields } = this._buildParametersForm(data, context);
      const sClass = this._getCompactModeStyleClass();
      const visit = this._getView().lifetime.renew("actionDialog");

      return new Promise((resolve) => {
        // Settles the race between confirming and leaving: whichever sets it first decides the
        // promise, and the other does nothing.
        let isHandled = false;
        // Runs before each closing of the dialog, also the one that `confirm` starts. Only when
        // nothing has been confirmed does it discard the entry and resolve with undefined.
        const cancel = () => {
          if (isHandled) return;
          isHandled = true;
          application.discardActionContext(context);
          resolve(undefined);
        };
        const confirm = async () => {
          button.setBusy(true);
          const refused = await findRefusedField(form);
          button.setBusy(false);
          // The dialog may have been closed while the fields were being checked, and its entry is
          // then already discarded.
          if (isHandled) return;
          const missing = fields.filter((field) => field._lacksValue());
          // A refused field that is merely empty is left to the message below, which lists all the
          // missing ones together. Any other gets the focus, and the dialog stays open.
          if (refused && !missing.some((field) => field === refused)) return refused.focus();
          const textOf = (field: SmartField) =>
            new Text().setText(getText("ACTION_MISSING_MANDATORY", [field.getTextLabel()]));
          const items = missing.map(textOf);
          // The promise stays pending here, so the user can complete the fields and confirm again.
          if (items.length) return void MessageBox.error(new VBox({ items }), { sClass });
          // Must come before `close`, since that calls `cancel`, which would otherwise discard the
          // values just entered.
          isHandled = true;
          dialog.close();
          if (this._getContexts().length > 1) {
            const entered = application._takeActionValues(context);
            // Only what was asked for is passed on. Were Plant a key and Reason asked for, three
            // entities would share the Reason, while the Plant of the first must not reach the
            // other two.
            const asked = data.additionalParameters.map((parameter) => [parameter.name, entered[parameter.name]]);
            return resolve(this._call(Object.fromEntries(asked)));
          }
          // `_note` listens to the result before the action is submitted, so even an early failure
          // finds a listener.
          resolve(this._note(action.result));
          application.submitActionContext(context, name);
        };
        const button = new Button({ type: "Emphasized", press: confirm }).setText(label);
        const dialog: Dialog = new Dialog({
          content: [form],
          contentWidth: "26rem",
          beginButton: button,
          endButton: new Button({ text: getText("ACTION_CANCEL"), press: () => dialog.close() }),
          beforeClose: cancel,
          // Not in `beforeClose`: the visit owns the dialog, which is still needed until it has
          // closed.
          afterClose: () => visit.end(),
        });
        dialog.setTitle(label).addStyleClass(`vekUiNoContentPadding ${sClass}`).setModel(model).open();
        visit.own(dialog);
        // After an ordinary closing `isHandled` is set, so a further call of `cancel` has no
        // effect.
        visit.own(cancel);
      });
    },

    // Returns the fields next to the form because `confirm` has to go through them for missing
    // values.
    _buildParametersForm({ additionalParameters }: ParameterData, context: Context) {
      const form = new SimpleForm({ editable: true }).setBindingContext(context);
      const fields = additionalParameters.map((parameter) => {
        const { name, type, nullable } = parameter;
        // Only the literal "false" makes a field mandatory; a parameter without the attribute may
        // stay empty.
        const field = new SmartField({ mandatory: nullable === "false" }).bindProperty("value", name);
        // Describes the parameter to the field as if it were a property. It belongs to no entity
        // set, hence the empty object.
        const configdata = {
          isInnerControl: false,
          path: name,
          entitySetObject: {},
          annotations: { valuelist: parameter[`${COMMON}.ValueList`] },
          modelObject: context.getModel(),
          entityType: type,
          property: { property: parameter, typePath: name },
        };
        // The same label appears in the message about missing values, which reads it back with
        // `getTextLabel`.
        field.setTextLabel(this._getParameterName(parameter)).data("configdata", { configdata });
        form.addContent(new SmartLabel({ labelFor: field })).addContent(field);
        return field;
      });
      return { form, fields };
    },

    /** Checks the values in the root object of a model against the action's parameters. */
    _getActionParameterData(model: Model) {
      const values: Values = model.getProperty("/");
      const preparedParameterData: Values = {};
      const missingMandatoryParameters: Property[] = [];
      for (const parameter of this._oFunctionImport.parameter ?? []) {
        const { name, type, nullable } = parameter;
        // A parameter must be present in the model, even if it is undefined. So a name that was
        // never set up is told apart from a value that the user has left out.
        if (!Object.hasOwn(values, name)) throw new Error(`Unknown parameter: ${name}`);
        // 0, false and "" count as values. Without a value, a nullable parameter is dropped, an
        // "Edm.Boolean" becomes false, and what remains is reported as missing.
        if (values[name] !== undefined && values[name] !== null) preparedParameterData[name] = values[name];
        else if (this._toBoolean(nullable)) continue;
        else if (type === "Edm.Boolean") preparedParameterData[name] = false;
        else missingMandatoryParameters.push(parameter);
      }
      return { preparedParameterData, missingMandatoryParameters };
    },

    _getCompactModeStyleClass(): string {
      // A view that isn't rendered has no DOM element, which gives the empty string and so no
      // extra class.
      return this._getView().getDomRef()?.closest(`.${COMPACT}`) ? COMPACT : "";
    },

    _getView(): View {
      return (this.getController() as ViewController).getView();
    },

    _getContexts(): Context[] {
      return (this.getContexts() as Context[] | null) ?? [];
    },

    // The property goes before the controller's own getter, so a caller whose controller lacks
    // that getter has to set it.
    _getApplicationController(): ApplicationController {
      return (this.getApplicationController() ??
        (this.getController() as ViewController).getApplicationController?.()) as ApplicationController;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.generic.app.util.ActionUtil": ActionUtil;
  }
}

export default ActionUtil;
