/*
 * Shows tiles, tabs and other controls that hold a series of pages or buttons. The key figures
 * come from a fixed table of edge values, while the other samples pass counted() a callback that
 * joins the given binding settings with a template. Tiles and radio buttons also get a scrolling
 * box, which limits their height.
 */
import Carousel from "vek/m/Carousel";
import CustomTile from "vek/m/CustomTile";
import FlexBox from "vek/m/FlexBox";
import GenericTile from "vek/m/GenericTile";
import IconTabBar from "vek/m/IconTabBar";
import IconTabFilter from "vek/m/IconTabFilter";
import NumericContent from "vek/m/NumericContent";
import RadioButton from "vek/m/RadioButton";
import RadioButtonGroup from "vek/m/RadioButtonGroup";
import TabStrip from "vek/m/TabStrip";
import TabStripItem from "vek/m/TabStripItem";
import Text from "vek/m/Text";
import TileContainer from "vek/m/TileContainer";
import TileContent from "vek/m/TileContent";
import Title from "vek/m/Title";
import counted, { labelled, scrolled } from "../counted";
import type { Sample } from "../page";

/**
 * Headings with the values below them, chosen for the extremes: no value, zero, a single digit, a
 * long number and a negative one. They are strings, so separators and the closing zero of
 * "-12,345.60" are kept.
 */
const FIGURES = { "Not known yet": undefined, None: "0", One: "1", Many: "1,234,567", Loss: "-12,345.60" };

const figures = () =>
  Object.entries(FIGURES).map(([header, value]) => {
    // An undefined value leaves the property at its default, which differs from showing "0".
    const content = new NumericContent({ value });
    return new GenericTile({ header, tileContent: new TileContent({ footer: "EUR", content }) });
  });

export default (): Sample[] => [
  {
    title: "Key figures",
    layout: "bare",
    controls: [new FlexBox({ wrap: "Wrap", renderType: "Bare", items: figures() }).addStyleClass("spaced")],
  },
  counted(
    "Tab strip",
    (items) => new TabStrip({ hasSelect: true, items: { ...items, template: new TabStripItem({ text: "{id}" }) } }),
    { layout: "edge" },
  ),
  counted(
    "Tabs",
    (items, text) => {
      // Tabs have no content of their own, so the one text given to the bar serves for all of
      // them.
      const template = new IconTabFilter({ key: "{id}", text: "{supplier}", count: "{id}" });
      return new IconTabBar({ items: { ...items, template }, content: new Text({ text }) });
    },
    { layout: "edge" },
  ),
  counted(
    "Tiles to arrange",
    (tiles) => {
      // The template is a whole tile with its content, copied for each bound row.
      const template = new CustomTile({ content: new Text({ text: "{id}" }) });
      const content = new TileContainer({ editable: true, tiles: { ...tiles, template } });
      return scrolled("12rem", content);
    },
    { layout: "bare" },
  ),
  counted(
    "Carousel",
    (pages) => new Carousel({ height: "8rem", pages: { ...pages, template: new Title({ text: "{supplier}" }) } }),
    { layout: "edge" },
  ),
  counted("Radio buttons", (buttons, name) => {
    // The box goes around the group only, so the label stays in view while the buttons scroll.
    const group = new RadioButtonGroup({ buttons: { ...buttons, template: new RadioButton({ text: "{id}" }) } });
    return labelled(name, scrolled("8rem", group));
  }),
];
