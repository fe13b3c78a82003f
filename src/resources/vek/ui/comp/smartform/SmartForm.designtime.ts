/*
 * Lets key users rename the form and move its groups; `formContainers` is an alias of `groups`.
 */
import designActions from "./designActions";

export default {
  actions: { rename: designActions.rename("renameField") },
  aggregations: {
    groups: { domRef: ":vek-domref", actions: { move: "moveElements" } },
    formContainers: { ignore: true },
  },
};
