import refusals from "vek/m/input/refusals";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type PropertyBinding from "vek/ui/model/PropertyBinding";
import type { MaybeContext, Value, Values } from "vek/ui/model/types";
import script from "vek.util.script";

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

  /** What users see in their places: also what they have entered, and the record lacks. */
  readAll: (place: Place, names: string[]): Values =>
    Object.fromEntries(names.map((name) => [name, readShown(place, name)])),

  /** @param held What `readAll` gave when the user chose these values. What has been entered in their places since stays. */
  write(place: Place, values: Values = {}, held: Values = {}): void {
    const { model, path, context } = place;
    for (const [name, value] of Object.entries(values)) {
      if (name in held && !script.equal(readShown(place, name), held[name])) continue;
      if (siblings.read(place, name) !== value) model.setProperty(siblings.pathOf(path, name), value, context);
    }
  },
};

function readShown(place: Place, name: string): Value {
  const { model, path, context } = place;
  const address = model.resolve(siblings.pathOf(path, name), context);
  const entered = address ? refusals.textAt(model, address) : undefined;
  return entered ?? siblings.read(place, name);
}

export default siblings;
