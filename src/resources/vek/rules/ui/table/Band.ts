import Link from "vek/m/Link";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Control from "vek/ui/core/Control";
import pointerPress from "vek/ui/core/input/pointerPress";

interface Band extends Declared<typeof Band> {}

/** A line above the table that tells what is wrong or has happened. Without a text it takes no room. */
const Band = defineClass("vek.rules.ui.table.Band").extends(
  Control,
  {
    library: "vek.rules.ui",
    properties: {
      text: { type: "string", defaultValue: "" },
      /** The text of a link that fires `press`. */
      action: { type: "string", defaultValue: "" },
      /** The text of a second link, which fires `dismiss`. */
      dismissal: { type: "string", defaultValue: "" },
      type: { type: "vek.ui.core.MessageType", defaultValue: "Error" },
    },
    aggregations: { _links: { type: "vek.m.Link", multiple: true, visibility: "hidden" } },
    events: { press: {}, dismiss: {} },
  },
  {
    init() {
      for (const press of [() => this.firePress(), () => this.fireDismiss()])
        this.addAggregation("_links", new Link({ press }), true);
    },

    /** The rows below would move away from under a pressed button, and the click be lost. */
    invalidate(origin?: ManagedObject): void {
      pointerPress.whenOver(() => this.bIsDestroyed || Control.prototype.invalidate.call(this, origin));
    },

    onBeforeRendering() {
      const [action, dismissal] = this.getAggregation("_links") as Link[];
      action.setText(this.getAction());
      dismissal.setText(this.getDismissal());
    },
  },
);

declare global {
  interface VekTypes {
    "vek.rules.ui.table.Band": Band;
  }
}

export default Band;
