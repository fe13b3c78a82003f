/*
 * Holds a tab's content and title, and makes the button that leads to it on first request.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Item from "vek/ui/core/Item";
import Button from "./Button";

interface ViewSettingsCustomTab extends Declared<typeof ViewSettingsCustomTab> {
  _oTabButton?: Button;
}

/** A tab of the view settings dialog with the app's own content. */
const ViewSettingsCustomTab = defineClass("vek.m.ViewSettingsCustomTab").extends(
  Item,
  {
    library: "vek.m",
    properties: {
      icon: { type: "vek.ui.core.URI", defaultValue: "vek-icon://action-settings" },
      title: { type: "string" },
    },
    defaultAggregation: "content",
    aggregations: { content: { singularName: "content" } },
  },
  {
    /** The button that leads to the tab. */
    getTabButton(): Button {
      this._oTabButton ??= new Button(`${this.getId()}-button`);
      // Icon and tooltip are set again on every call, so later changes reach the button when it is
      // next asked for. Without a tooltip, the title stands in.
      return this._oTabButton.setIcon(this.getIcon()).setTooltip(this.getTooltip_Text() || this.getTitle());
    },

    exit(): void {
      // The button is in none of the tab's aggregations, so it is destroyed explicitly.
      this._oTabButton?.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.ViewSettingsCustomTab": ViewSettingsCustomTab;
  }
}

export default ViewSettingsCustomTab;
