import type PropertyBinding from "../../../PropertyBinding";
import conversion from "../../../type/conversion";
import type ODataModel from "../ODataModel";
import type { CallParameters, Place } from "./records";

type Callbacks = Pick<CallParameters, "success" | "error">;

/**
 * The callbacks of a save. While fields show entries that it can't take along, since their type refuses them or there is no
 * record that they are for, it takes the others, and ends as a failure.
 */
export default function tellingOfRefused(
  model: ODataModel,
  groupId: string | undefined,
  callbacks: Callbacks,
): Callbacks {
  const bindings = model.aBindings as readonly PropertyBinding[];
  const isLeft = (one: PropertyBinding) => one._bRefused && one._isRefusalInReach() && isOfGroup(model, one, groupId);
  if (!bindings.some(isLeft)) return callbacks;
  const { error } = callbacks;
  const message = conversion.text("MODEL_ENTRIES_LEFT");
  return { success: (data, response) => error?.({ message, rest: { data, response } }), error };
}

function isOfGroup(model: ODataModel, binding: PropertyBinding, groupId?: string): boolean {
  const path = binding._getResolvedPath();
  if (!path) return true;
  const place: Place = {};
  model.getEntityByPath(path, undefined, place);
  const group = model._resolveGroup(place.key ?? path.slice(1, path.lastIndexOf("/")));
  return groupId ? group.groupId === groupId : model._oHelpers.groups.isDeferred(group.groupId);
}
