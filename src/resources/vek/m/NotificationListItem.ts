/*
 * Adds a description to the shared notification and reports its changes to the group around it. It
 * also handles the Enter key itself when no list is there to do so.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import type { ControlEvent } from "vek.util.events";
import NotificationListBase from "./NotificationListBase";
import type Text from "./Text";

interface NotificationListItem extends Declared<typeof NotificationListItem> {}

/** One notification, in a list or in a group. */
const NotificationListItem = defineClass("vek.m.NotificationListItem").extends(
  NotificationListBase,
  { library: "vek.m", properties: { description: { type: "string" } } },
  {
    init(): void {
      this.setType("Active");
      NotificationListBase.prototype.init.call(this);
    },

    /** A group's look follows from its notifications. */
    invalidate(origin?: ManagedObject): void {
      NotificationListBase.prototype.invalidate.call(this, origin);
      const parent = this.getParent();
      // The group computes its title style and priority from its items, so it has to be rendered
      // again when one changes. During this item's own rendering nothing is passed on, or changes
      // made there would invalidate the group again.
      if (!this._sRenderPhase && parent instanceof NotificationListBase) parent.invalidate(this);
    },

    _getHeaderTitle(): Text {
      const title = NotificationListBase.prototype._getHeaderTitle.call(this);
      return title.addStyleClass("vekMNLI-Title").toggleStyleClass("vekMNLI-Unread", this.getUnread());
    },

    onvekenter(event: ControlEvent): void {
      // Without a list, Enter counts only on the notification's root. On an inner button, such as
      // the one for closing, the target differs and no press follows.
      if (this.getList()) NotificationListBase.prototype.onvekenter.call(this, event);
      else if (event.target === this.getDomRef() && this.hasActiveType()) {
        event.setMarked();
        this._getPress().press();
      }
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.NotificationListItem": NotificationListItem;
  }
}

export default NotificationListItem;
