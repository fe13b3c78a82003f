/*
 * Defines a settings element that holds the charts of one container, their orientation, and the
 * keys of the mode and toolbar scheme to use. The default text is looked up once, when the module
 * loads.
 */
import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import getText from "../getText";
import type GanttChartLayout from "./GanttChartLayout";
import keys from "./keys";

/**
 * Merges with the constant below, so that one name is both the class and the type of its
 * instances.
 */
interface ContainerLayout extends Declared<typeof ContainerLayout> {}

/** An arrangement of charts in their container. */
const ContainerLayout = defineClass("vek.gantt.config.ContainerLayout").extends(Element, {
  library: "vek.gantt",
  properties: {
    key: { type: "string", defaultValue: keys.DEFAULT_CONTAINER_SINGLE_LAYOUT_KEY },
    text: { type: "string", defaultValue: getText("XLST_SINGLE_LAYOUT") },
    orientation: { type: "vek.ui.core.Orientation", defaultValue: "Vertical" },
    activeModeKey: { type: "string", defaultValue: keys.DEFAULT_MODE_KEY },
    toolbarSchemeKey: { type: "string", defaultValue: keys.DEFAULT_CONTAINER_TOOLBAR_SCHEME_KEY },
    selectionPanelSize: { type: "vek.ui.core.CSSSize", defaultValue: "30%" },
    ganttChartLayouts: { type: "object[]" as Holding<GanttChartLayout[]>, defaultValue: [] },
  },
});

/**
 * Lets type declarations find the class by its full name string.
 */
declare global {
  interface VekTypes {
    "vek.gantt.config.ContainerLayout": ContainerLayout;
  }
}

export default ContainerLayout;
