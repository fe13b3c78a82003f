import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import LayoutData from "vek/ui/core/LayoutData";

interface SplitterLayoutData extends Declared<typeof SplitterLayoutData> {}

/** The size of an area of a `Splitter`. */
const SplitterLayoutData = defineClass("vek.ui.layout.SplitterLayoutData").extends(LayoutData, {
  library: "vek.ui.layout",
  properties: {
    resizable: { type: "boolean", defaultValue: true },
    /** Areas with "auto" share what the others leave. */
    size: { type: "vek.ui.core.CSSSize", defaultValue: "auto" },
    /** In pixels. */
    minSize: { type: "int", defaultValue: 0 },
  },
});

declare global {
  interface VekTypes {
    "vek.ui.layout.SplitterLayoutData": SplitterLayoutData;
  }
}

export default SplitterLayoutData;
