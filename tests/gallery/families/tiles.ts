/*
 * Builds gallery samples of tiles with figures, tiles that can be rearranged, and progress and
 * draft indicators. A small helper wraps a number in tile content with a footer, and the tiles
 * vary what surrounds it: frame, mode, state and count of figures.
 */
import CustomTile from "vek/m/CustomTile";
import DraftIndicator from "vek/m/DraftIndicator";
import FlexBox from "vek/m/FlexBox";
import GenericTile from "vek/m/GenericTile";
import NumericContent from "vek/m/NumericContent";
import ProgressIndicator from "vek/m/ProgressIndicator";
import Text from "vek/m/Text";
import TileContainer from "vek/m/TileContainer";
import TileContent from "vek/m/TileContent";
import type { Sample } from "../page";

/**
 * The settings go to the number, not to the content around it; the footer is the only part of the
 * outer control a caller can set.
 */
const figure = (footer: string, settings: object) => new TileContent({ footer, content: new NumericContent(settings) });

/**
 * A tile takes one figure or a list of them, as in the wide "Deliveries" tile. The last three
 * tiles differ only in their state, so they can be compared side by side; the constant assertion
 * keeps the state names as literal types.
 */
const tiles = () => [
  new GenericTile({
    header: "Revenue",
    subheader: "This quarter",
    tileContent: figure("EUR", { value: "1.96", scale: "M", indicator: "Up", valueColor: "Good" }),
  }),
  new GenericTile({ header: "Result", tileContent: figure("Not audited", { value: "-12,345,678", scale: "EUR" }) }),
  new GenericTile({
    header: "Deliveries",
    headerImage: "vek-icon://truck",
    frameType: "TwoByOne",
    tileContent: [
      figure("On their way", { value: "128", icon: "vek-icon://package" }),
      figure("Late", { value: "7", indicator: "Down", valueColor: "Critical" }),
    ],
  }),
  new GenericTile({
    mode: "HeaderMode",
    header: "Approve purchase orders above the limit of your cost centre",
    tileContent: figure("Since Monday", { value: "3" }),
  }),
  ...(["Loading", "Failed", "Disabled"] as const).map(
    (state) => new GenericTile({ header: "Open invoices", state, tileContent: figure("Overdue", { value: "14" }) }),
  ),
];

/**
 * The bar and its text are set separately and nothing links them: 30 stands for "3 of 10 files",
 * so both have to be changed together.
 */
export default (): Sample[] => [
  {
    title: "Tiles",
    layout: "bare",
    controls: [new FlexBox({ wrap: "Wrap", renderType: "Bare", items: tiles() }).addStyleClass("spaced")],
  },
  {
    title: "Tiles to arrange",
    layout: "bare",
    controls: [
      new TileContainer({
        editable: true,
        tiles: ["Orders", "Suppliers"].map((text) => new CustomTile({ content: new Text({ text }) })),
      }),
    ],
  },
  {
    title: "Indicators",
    layout: "column",
    controls: [
      new ProgressIndicator({ percentValue: 30, displayValue: "3 of 10 files" }),
      new ProgressIndicator({ percentValue: 100, displayValue: "Done", state: "Success" }),
      new ProgressIndicator({ percentValue: 85, displayValue: "85 % of the budget", state: "Warning" }),
      new ProgressIndicator({ percentValue: 12, displayValue: "Stopped", state: "Error", enabled: false }),
      new DraftIndicator({ state: "Saved" }),
    ],
  },
];
