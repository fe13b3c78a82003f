/*
 * Holds a foldable legend whose lines come and go with the texts set for them. The text setters
 * all end in _setLegendLabelByName, which makes, changes or removes a line's two labels and
 * remembers the entry in _legendIndex, so that a line that returns finds its old place. Labels are
 * looked up by ids built from the legend's own id and the entry, and the renderer derives the
 * colour of a box from the same id. Folding runs through the expanded property, which the icon
 * mirrors in its picture and its accessibility state.
 */
import Label from "vek/m/Label";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import type Element from "vek/ui/core/Element";
import Icon from "vek/ui/core/Icon";
import IconPool from "vek/ui/core/IconPool";
import Parameters from "vek/ui/core/theming/Parameters";
import duration from "./duration";
import getText from "./getText";
import "./library";

interface CalendarLegend extends Declared<typeof CalendarLegend> {
  /** The entries in the order in which they were first set, which is that of the lines. */
  _legendIndex: string[];
}

const FOLD_DURATION = 600;
const TEXT = { type: "string", group: "Misc" } as const;

/**
 * Makes the public setter for one entry. The entry is also the tail of the property name and of
 * the label's id: "ForToday" leads to legendForToday and to an id that ends in "-ForToday".
 */
const entrySetter = (entry: string) =>
  function <This>(this: This, text?: string | null): This {
    (this as CalendarLegend)._setLegendLabelByName(entry, text);
    return this;
  };

/** Explains the colours of a `vek.me.Calendar`: one line for each kind of day that has a text. */
const CalendarLegend = defineClass("vek.me.CalendarLegend").extends(
  Control,
  {
    library: "vek.me",
    properties: {
      legendForType00: TEXT,
      legendForType01: TEXT,
      legendForType04: TEXT,
      legendForType06: TEXT,
      legendForType07: TEXT,
      legendForToday: TEXT,
      legendForSelected: TEXT,
      legendForSelected00: TEXT,
      legendForNormal: TEXT,
      expandable: { type: "boolean", group: "Misc", defaultValue: true },
      expanded: { type: "boolean", group: "Misc", defaultValue: true },
      width: { type: "vek.ui.core.CSSSize", group: "Dimension", defaultValue: "auto" },
      legendWidth: { type: "vek.ui.core.CSSSize", group: "Dimension", defaultValue: "12.5rem" },
      design: { type: "vek.me.CalendarDesign", group: "Appearance", defaultValue: "Approval" },
    },
    aggregations: {
      labels: { type: "vek.m.Label", singularName: "label", visibility: "hidden" },
      colors: { type: "vek.ui.core.Control", singularName: "color", visibility: "hidden" },
      icon: { type: "vek.ui.core.Icon", multiple: false, visibility: "hidden" },
    },
  },
  {
    // The index must exist before the first text is set, and the icon must be in its aggregation
    // before _showState and onThemeChanged, since both fetch it from there.
    init() {
      this._legendIndex = [];
      const icon = new Icon(`${this.getId()}collapse`, {
        alt: getText("LEGEND"),
        useIconTooltip: false,
        press: () => this.toggleExpandCollapse(),
      });
      this.setAggregation("icon", icon.addStyleClass("vekUIMeLegendIcon"));
      this._showState();
      this.onThemeChanged();
    },

    _getIcon(): Icon {
      return this.getAggregation("icon") as Icon;
    },

    _getLabels(): Label[] {
      return (this.getAggregation("labels") as Label[] | null) ?? [];
    },

    onThemeChanged(): void {
      this._getIcon()
        .setColor(Parameters.get("vekUiLightIcon"))
        .setActiveBackgroundColor(Parameters.get("vekUiHighlight"))
        .setActiveColor(Parameters.get("vekUiIconInverted"));
    },

    setLegendForType00: entrySetter("ForType00"),
    setLegendForType01: entrySetter("ForType01"),
    setLegendForType04: entrySetter("ForType04"),
    setLegendForType06: entrySetter("ForType06"),
    setLegendForType07: entrySetter("ForType07"),
    setLegendForToday: entrySetter("ForToday"),
    setLegendForSelected: entrySetter("ForSelected"),
    setLegendForSelected00: entrySetter("ForSelected00"),
    setLegendForNormal: entrySetter("ForNormal"),

    // The first call for an entry makes its line even without a text. After that an empty text
    // destroys both labels but leaves the entry in the index, and a later text builds the line
    // anew.
    _setLegendLabelByName(entry: string, text?: string | null): void {
      const isNew = !this._legendIndex.includes(entry);
      if (isNew) this._legendIndex.push(entry);
      if (text || isNew) (this._findLabel(entry) ?? this._addLine(entry)).setText(text);
      else for (const suffix of [entry, `Color${entry}`]) this._findLabel(suffix)?.destroy();
      this.setProperty(`legend${entry}`, text);
    },

    _findLabel(suffix: string): Label | undefined {
      return vek.ui.getCore().byId(`${this.getId()}-${suffix}`) as Label | undefined;
    },

    _addLine(entry: string): Label {
      // The place counts just those earlier entries that have a label now. With the order
      // ForToday, ForNormal, ForSelected, a ForNormal that was removed and is set again finds one
      // label before it and goes in at 1, ahead of ForSelected.
      const earlier = this._legendIndex.slice(0, this._legendIndex.indexOf(entry));
      const index = earlier.filter((other) => this._findLabel(other)).length;
      const label = new Label(`${this.getId()}-${entry}`, { width: "auto" });
      const color = new Label(`${this.getId()}-Color${entry}`);
      this.insertAggregation("labels", label.addStyleClass("vekUIMeCalendarLegendLabels"), index);
      this.insertAggregation("colors", color.addStyleClass(`vekUIMeLegendColor vekUIMeLegendColor${entry}`), index);
      return label;
    },

    // Cuts the legend's id and the hyphen off the label's id: "legend1-ForToday" gives
    // "vekUIMeLegendColorForToday". A change to the ids in _addLine must be made here as well.
    _getColorBoxStyle(labelId: string): string {
      return `vekUIMeLegendColor${labelId.slice(this.getId().length + 1)}`;
    },

    setExpanded(isExpanded?: boolean | null): CalendarLegend {
      this.setProperty("expanded", isExpanded);
      this._showState();
      return this;
    },

    /** A legend that cannot be folded is open. */
    setExpandable(isExpandable?: boolean | null): CalendarLegend {
      this.setProperty("expandable", isExpandable);
      // Asks the getter, not the argument, so that the decision rests on the value the property
      // really holds.
      return this.getExpandable() ? this : this.setExpanded(true);
    },

    toggleExpandCollapse(): void {
      if (!this.getExpandable()) return;
      // Brings a running animation to its end first, so that quick presses don't pile up or start
      // from a half-open menu.
      const menu = this.$("LegendMenu").finish();
      if (this.getExpanded()) menu.slideUp(duration(FOLD_DURATION));
      else menu.hide().css("height", "auto").slideDown(duration(FOLD_DURATION));
      // Comes after the animation was chosen, because that choice needs the old state, and before
      // _showState, which needs the new one.
      this.setProperty("expanded", !this.getExpanded(), true);
      this._showState();
    },

    _showState(): void {
      // The picture shows what a press will do, not the present state: an open legend gets
      // "collapse".
      this._getIcon().setSrc(IconPool.getIconURI(this.getExpanded() ? "collapse" : "expand"));
    },

    enhanceAccessibilityState(element: Element, state: Record<string, unknown>): void {
      if (element === this._getIcon()) state.expanded = this.getExpanded();
    },

    exit() {
      // Stops the running animation and empties its queue, so that none goes on after the legend
      // has ended.
      this.$("LegendMenu").stop(true);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.me.CalendarLegend": CalendarLegend;
  }
}

export default CalendarLegend;
