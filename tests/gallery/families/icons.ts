import commonIcons from "vek/ui/core/commonIcons";
import Icon from "vek/ui/core/Icon";
import type { Sample } from "../page";

const icon = (name: string, settings: object = {}) =>
  new Icon({ src: `vek-icon://${name}`, size: "1.5rem", tooltip: name, ...settings });

export default (): Sample[] => [
  { title: "In use", controls: Object.keys(commonIcons.codePoints).map((name) => icon(name)) },
  { title: "Loaded on demand", controls: ["rocket", "building-bank", "plane"].map((name) => icon(name)) },
  {
    title: "Colours, and one to press",
    controls: [
      ...["Positive", "Critical", "Negative", "Neutral"].map((color) => icon("heart", { color })),
      icon("refresh", { hoverColor: "Positive", press() {} }),
    ],
  },
];
