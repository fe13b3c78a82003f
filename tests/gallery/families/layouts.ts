/*
 * Shows a grid, nested splitters and two block layouts. Small helpers make each child together
 * with the layout data its parent reads from it.
 */
import Button from "vek/m/Button";
import Text from "vek/m/Text";
import BlockLayout from "vek/ui/layout/BlockLayout";
import BlockLayoutCell from "vek/ui/layout/BlockLayoutCell";
import BlockLayoutRow from "vek/ui/layout/BlockLayoutRow";
import Grid from "vek/ui/layout/Grid";
import GridData from "vek/ui/layout/GridData";
import Splitter from "vek/ui/layout/Splitter";
import SplitterLayoutData from "vek/ui/layout/SplitterLayoutData";
import type { Sample } from "../page";

/**
 * The span doubles as the button's text, so each box shows the rule that places it.
 */
const box = (span: string, indentL = 0) =>
  new Button({ text: span, width: "100%", layoutData: new GridData({ span, indentL }) });
const area = (text: string, size = "auto") =>
  new Text({ text, layoutData: new SplitterLayoutData({ size, minSize: 60 }) }).addStyleClass("vekUiSmallMargin");

/**
 * The first row shares its width 2:1:1; the scrollable row passes 0, so its cells ask for no
 * share.
 */
function blocks(background: VekTypes["vek.ui.layout.BlockBackgroundType"]): Sample {
  const cell = (title: string, width = 1) =>
    new BlockLayoutCell({
      title,
      width,
      titleLevel: "H3",
      content: [new Text({ text: "Twelve are open, three are late." })],
    });
  // Kept in a variable because accentCells must name the very cell that is in the row's content.
  const accent = cell("Returns");
  const content = [
    new BlockLayoutRow({ content: [cell("Orders", 2), cell("Invoices"), accent], accentCells: [accent] }),
    new BlockLayoutRow({ scrollable: true, content: ["North", "East", "South"].map((title) => cell(title, 0)) }),
  ];
  return { title: `Blocks: ${background}`, layout: "column", controls: [new BlockLayout({ background, content })] };
}

/**
 * The spans fill rows of twelve. On L that is 3 + 3 + 6, then an indent of 3 with 6 + 3; on M it
 * is 6 + 6, then 12, then 8 + 4, as the indent applies to L alone.
 */
export default (): Sample[] => [
  {
    title: "Grid",
    layout: "column",
    controls: [new Grid({ content: [box("L3 M6"), box("L3 M6"), box("L6 M12"), box("L6 M8 S6", 3), box("L3 M4 S6")] })],
  },
  {
    title: "Splitter",
    layout: "edge",
    controls: [
      new Splitter({
        height: "12rem",
        contentAreas: [
          area("Projects", "30%"),
          new Splitter({ orientation: "Vertical", contentAreas: [area("Plan"), area("Details")] }),
        ],
      }),
    ],
  },
  blocks("Mixed"),
  blocks("Accent"),
];
