export default {
  aggregations: {
    headerContent: { domRef: ":vek-domref .vekMBarRight" },
    subHeader: { domRef: ":vek-domref .vekMPageSubHeader" },
    customHeader: { domRef: ":vek-domref .vekMPageHeader" },
    content: { domRef: ":vek-domref > section" },
    footer: { domRef: ":vek-domref .vekMPageFooter" },
    landmarkInfo: { ignore: true },
  },
};
