/*
 * Lets key users rename and hide a group and move its rows; `groupElements` is ignored, being an
 * alias of `formElements`.
 */
import designActions from "./designActions";

export default {
  actions: { rename: designActions.rename("renameGroup"), remove: designActions.remove },
  aggregations: {
    formElements: { domRef: ":vek-domref", actions: { move: "moveElements" } },
    groupElements: { ignore: true },
  },
};
