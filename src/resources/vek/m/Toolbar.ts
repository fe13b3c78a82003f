import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import EnabledPropagator from "vek/ui/core/EnabledPropagator";
import type { ControlEvent } from "vek.util.events";
import support from "vek.util.support";
import barMembers, { type BarState } from "./bar/barMembers";
import Title from "./Title";
import ToolbarLayoutData from "./ToolbarLayoutData";
import flexie from "./toolbar/flexie";
import shrinking from "./toolbar/shrinking";

type Design = VekTypes["vek.m.ToolbarDesign"];

interface Toolbar extends Declared<typeof toolbarClass>, BarState {
  /** The design of the toolbar's place, which counts while its own is Auto. */
  _sAutoDesign?: Design | null;
  /** Follows each drawing of a child, which loses what the toolbar has set on its node. */
  _oChildDelegate: object;
}

const toolbarClass = defineClass("vek.m.Toolbar").extends(
  Control,
  {
    library: "vek.m",
    interfaces: ["vek.ui.core.Toolbar", "vek.m.IBar"],
    designTime: true,
    properties: {
      width: { type: "vek.ui.core.CSSSize", group: "Appearance" },
      /** The toolbar as a whole can be pressed. */
      active: { type: "boolean", group: "Behavior", defaultValue: false },
      enabled: { type: "boolean", group: "Behavior", defaultValue: true },
      height: { type: "vek.ui.core.CSSSize", group: "Appearance" },
      design: { type: "vek.m.ToolbarDesign", group: "Appearance", defaultValue: "Auto" },
    },
    defaultAggregation: "content",
    aggregations: { content: { singularName: "content" } },
    associations: { ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" } },
    events: { press: { parameters: { srcControl: { type: "vek.ui.core.Control" } } } },
  },
  {
    ...barMembers,

    init() {
      this.data("vek-ui-fastnavgroup", "true", true);
      this._oChildDelegate = { onAfterRendering: (event: ControlEvent) => this._onChildRendered(event.srcControl) };
    },

    /** @param isOfPlace A container tells the design that an Auto toolbar has there; the property stays. */
    setDesign<This>(this: This, design?: Design | null, isOfPlace?: boolean): This {
      const toolbar = this as Toolbar;
      if (isOfPlace) toolbar._sAutoDesign = design;
      else toolbar.setProperty("design", design);
      return this;
    },

    getActiveDesign(): Design {
      return this.getDesign() === "Auto" ? (this._sAutoDesign ?? "Auto") : this.getDesign();
    },

    getTitleControl(): Title | undefined {
      return this.getContent().find((child): child is Title => child instanceof Title && child.getVisible());
    },

    getTitleId(): string {
      return this.getTitleControl()?.getId() ?? "";
    },

    /** The children that stand in the row. */
    _getVisibleContent(): Control[] {
      return this.getContent();
    },

    onAfterRendering() {
      this._checkContents();
    },

    _checkContents(): void {
      for (const child of this._getVisibleContent()) this._fitChild(child.addDelegate(this._oChildDelegate));
      if (!Toolbar.hasNewFlexBoxSupport) flexie(this.$());
    },

    _onChildRendered(child: Control): void {
      if (!this.getContent().includes(child)) child.removeDelegate(this._oChildDelegate);
      else if (child.getDomRef()?.parentNode === this.getDomRef()) this._fitChild(child);
    },

    _fitChild(child: Control): void {
      shrinking.checkShrinkable(child);
      child.toggleStyleClass(shrinking.fillClass, shrinking.fillsRow(child));
      const data = child.getLayoutData();
      if (data instanceof ToolbarLayoutData) data.applyTo(child);
    },

    onLayoutDataChange() {
      this.invalidate();
    },

    ontap(event: ControlEvent) {
      this._press(event);
    },

    onvekenter(event: ControlEvent) {
      if (event.srcControl === this) this._press(event);
    },

    onvekspace(event: ControlEvent) {
      if (event.srcControl === this && this._press(event)) event.preventDefault();
    },

    _press(event: ControlEvent): boolean {
      if (!this.getActive() || !this.getEnabled() || event.isMarked()) return false;
      event.setMarked();
      this.firePress({ srcControl: event.srcControl });
      return true;
    },
  },
);

/** A row of controls. */
const Toolbar = Object.assign(toolbarClass, shrinking, {
  flexie,
  hasFlexBoxSupport: support.hasFlexBoxSupport,
  hasNewFlexBoxSupport: ["flex", "msFlex", "webkitFlexShrink"].some((name) => name in document.documentElement.style),
});

EnabledPropagator.call(Toolbar.prototype);

declare global {
  interface VekTypes {
    "vek.m.Toolbar": Toolbar;
  }
}

export default Toolbar;
