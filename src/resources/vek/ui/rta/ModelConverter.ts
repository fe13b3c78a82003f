/*
 * Combines the metadata of an OData model with the state of a form on the screen. The entry point
 * waits for a converter built on the model's metadata analyzer, lets it list the fields by entity
 * type, and then adds to each field what the change controller found in the form. The binding path
 * joins the two sides.
 */
import type SmartForm from "vek/ui/comp/smartform/SmartForm";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import ElementPreprocessor, { type Field } from "./model/ElementPreprocessor";
import services from "./util/services";

export interface ConvertedField extends Field {
  /** The form shows the field. */
  checked?: boolean;
  controlId?: string;
  complexTypeName?: string;
  boundProperty?: string;
}

type ByPath = Record<string, string | undefined>;

/** What a form holds, by binding path. */
export interface FormFields {
  /** These two and `boundFieldsId` give the id of the field's row. */
  visibleAndBoundFields: ByPath;
  hiddenRows: ByPath;
  fieldsAndLabelNames: ByPath;
  fieldsAndBoundPropertyName: ByPath;
  boundFieldsId: ByPath;
}

interface ChangeController {
  findVisibleAndBoundFieldsAndLabelNames(form: SmartForm): FormFields;
}

interface Converter {
  getConvertedModel(entityTypes: string[], ignored: string[]): Record<string, Field[]>;
}

/** Lists the fields of a form's entity types, with what the live form knows about each. */
const ModelConverter = {
  async getConvertedModelWithBoundAndRenamedLabels(
    form: SmartForm,
    entityTypes: string[],
    controller?: ChangeController,
  ): Promise<ConvertedField[]> {
    const converter = await ModelConverter._getModelConverter(form.getModel() as ODataModel);
    return ModelConverter._getFieldModel(form, converter, entityTypes, controller);
  },

  async _getModelConverter(model: ODataModel): Promise<Converter> {
    const analyzer = await services.loadMetadataAnalyzer(model);
    return {
      getConvertedModel(entityTypes, ignored) {
        const preprocessor = new ElementPreprocessor(analyzer);
        // Must be set before `fieldsOf` runs, which uses this same preprocessor for each type.
        preprocessor.entityTypes = preprocessor._getEntityTypes(entityTypes);
        const fieldsOf = (name: string) =>
          preprocessor._updateAndFilterFields(analyzer.getFieldsByEntityTypeName(name) ?? [], ignored);
        return Object.fromEntries(entityTypes.map((name) => [name, fieldsOf(name)]));
      },
    };
  },

  _getIgnoredFields(form: Partial<SmartForm>): string[] {
    const names = form.getIgnoredFields?.();
    // Without names the list is empty; splitting an empty text would give one empty name instead.
    return names ? names.split(",") : [];
  },

  /** Of the last entity type. */
  _getFieldModel(form: SmartForm, converter: Converter, entityTypes: string[], controller?: ChangeController) {
    const converted = converter.getConvertedModel(entityTypes, ModelConverter._getIgnoredFields(form));
    // The parameter is optional in the signature, yet without a controller the entry point's
    // promise is rejected.
    if (!controller) throw new Error("ModelConverter: no usable change controller instance found!");
    const live = controller.findVisibleAndBoundFieldsAndLabelNames(form);
    // If no entity type is given, or the last one has no entry, the result is an empty list.
    return (converted[entityTypes.at(-1) as string] ?? []).map((field): ConvertedField => {
      const path = ElementPreprocessor.getBindingPath(field);
      // The form's label wins only if it is there and differs from the metadata's "vek:label".
      // With "Name" in the metadata, a live "Customer" replaces `fieldLabel`, while a live "Name"
      // leaves it as the preprocessor gave it.
      const label = live.fieldsAndLabelNames[path];
      // A new object, so the converted field stays as it is; the later entries override those of
      // the same name that are spread in first.
      return {
        ...field,
        ...(field.isComplexProperty && { isComplexType: true, complexTypeName: field.complexTypePropertyName }),
        checked: Boolean(live.visibleAndBoundFields[path]),
        controlId: live.boundFieldsId[path],
        boundProperty: live.fieldsAndBoundPropertyName[path],
        fieldLabel: label && label !== field["vek:label"] ? label : field.fieldLabel,
      };
    });
  },
};

export default ModelConverter;
