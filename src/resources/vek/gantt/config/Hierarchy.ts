import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import getText from "../getText";
import type HierarchyColumn from "./HierarchyColumn";
import keys from "./keys";

interface Hierarchy extends Declared<typeof Hierarchy> {}

/** A view of the rows that a chart can switch to: its columns, what is expanded at first, its toolbar. */
const Hierarchy = defineClass("vek.gantt.config.Hierarchy").extends(
  Element,
  {
    library: "vek.gantt",
    properties: {
      key: { type: "string", defaultValue: keys.DEFAULT_HIERARCHY_KEY },
      text: { type: "string", defaultValue: "Default Hierarchy" },
      activeModeKey: { type: "string", defaultValue: keys.DEFAULT_MODE_KEY },
      toolbarSchemeKey: { type: "string", defaultValue: keys.DEFAULT_GANTTCHART_TOOLBAR_SCHEME_KEY },
      columns: { type: "object[]" as Holding<HierarchyColumn[] | undefined> },
      /** For each tree level from the top, the object types whose rows are expanded. */
      expandedLevels: { type: "object[]" as Holding<string[][] | undefined> },
    },
  },
  {
    init() {
      this.setText(getText("XLST_DEFAULT_HIE"));
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.config.Hierarchy": Hierarchy;
  }
}

export default Hierarchy;
