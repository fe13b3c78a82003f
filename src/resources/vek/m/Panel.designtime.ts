import type Panel from "./Panel";

export default {
  aggregations: {
    headerToolbar: { domRef: ":vek-domref > .vekMPanelHdr, :vek-domref > .vekUiDtEmptyHeader" },
    infoToolbar: { domRef: ":vek-domref > .vekUiDtEmptyInfoToolbar" },
    content: {
      domRef: ".vekMPanelContent",
      show(this: Panel): void {
        this.setExpanded(true);
      },
    },
  },
};
