import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type FormContainer from "./FormContainer";

interface ResponsiveGridLayoutPanel extends Declared<typeof ResponsiveGridLayoutPanel> {}

/** Shows a group's title or toolbar above its rows, in the responsive form layouts. */
const ResponsiveGridLayoutPanel = defineClass("vek.ui.layout.form.ResponsiveGridLayoutPanel").extends(
  Control,
  {
    library: "vek.ui.layout",
    aggregations: { content: { multiple: false } },
    associations: {
      container: { type: "vek.ui.layout.form.FormContainer" },
      layout: { type: "vek.ui.layout.form.FormLayout" },
    },
  },
  {
    _getGroup(): FormContainer | undefined {
      return ElementRegistry.byId(this.getContainer()) as FormContainer | undefined;
    },

    refreshExpanded(): void {
      this.getDomRef()?.classList.toggle("vekUiRGLContainerColl", Boolean(this._getGroup()?._isCollapsed()));
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.layout.form.ResponsiveGridLayoutPanel": ResponsiveGridLayoutPanel;
  }
}

export default ResponsiveGridLayoutPanel;
