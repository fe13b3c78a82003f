/*
 * Gathers notifications and derives its priority and unread state from them whenever it is asked,
 * so no copy has to be kept up to date. Collapsing works without a new rendering: the setter
 * changes the button's text and a class on the existing element. The collapse button is made in
 * init, and the setter and the rendering hook both rely on it.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Button from "./Button";
import getText from "./helpers/getText";
import NotificationListBase from "./NotificationListBase";
import type Text from "./Text";

type Priority = VekTypes["vek.ui.core.Priority"];

/**
 * The order counts, since getPriority takes the first entry that some item has. "None" is absent
 * because it is the fallback.
 */
const MOST_URGENT_FIRST: Priority[] = ["High", "Medium", "Low"];

interface NotificationListGroup extends Declared<typeof NotificationListGroup> {}

/** Notifications under one header, which takes priority and unread state from them. */
const NotificationListGroup = defineClass("vek.m.NotificationListGroup").extends(
  NotificationListBase,
  {
    library: "vek.m",
    properties: {
      collapsed: { type: "boolean", group: "Behavior", defaultValue: false },
      autoPriority: { type: "boolean", group: "Behavior", defaultValue: true },
      showEmptyGroup: { type: "boolean", group: "Behavior", defaultValue: false },
    },
    defaultAggregation: "items",
    aggregations: { items: { type: "vek.m.NotificationListItem", singularName: "item" } },
  },
  {
    init(): void {
      NotificationListBase.prototype.init.call(this);
      // The handler reads the state at the time of the press, so the same button opens and closes.
      const button = new Button({ type: "Transparent", press: () => this.setCollapsed(!this.getCollapsed()) });
      this.setAggregation("_collapseButton", button, true);
    },

    getPriority(): Priority {
      // The stored value counts if the automatic choice is off or nothing has been put into the
      // items aggregation.
      if (!this.getAutoPriority() || !this.mAggregations.items) return this.getProperty("priority");
      const present = this.getItems().map((item) => item.getPriority());
      // Items with Low, High and None give "High". If no item has one of the three, find gives
      // undefined and the result is "None".
      return MOST_URGENT_FIRST.find((priority) => present.includes(priority)) ?? "None";
    },

    getUnread(): boolean {
      // One unread item is enough, and an invisible one counts as well.
      return this.mAggregations.items ? this.getItems().some((item) => item.getUnread()) : this.getProperty("unread");
    },

    setCollapsed<This>(this: This, collapsed?: boolean | null): This {
      const group = (this as NotificationListGroup).setProperty("collapsed", collapsed, true);
      group._updateCollapseButton();
      // Reads the property back instead of using the argument, which may be null or undefined.
      // Before the first rendering there is no element, and the renderer sets the class from the
      // property.
      group.getDomRef()?.classList.toggle("vekMNLG-Collapsed", group.getCollapsed());
      return this;
    },

    onBeforeRendering(): void {
      // Disabled just for an empty group that is shown nevertheless, as it has nothing to fold
      // away. If empty groups are not shown, the renderer leaves the button out along with the
      // footer.
      this._updateCollapseButton().setEnabled(!this.getShowEmptyGroup() || this._getVisibleItemsCount() > 0);
    },

    _updateCollapseButton(): Button {
      // The text names what a press will do, not the present state.
      const key = this.getCollapsed() ? "NOTIFICATION_LIST_GROUP_EXPAND" : "NOTIFICATION_LIST_GROUP_COLLAPSE";
      return this.getAggregation<Button>("_collapseButton").setText(getText(key));
    },

    _getHeaderTitle(): Text {
      const title = NotificationListBase.prototype._getHeaderTitle.call(this);
      return title.addStyleClass("vekMNLG-Title").toggleStyleClass("vekMNLGTitleUnread", this.getUnread());
    },

    _getDateTimeText(): Text {
      return NotificationListBase.prototype._getDateTimeText.call(this).setProperty("textAlign", "End", true);
    },

    _getVisibleItemsCount(): number {
      return this.getItems().filter((item) => item.getVisible()).length;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.NotificationListGroup": NotificationListGroup;
  }
}

export default NotificationListGroup;
