/*
 * Lets key users hide a row, or rename it at its label, which is possible only while that label
 * has a DOM node.
 */
import designActions from "./designActions";
import type GroupElement from "./GroupElement";

const labelNodeOf = (row: GroupElement) => row.getLabelControl()?.getDomRef();

export default {
  actions: {
    rename: designActions.rename("renameField", labelNodeOf, (row) => Boolean(labelNodeOf(row))),
    remove: designActions.remove,
  },
  aggregations: { elements: { ignore: true } },
};
