import type Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";
import log from "vek.util.log";
import sharedText from "../helpers/sharedText";
import type { LandmarkArea } from "../PageAccessibleLandmarkInfo";
import PageAccessibleLandmarkInfo from "../PageAccessibleLandmarkInfo";

type Tag = VekTypes["vek.m.IBarHTMLTag"];

export interface Context {
  contextClass: string;
  tag: Tag;
  internalAriaLabel: string;
}

/** What a bar remembers of its place. */
export interface BarState {
  sTag?: Tag;
  _sInternalAriaLabelId?: string;
  _sLandmarkContext?: LandmarkArea | null;
  /** The style classes that the context brought, and where the bar was at the time. */
  _oAppliedContext?: { classes: string; container: unknown; aggregation?: string | null };
}

type Members = typeof barMembers;
type Placed = Control & BarState & { getDesign?(): string };

/** A control that can be the header, sub-header or footer of a container. */
export interface IBar extends Control, BarState, Members {}

const CONTEXTS: Record<string, Context> = {
  header: { contextClass: "vekMHeader-CTX", tag: "Header", internalAriaLabel: "BAR_ARIA_DESCRIPTION_HEADER" },
  subheader: { contextClass: "vekMSubHeader-CTX", tag: "Header", internalAriaLabel: "BAR_ARIA_DESCRIPTION_SUBHEADER" },
  footer: {
    contextClass: "vekMFooter-CTX vekContrast vekContrastPlus",
    tag: "Footer",
    internalAriaLabel: "BAR_ARIA_DESCRIPTION_FOOTER",
  },
};

/** The operations of the interface `vek.m.IBar`; a bar's class spreads them among its members. */
const barMembers = {
  isContextSensitive(this: Placed): boolean {
    return this.getDesign?.() === "Auto";
  },

  setHTMLTag<This extends Placed>(this: This, tag: Tag): This {
    this.sTag = tag;
    return this;
  },

  getHTMLTag(this: Placed): Tag {
    return this.sTag ?? "Div";
  },

  getContext: (): Record<string, Context> => CONTEXTS,

  /** Containers call this before they draw the bar. @param name "header", "subheader" or "footer". */
  applyTagAndContextClassFor<This extends Placed>(this: This, name: string): This {
    const bar = this as unknown as Partial<IBar> & Placed;
    const context = (bar.getContext?.() ?? CONTEXTS)[name];
    if (!context) {
      log.error(`The context ${name} is not known`, undefined, String(this));
    } else if (!bar.isContextSensitive || !bar.setHTMLTag) {
      log.error("The bar control you are using does not implement all the members of the IBar interface");
    } else {
      barMembers._leaveContext.call(this);
      const classes = [
        !this.getRenderer().shouldAddIBarContext(this) && "vekMIBar-CTX",
        bar.isContextSensitive() && context.contextClass,
      ];
      this._oAppliedContext = {
        classes: classes.filter(Boolean).join(" "),
        container: this.getParent(),
        aggregation: this.sParentAggregationName,
      };
      this._sInternalAriaLabelId = sharedText(context.internalAriaLabel).getId();
      bar.setHTMLTag(context.tag).addStyleClass(this._oAppliedContext.classes);
    }
    return this;
  },

  /** Adds a class that goes when the bar leaves its present context. */
  _addContextClass(this: Placed, name: string): void {
    if (this._oAppliedContext) this._oAppliedContext.classes += ` ${name}`;
    this.addStyleClass(name);
  },

  _leaveContext(this: Placed): void {
    if (!this._oAppliedContext) return;
    this.removeStyleClass(this._oAppliedContext.classes);
    this._oAppliedContext = this._sInternalAriaLabelId = this.sTag = undefined;
  },

  _setLandmarkInfo(this: Placed, hasLandmark: boolean, area?: LandmarkArea): void {
    this._sLandmarkContext = hasLandmark ? area : null;
  },

  _writeLandmarkInfo(this: Placed, output: RenderManager, bar: Placed): void {
    const area = bar._sLandmarkContext;
    if (area && PageAccessibleLandmarkInfo._writeLandmarkInfo(output, bar.getParent(), area)) return;
    const Dialog = vek.ui.require("vek/m/Dialog") as (new () => object) | undefined;
    const isHeading = Dialog && bar.getParent() instanceof Dialog;
    // The elements header and footer may be groups, but neither toolbars nor headings.
    if (bar.sTag && bar.sTag !== "Div") output.writeAccessibilityState({ role: "group" });
    else output.writeAccessibilityState(isHeading ? { role: "heading", level: 2 } : { role: "toolbar" });
  },
};

declare global {
  interface VekTypes {
    "vek.m.IBar": IBar;
  }
}

export default barMembers;
