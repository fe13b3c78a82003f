/*
 * Declares an element that only holds data: text, icon, level and emphasis. It has no methods and
 * no drawing code, so showing it is left to others. Unless set, level is "Auto" and emphasized
 * false.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "./Element";

interface Title extends Declared<typeof Title> {}

/** The title of a form or of a group in it. */
const Title = defineClass("vek.ui.core.Title").extends(Element, {
  library: "vek.ui.core",
  properties: {
    text: { type: "string", group: "Appearance" },
    icon: { type: "vek.ui.core.URI", group: "Appearance" },
    level: { type: "vek.ui.core.TitleLevel", group: "Appearance", defaultValue: "Auto" },
    emphasized: { type: "boolean", group: "Appearance", defaultValue: false },
  },
});

declare global {
  interface VekTypes {
    "vek.ui.core.Title": Title;
  }
}

export default Title;
