import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import "../library";

/** A control knows the container that shows it. */
export type Shown = Control & { _oAC?: AssociateContainer };

interface AssociateContainer extends Declared<typeof AssociateContainer> {}

/** Shows a control that belongs to another parent. */
const AssociateContainer = defineClass("vek.gantt.control.AssociateContainer").extends(
  Control,
  {
    library: "vek.gantt",
    properties: {
      /** Draws an element of its own around the content. */
      enableRootDiv: { type: "boolean", defaultValue: false },
    },
    associations: { content: { type: "vek.ui.core.Control", multiple: false } },
  },
  {
    setContent<This>(this: This, content?: Control | string | null): This {
      const container = (this as AssociateContainer).setAssociation("content", content);
      const shown = container._getShown();
      if (shown) shown._oAC = container;
      return this;
    },

    _getShown(): Shown | undefined {
      return ElementRegistry.byId(this.getContent()) as Shown | undefined;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.gantt.control.AssociateContainer": AssociateContainer;
  }
}

export default AssociateContainer;
