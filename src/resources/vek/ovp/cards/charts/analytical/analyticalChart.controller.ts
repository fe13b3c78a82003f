import type Text from "vek/m/Text";
import getText from "../../../getText";
import chartCard from "../generic/chartCard";
import VizAnnotationManager from "../VizAnnotationManager";

const members = chartCard({
  frameId: "analyticalChart",

  complete(frame, card): void {
    VizAnnotationManager.buildVizAttributes(frame);
    const sizes = frame.getFeeds().find((feed) => feed.getUid() === "bubbleWidth");
    if (sizes) card.byId<Text>("bubbleText")?.setText(`${getText("BUBBLESIZE")} ${sizes.getValues().join()}`);
    VizAnnotationManager.hideDateTimeAxis(frame);
    card._handleKPIHeader();
  },
});

export default { ...members, getCardItemsBinding: members._getDataBinding };
