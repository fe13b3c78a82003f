import leftEntries from "vek/ui/base/leftEntries";
import type Binding from "../../../Binding";
import conversion from "../../../type/conversion";
import type ODataModel from "../ODataModel";
import type { Callbacks } from "./joinAnswers";

/** What users have entered for the entities of a group, or of all that wait, and the model has not got. */
const leftOfGroup = {
  whenChecked: (model: ODataModel, groupId?: string): Promise<void> | undefined =>
    leftEntries.whenChecked((binding) => binding.getModel() === model && isOfGroup(model, binding, groupId)),

  /** A new record that is about to be sent needs what its fields say. */
  requireValues(model: ODataModel, groupId?: string): void {
    leftEntries.requireValues((field) => {
      const binding = field.getBinding("value");
      const isNew = binding?.getModel() === model && model._isCreatedEntity(binding.getContext()?.getObject());
      return isNew && isOfGroup(model, binding, groupId) && (field._isWithinReach?.() ?? true);
    });
  },

  /**
   * The callbacks of a save. If fields show entries at its end that it could not take along, since their type refuses them,
   * there is no record that they are for, or nobody could read that, it has taken the others, and ends as a failure.
   */
  toldBy(model: ODataModel, groupId: string | undefined, { success, error }: Callbacks): Callbacks {
    const listMissed = leftEntries.watchSave(model);
    return {
      success(data, response) {
        const isMissed = listMissed().some((binding) => isOfGroup(model, binding, groupId));
        if (isMissed) error?.({ message: conversion.text("MODEL_ENTRIES_LEFT"), rest: { data, response } });
        else success?.(data, response);
      },
      error,
    };
  },
};

function isOfGroup(model: ODataModel, binding: Binding, groupId?: string): boolean {
  const path = binding._getResolvedPath();
  if (!path) return true;
  const { groups, store } = model._oHelpers;
  const [key] = store.followLinks(path);
  return groups.goesWith(groups._resolveGroup(key).groupId, groupId);
}

export default leftOfGroup;
