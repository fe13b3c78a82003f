import type Control from "vek/ui/core/Control";
import View from "vek/ui/core/mvc/View";
import type { SideEffectGroup } from "vek/ui/generic/app/transaction/records";
import type Context from "vek/ui/model/Context";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { Values } from "vek/ui/model/types";

const TERM = "com.vek.vocabularies.Common.v1.SideEffects";

/**
 * The ids of one field group for each side effect that a property of an entity sets off. The field's view gets a
 * record under each id, by which the application controller finds the side effect when the user leaves the group.
 */
export default function sideEffectGroups(field: Control, entity: Context, propertyPath: string): string[] {
  const view = viewOf(field);
  const type = (entity.getModel() as ODataModel).getMetaModel().getMetaContext(entity.getPath())?.getObject();
  if (!view || !type?.entityType) return [];
  const isSource = (source: Values) => source.PropertyPath === propertyPath;
  const names = Object.keys(type).filter(
    (name) => name.startsWith(TERM) && type[name].SourceProperties?.some(isSource),
  );
  return names.map((name) => {
    const context = entity.getPath();
    const id = `${context}@${name}`.replaceAll(",", ";");
    const origin = { originType: "entityType", originNamespace: type.namespace, originName: type.name };
    if (!view.data(id)) view.data(id, { name, context, ...origin } satisfies SideEffectGroup);
    return id;
  });
}

function viewOf(control: Control): View | undefined {
  for (let parent = control.getParent(); parent; parent = parent.getParent()) if (parent instanceof View) return parent;
}
