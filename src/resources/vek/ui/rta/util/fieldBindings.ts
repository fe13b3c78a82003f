import type { StoredBindingInfo } from "vek/ui/base/bindingInfo";
import type Element from "vek/ui/core/Element";
import type FormElement from "vek/ui/layout/form/FormElement";

type BindingPaths = Record<string, { valueProperty: string }>;

const ODATA_MODELS = ["vek.ui.model.odata.ODataModel", "vek.ui.model.odata.v2.ODataModel"];

/** Tells which properties of a service a control shows. */
const fieldBindings = {
  _isElementBound: (control: Element): boolean =>
    Object.values(control.mBindingInfos).some((info) =>
      info?.parts?.some((part) =>
        ODATA_MODELS.some((name) => control.getModel(part.model)?.getMetadata().isKindOf(name)),
      ),
    ),

  hasGroupElementUnBoundFields: (row: FormElement): boolean => !row.getFields().every(fieldBindings._isElementBound),

  getPathFromBindingInfo(name: string, infos: Record<string, StoredBindingInfo | undefined>): string | undefined {
    const [part] = infos[name]?.parts ?? [];
    // The same path in a named model is another thing.
    return part?.model ? undefined : part?.path;
  },

  /** The path of the field's value comes first. */
  getElementBindingPaths(field: Element): BindingPaths {
    const paths: BindingPaths = {};
    for (const valueProperty of new Set(["value", "text", "selected", ...Object.keys(field.mBindingInfos)])) {
      const path = fieldBindings.getPathFromBindingInfo(valueProperty, field.mBindingInfos);
      if (path) paths[path] ??= { valueProperty };
    }
    return paths;
  },

  findFieldBindingPathInFieldsArray: (paths: BindingPaths, fields: object): string | undefined =>
    Object.keys(paths).find((path) => Object.hasOwn(fields, path)),
};

export default fieldBindings;
