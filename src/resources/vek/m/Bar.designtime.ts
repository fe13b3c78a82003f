/**
 * Maps each content aggregation of the bar to the element showing it, by selector.
 */
export default {
  aggregations: {
    contentLeft: { domRef: ":vek-domref > .vekMBarLeft" },
    contentMiddle: { domRef: ":vek-domref > .vekMBarMiddle > .vekMBarPH" },
    contentRight: { domRef: ":vek-domref > .vekMBarRight" },
  },
};
