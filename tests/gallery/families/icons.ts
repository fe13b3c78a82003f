/*
 * Shows the icons in use, some others by name, and coloured ones. The names are worked out once on
 * loading: the entries are reversed before they fill the Map, so the earliest name is written last
 * and wins.
 */
import Text from "vek/m/Text";
import VBox from "vek/m/VBox";
import commonIcons from "vek/ui/core/commonIcons";
import Icon from "vek/ui/core/Icon";
import type { Sample } from "../page";

/**
 * The settings come last, so a caller can override the tooltip.
 */
const icon = (name: string, settings: object = {}) =>
  new Icon({ src: `vek-icon://${name}`, size: "1.5rem", tooltip: name, ...settings });

/**
 * Drops the tooltip, as the text below already gives the name.
 */
const named = (name: string) =>
  new VBox({
    alignItems: "Center",
    renderType: "Bare",
    items: [icon(name, { tooltip: undefined }), new Text({ text: name, textAlign: "Center" })],
  }).addStyleClass("namedIcon");

/** Several names may lead to one glyph; the first stands for it. */
const names = [
  ...new Map(
    Object.entries(commonIcons.codePoints)
      .reverse()
      .map(([name, code]) => [code, name]),
  ).values(),
].sort();

/**
 * The refresh icon's press handler does nothing; it is there to make the icon pressable.
 */
export default (): Sample[] => [
  { title: "In use", controls: names.map(named) },
  { title: "Loaded on demand", controls: ["rocket", "building-bank", "plane"].map(named) },
  {
    title: "Colours, and one to press",
    controls: [
      ...["Positive", "Critical", "Negative", "Neutral"].map((color) => icon("heart", { color })),
      icon("refresh", { hoverColor: "Positive", press() {} }),
    ],
  },
];
