import FeedItem from "vek/viz/pelto/controls/common/feeds/FeedItem";
import type FlattenedDataset from "vek/viz/pelto/data/FlattenedDataset";
import cardLook from "../drawing/cardLook";
import chartCard from "../generic/chartCard";

const UNTITLED = { title: { visible: false } };

export default chartCard({
  frameId: "donutChartCard",
  kind: "Donut",

  complete(frame, card): void {
    const dataset = frame.getDataset() as FlattenedDataset | null;
    const [measure, dimension] = [dataset?.getMeasures()[0], dataset?.getDimensions()[0]];
    if (!measure || !dimension) return;
    frame.destroyFeeds();
    frame.addFeed(new FeedItem({ uid: "size", type: "Measure" }).setValues([measure._getKey()]));
    frame.addFeed(new FeedItem({ uid: "color", type: "Dimension" }).setValues([dimension._getKey()]));
    const { interaction, ...look } = cardLook(card._getProperties().navigation);
    frame.setVizProperties({
      ...look,
      size: UNTITLED,
      color: UNTITLED,
      interaction: { ...interaction, zoom: undefined },
    });
  },
});
