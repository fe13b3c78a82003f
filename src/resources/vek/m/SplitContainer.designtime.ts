export default {
  aggregations: {
    masterPages: { domRef: ":vek-domref > .vekMSplitContainerMaster, :vek-domref > .vekMSplitContainerMobile" },
    detailPages: { domRef: ":vek-domref > .vekMSplitContainerDetail" },
  },
};
