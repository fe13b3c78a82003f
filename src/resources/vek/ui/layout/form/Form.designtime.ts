/*
 * Tells design time where the groups stand: in table bodies under a GridLayout, otherwise in
 * direct child divs.
 */
import type Form from "./Form";
import GridLayout from "./GridLayout";

export default {
  aggregations: {
    formContainers: {
      getAggregationDomRef(this: Form): string {
        return this.getLayout() instanceof GridLayout ? ":vek-domref tbody" : ":vek-domref > div";
      },
    },
  },
};
