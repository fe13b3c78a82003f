import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import type { MaybeContext, Value, Values } from "vek/ui/model/types";

/** Where a value stands. */
interface Place {
  model: ODataModel;
  path: string;
  context?: MaybeContext;
}

/** The other values of the record, by the names of their properties. */
const siblings = {
  placeOf: (binding: PropertyBinding): Place => ({
    model: binding.getModel() as ODataModel,
    path: binding.getPath(),
    context: binding.getContext(),
  }),

  pathOf: (path: string, name: string): string => path.replace(/[^/]*$/, name),

  read: ({ model, path, context }: Place, name: string): Value =>
    model.getProperty(siblings.pathOf(path, name), context),

  write({ model, path, context }: Place, values: Values = {}): void {
    for (const [name, value] of Object.entries(values)) {
      const other = siblings.pathOf(path, name);
      if (model.getProperty(other, context) !== value) model.setProperty(other, value, context);
    }
  },
};

export default siblings;
