import ManagedObject from "vek/ui/base/ManagedObject";
import propagation from "vek/ui/base/managed/propagation";
import type Model from "vek/ui/model/Model";
import RenderLoop from "./RenderLoop";

const oModels: Record<string, Model> = {};

/** The models that all UI areas inherit. */
const coreModels = {
  oModels,

  setModel<This>(this: This, model?: Model | null, name?: string): This {
    const key = propagation.toKey(name);
    if ((model ?? undefined) === oModels[key]) return this;
    if (model) oModels[key] = model;
    else delete oModels[key];
    for (const area of Object.values(RenderLoop.mUIAreas)) coreModels._propagateModelsTo(area);
    return this;
  },

  getModel: <Kind extends Model = Model>(name?: string) => oModels[propagation.toKey(name)] as Kind | undefined,

  hasModel: (): boolean => Object.keys(oModels).length > 0,

  _propagateModelsTo(area: ManagedObject): void {
    const empty = ManagedObject._oEmptyPropagatedProperties;
    area._inherit(coreModels.hasModel() ? { oModels: { ...oModels }, oBindingContexts: {} } : empty, true);
  },
};

export default coreModels;
