/**
 * Tells design tools which nodes hold the sections and header.
 */
export default {
  aggregations: {
    sections: { domRef: ":vek-domref > .vekUxAPObjectPageWrapper", actions: { move: "moveElements" } },
  },
  cloneDomRef: ":vek-domref > header",
};
