import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import barMembers, { type IBar } from "./bar/barMembers";

interface BarInPageEnabler extends Declared<typeof enablerClass> {}

/** What a bar's renderer puts into the common frame. */
export interface BarHooks {
  /** Whether the frame writes the class "vekMIBar-CTX"; otherwise it comes with a context. */
  shouldAddIBarContext(bar: IBar): boolean;
  decorateRootElement(output: RenderManager, bar: IBar): void;
  renderBarContent(output: RenderManager, bar: IBar): void;
}

const enablerClass = defineClass("vek.m.BarInPageEnabler").extends(
  BaseObject,
  {},
  {
    ...barMembers,

    /** The `render` of every bar's renderer. */
    render(this: BarHooks, output: RenderManager, bar: IBar): void {
      const { container, aggregation } = bar._oAppliedContext ?? {};
      const hasMoved = container !== bar.getParent() || aggregation !== bar.sParentAggregationName;
      if (container && hasMoved) barMembers._leaveContext.call(bar);
      const tag = bar.getHTMLTag().toLowerCase();
      output.openStart(tag, {
        root: bar,
        class: ["vekMIBar", this.shouldAddIBarContext(bar) && "vekMIBar-CTX"],
        aria: { labelledby: { value: bar._sInternalAriaLabelId ?? "", append: true } },
      });
      BarInPageEnabler.renderTooltip(output, bar);
      this.decorateRootElement(output, bar);
      output.openEnd();
      this.renderBarContent(output, bar);
      output.close(tag);
    },
  },
);

/** Holds what all bars share: the operations on its prototype, and the frame of their renderers. */
const BarInPageEnabler = Object.assign(enablerClass, {
  renderTooltip(output: RenderManager, control: Control): void {
    output.attributes({ title: control.getTooltip_AsString() });
  },

  addChildClassTo(control: Control): void {
    control.addStyleClass("vekMBarChild");
  },
});

declare global {
  interface VekTypes {
    "vek.m.BarInPageEnabler": BarInPageEnabler;
  }
}

export default BarInPageEnabler;
