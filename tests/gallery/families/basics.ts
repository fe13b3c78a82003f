import Bar from "vek/m/Bar";
import Button from "vek/m/Button";
import FormattedText from "vek/m/FormattedText";
import Label from "vek/m/Label";
import Link from "vek/m/Link";
import MessageStrip from "vek/m/MessageStrip";
import OverflowToolbar from "vek/m/OverflowToolbar";
import OverflowToolbarButton from "vek/m/OverflowToolbarButton";
import OverflowToolbarLayoutData from "vek/m/OverflowToolbarLayoutData";
import PagingButton from "vek/m/PagingButton";
import SegmentedButton from "vek/m/SegmentedButton";
import SegmentedButtonItem from "vek/m/SegmentedButtonItem";
import SplitButton from "vek/m/SplitButton";
import Text from "vek/m/Text";
import Title from "vek/m/Title";
import ToggleButton from "vek/m/ToggleButton";
import Toolbar from "vek/m/Toolbar";
import ToolbarSeparator from "vek/m/ToolbarSeparator";
import ToolbarSpacer from "vek/m/ToolbarSpacer";
import type { Sample } from "../page";

const icon = (name: string) => `vek-icon://${name}`;
const periods = (settings = {}) =>
  new SegmentedButton({
    ...settings,
    tooltip: "Period",
    items: ["Day", "Week", "Month"].map((text) => new SegmentedButtonItem({ key: text, text })),
  });
const NOTE =
  "The carrier collects the pallets at gate 4 between nine and noon. Two of them hold glass and must not be stacked; the delivery note is in the pocket on the first pallet. Call the warehouse if the lorry is late.";

export default (): Sample[] => [
  {
    title: "Buttons",
    controls: [
      new Button({ text: "Save", type: "Emphasized" }),
      new Button({ text: "Copy" }),
      new Button({ text: "Edit", icon: icon("edit") }),
      new Button({ text: "Next", icon: icon("slim-arrow-right"), iconFirst: false }),
      new Button({ text: "Cancel", type: "Transparent" }),
      new Button({ text: "Approve", type: "Accept" }),
      new Button({ text: "Reject", type: "Reject" }),
      new Button({ text: "Not yet", enabled: false }),
      new Button({ icon: icon("delete") }),
      new Button({ text: "Orders", type: "Back" }),
    ],
  },
  {
    title: "Groups of buttons",
    controls: [
      new ToggleButton({ text: "Only mine" }),
      new ToggleButton({ text: "Watched", icon: icon("star"), pressed: true }),
      periods({ selectedKey: "Week" }),
      new SegmentedButton({
        buttons: [new Button({ icon: icon("list"), tooltip: "List" }), new Button({ icon: icon("calendar") })],
      }),
      new SplitButton({ text: "Export", icon: icon("download") }),
      new SplitButton({ text: "Send", type: "Emphasized" }),
      new PagingButton({ count: 3 }),
    ],
  },
  {
    title: "Texts",
    layout: "column",
    controls: [
      new Title({ text: "Purchase order 20391", titleStyle: "H2" }),
      new Title({ text: "Delivery", level: "H3" }),
      new Label({ text: "Note for the carrier", required: true }),
      new Text({ text: NOTE, maxLines: 2 }),
      new Text({ text: NOTE, wrapping: false }),
      new FormattedText({
        htmlText:
          '<p>Pack with <strong>care</strong>; see the <a href="#rules">rules</a>.</p><ul><li>Glass upright</li><li>Labels outside</li></ul>',
      }),
    ],
  },
  {
    title: "Links",
    controls: [{}, { subtle: true }, { emphasized: true }, { enabled: false }].map(
      (look) => new Link({ text: "Orchard & Pine", href: "#supplier", ...look }),
    ),
  },
  {
    title: "Messages",
    layout: "column",
    controls: [
      new MessageStrip({ text: "Prices are without tax." }),
      new MessageStrip({ text: "The order has been sent.", type: "Success", showIcon: true, showCloseButton: true }),
      new MessageStrip({ text: NOTE, type: "Warning", showIcon: true, showCloseButton: true }),
      new MessageStrip({ text: "Agree to the terms before you go on.", type: "Error", showIcon: true }),
    ],
  },
  {
    title: "Bars",
    layout: "edge",
    controls: [
      new Bar({
        contentLeft: new Button({ type: "Back" }),
        contentMiddle: new Title({ text: "Orders of Orchard & Pine" }),
        contentRight: [new Button({ icon: icon("search") }), new Button({ icon: icon("add") })],
      }),
      new Bar({ contentMiddle: periods({ width: "100%" }) }),
      new Toolbar({
        content: [
          new Title({ text: "Purchase orders of this quarter" }),
          new ToolbarSpacer(),
          new Button({ text: "Create", type: "Transparent" }),
          new ToolbarSeparator(),
          new Button({ icon: icon("sort") }),
        ],
      }),
      new Toolbar({
        design: "Info",
        active: true,
        content: new Label({ text: "Filtered by: supplier, delivery date" }),
      }),
      new OverflowToolbar({
        content: [
          new Title({ text: "Deliveries" }),
          new ToolbarSpacer(),
          new Button({ text: "Confirm", type: "Accept" }),
          periods(),
          new OverflowToolbarButton({ text: "Filter", icon: icon("filter") }),
          new OverflowToolbarButton({ text: "Download", icon: icon("download") }),
          new Button({ text: "Archive", layoutData: new OverflowToolbarLayoutData({ priority: "AlwaysOverflow" }) }),
        ],
      }),
    ],
  },
];
