import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type SmartField from "vek/ui/comp/smartfield/SmartField";
import type Element from "vek/ui/core/Element";
import ElementDesignTimeMetadata from "vek/ui/dt/ElementDesignTimeMetadata";
import ElementUtil from "vek/ui/dt/ElementUtil";
import type FormContainer from "vek/ui/layout/form/FormContainer";
import type FormElement from "vek/ui/layout/form/FormElement";
import type { ElementRecord } from "../controlAnalyzer/Base";
import ControlAnalyzerFactory from "../controlAnalyzer/ControlAnalyzerFactory";
import type { FormFields } from "../ModelConverter";
import Utils from "../Utils";
import type { FieldPlace } from "./AddSmart";
import BaseCommand from "./BaseCommand";
import moveRow from "./moveRow";
import runAll from "./runAll";

/** A field of a row, with all that is needed to find it, or to make it again. */
export interface RowField {
  place: FieldPlace;
  jsType: string;
  path: string;
  valueProperty: string;
  record: ElementRecord;
}

/** Both by binding path. */
export interface KnownFields {
  shown: Record<string, ElementRecord>;
  live: FormFields;
}

interface RegroupCommand extends Declared<typeof RegroupCommand> {
  _aCommands: BaseCommand[] | undefined;
  /** Stands for an execution that still waits for the metadata. */
  _oRun: object | undefined;
  _bHasRun: boolean | undefined;
  _createCommands(known: KnownFields): Promise<BaseCommand[]>;
}

const isMissing = (field: object) => (field as Partial<SmartField>).isMissing?.();
const SMART_FIELD = "vek.ui.comp.smartfield.SmartField";

/** Spreads the fields of a smart form over other rows, by commands that are stored one by one. */
const RegroupCommand = defineClass("vek.ui.rta.command.RegroupCommand").extends(
  BaseCommand,
  { abstract: true, library: "vek.ui.rta", properties: { smartForm: { type: "object" as Holding<Element> } } },
  {
    /** The first execution makes the commands. */
    async execute(): Promise<void> {
      const run = {};
      this._oRun = run;
      const commands = await (this._aCommands ?? this._analyze());
      if (this._oRun !== run) return;
      this._aCommands = runAll(commands);
      this._bHasRun = true;
    },

    async _analyze(): Promise<BaseCommand[]> {
      const analyzer = ControlAnalyzerFactory.getControlAnalyzerFor(this.getSmartForm());
      await analyzer.prepare();
      const live = analyzer.findVisibleAndBoundFieldsAndLabelNames(this.getSmartForm()) as FormFields;
      return this._createCommands({ shown: analyzer.getHiddenElements(), live });
    },

    undo(): void {
      if (this._bHasRun) for (const command of this.getCommands().toReversed()) command.undo();
      this._oRun = this._bHasRun = undefined;
    },

    getCommands(): BaseCommand[] {
      return this._aCommands ?? [];
    },

    serialize(): object {
      return this.getCommands().map((command) => command.serialize());
    },

    /** A field that the metadata doesn't offer is known by its path alone. One without a binding would be lost. */
    _describeFields(row: FormElement, { shown, live }: KnownFields): RowField[] {
      // What the service has dropped stays out: it may come back, and be shown by the app itself.
      const fields = row.getFields().filter((field) => !isMissing(field));
      const allPaths = fields.map(Utils.getElementBindingPaths);
      const rowPaths = allPaths.map(
        (paths) => Utils.findFieldBindingPathInFieldsArray(paths, shown) ?? Object.keys(paths)[0],
      );
      return fields.map((field, position) => {
        const [paths, path] = [allPaths[position], rowPaths[position]];
        if (!path) throw new Error(`${field} is not bound to the form's model`);
        const fieldLabel = live.fieldsAndLabelNames[path] || shown[path]?.fieldLabel || path;
        const record = { "vek:label": path, ...shown[path], fieldLabel, controlId: live.hiddenRows[path] };
        const [jsType, { valueProperty }] = [field.getMetadata().getName(), paths[path]];
        return { place: { rowId: row.getId(), position, rowPaths }, jsType, path, valueProperty, record };
      });
    },

    /** The labels to store: none where the row's fields can ask the service, which knows each user's language. */
    _labelsToStore(fields: RowField[], labels: string[]): string[] {
      const isServices = ({ jsType, record }: RowField, position: number) =>
        jsType === SMART_FIELD && Boolean(record.name) && labels[position] === record["vek:label"];
      return fields.every(isServices) ? labels.map(() => "") : labels;
    },

    _createRow(group: Element, index: number, fields: RowField[], labels: string[]): BaseCommand {
      const [jsTypes, properties, paths] = (["jsType", "valueProperty", "path"] as const).map((key) =>
        fields.map((field) => field[key]),
      );
      const places = fields.map(({ place }) => place);
      const described = [jsTypes, this._labelsToStore(fields, labels), properties, paths, places] as const;
      return Utils.createNewAddFieldsCommand(this.getSmartForm(), group, index, ...described);
    },

    async _loadMetadata(element: Element): Promise<ElementDesignTimeMetadata> {
      return new ElementDesignTimeMetadata().setData(await ElementUtil.loadDesignTimeMetadata(element));
    },

    async _createMove(row: FormElement, group: FormContainer, index: number): Promise<BaseCommand[]> {
      return [moveRow(row, group, index, await this._loadMetadata(group)) ?? []].flat();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.rta.command.RegroupCommand": RegroupCommand;
  }
}

export default RegroupCommand;
