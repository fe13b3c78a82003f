/*
 * Supplies the header texts, the close button and the row of buttons that notifications and groups
 * have in common. The buttons have no place of their own: they live in the content of a hidden
 * toolbar, to which the hand-over after the class redirects the aggregation, and the replaced
 * getAggregation filters what comes back. A subclass with its own init has to call this one, since
 * the toolbar and the close button are made here.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Control from "vek/ui/core/Control";
import Element from "vek/ui/core/Element";
import IconPool from "vek/ui/core/IconPool";
import handOverAggregation from "vek/ui/core/util/handOverAggregation";
import Button from "./Button";
import getText from "./helpers/getText";
import type { Picture } from "./helpers/ImageHelper";
import ListItemBase from "./ListItemBase";
import OverflowToolbar from "./OverflowToolbar";
import Text from "./Text";

interface NotificationListBase extends Declared<typeof NotificationListBase> {}

/** What a notification and a group of them share. */
const NotificationListBase = defineClass("vek.m.NotificationListBase").extends(
  ListItemBase,
  {
    library: "vek.m",
    abstract: true,
    properties: {
      title: { type: "string" },
      datetime: { type: "string" },
      authorName: { type: "string" },
      authorPicture: { type: "vek.ui.core.URI" },
      priority: { type: "vek.ui.core.Priority", defaultValue: "None" },
      showButtons: { type: "boolean", defaultValue: true },
      showCloseButton: { type: "boolean", defaultValue: true },
    },
    aggregations: {
      buttons: { type: "vek.m.Button", singularName: "button" },
      _overflowToolbar: { type: "vek.m.OverflowToolbar", multiple: false, visibility: "hidden" },
      _closeButton: { type: "vek.m.Button", multiple: false, visibility: "hidden" },
      _collapseButton: { type: "vek.m.Button", multiple: false, visibility: "hidden" },
    },
    events: { close: {} },
  },
  {
    // The toolbar has to be there before the first button is added, because that button goes into
    // the toolbar's content.
    init(): void {
      const closeButton = new Button(`${this.getId()}-closeButton`, {
        type: "Transparent",
        icon: IconPool.getIconURI("decline"),
        tooltip: getText("NOTIFICATION_LIST_BASE_CLOSE"),
        press: () => this.close(),
      });
      this.setAggregation("_closeButton", closeButton.addStyleClass("vekMNLB-CloseButton"), true);
      this.setAggregation("_overflowToolbar", new OverflowToolbar({ design: "Transparent" }), true);
    },

    // Fixed, whatever mode the surrounding list has.
    getMode: (): VekTypes["vek.m.ListMode"] => "None",

    /**
     * Only asks for it: the listener removes the notification, perhaps much later. If the user has not put the focus
     * elsewhere by then, it goes to what held the notification.
     */
    close(): void {
      // Read before the event is fired: a listener may remove the notification at once, and then
      // getParent would no longer lead to the place that needs the focus.
      const parent = this.getParent();
      this.fireClose();
      if (!(parent instanceof Element)) return;
      const once = {
        onAfterRendering: () => {
          // Taken off at the parent's first rendering, whatever caused it, so that one close moves
          // the focus once at most.
          parent.removeEventDelegate(once);
          const focused = document.activeElement;
          // Browsers fall back to the body when the focused element disappears. The second test
          // covers a focus that is still inside this notification; without a DOM element it gives
          // undefined and counts as no.
          if (focused === document.body || this.getDomRef()?.contains(focused)) parent.focus();
        },
      };
      parent.addEventDelegate(once, null, false);
    },

    _getHeaderTitle(): Text {
      return this._getText("title", this.getTitle());
    },

    _getDateTimeText(): Text {
      return this._getText("datetime", this.getDatetime());
    },

    _getAuthorName(): Text {
      return this._getText("author", this.getAuthorName());
    },

    _getAuthorImage(): Picture {
      return this._getPicture("picture", { src: this.getAuthorPicture() });
    },

    // With the id "n1" and the suffix "title", the control is called "n1-title". The text is set
    // on each call, so a caller gets the current property value even if the control was made
    // earlier.
    _getText(suffix: string, text: string): Text {
      return this._getControl(suffix, () => new Text(`${this.getId()}-${suffix}`)).setProperty("text", text, true);
    },
  },
);

const { prototype } = NotificationListBase;
// The target is looked up for the owner at hand, because each notification has its own toolbar
// while the prototype is shared.
handOverAggregation(prototype, "buttons", (owner) => owner.mAggregations._overflowToolbar, "content");

/**
 * Read after the hand-over, so that the function below wraps whatever that call has left on the
 * prototype. The two steps cannot change places.
 */
const readHandedOver = prototype.getAggregation;
prototype.getAggregation = function <Content>(name: string, defaultValue?: unknown): Content {
  const content = readHandedOver.call(this, name, defaultValue) as Control[] | null;
  // The toolbar may hold other controls too: a content of Button, Text, Button gives the two
  // Buttons. Null becomes an empty array for "buttons"; other names keep their result as it is.
  return (name === "buttons" ? (content ?? []).filter((control) => control instanceof Button) : content) as Content;
};

declare global {
  interface VekTypes {
    "vek.m.NotificationListBase": NotificationListBase;
  }
}

export default NotificationListBase;
