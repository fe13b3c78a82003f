/*
 * Places a view and queues a record of it with the target handler that all targets of one Targets
 * object share. The constructor lays the synchronous or asynchronous _place over the core's, and
 * either variant calls the core's through _super before it adds the record. Queueing moves nothing
 * yet: the containers follow when navigate is called on the handler, which a failed view does at
 * once for its note.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import type Control from "vek/ui/core/Control";
import tellViewFailure from "vek/ui/core/mvc/tellViewFailure";
import goBack from "vek/ui/core/routing/goBack";
import History from "vek/ui/core/routing/History";
import CoreTarget from "vek/ui/core/routing/Target";
import type { TargetOptions, VariantOperation } from "vek/ui/core/routing/types";
import type Views from "vek/ui/core/routing/Views";
import MessagePage from "../MessagePage";
import asyncVariant from "./async/Target";
import syncVariant from "./sync/Target";
import type TargetHandler from "./TargetHandler";
import type { Navigation } from "./TargetHandler";

interface Target extends Declared<typeof Target> {
  _oTargetHandler: TargetHandler;
  _super: { _place: VariantOperation };
}

/** A target that reports its view to the target handler. Further options: `transition`, `transitionParameters`,
 * `viewLevel`, `preservePageInSplitContainer`. */
const Target = defineClass("vek.m.routing.Target").extends(
  CoreTarget,
  {},
  {
    constructor: function (
      this: Target,
      options: TargetOptions,
      views: Views,
      parent: CoreTarget | undefined,
      handler: TargetHandler,
    ) {
      CoreTarget.call(this, options, views, parent);
      this._oTargetHandler = handler;
      // Must be stored before the variant is assigned. Taken afterwards, it would hold the variant
      // itself, which would then call itself without end.
      this._super = { _place: this._place };
      Object.assign(this, this._bAsync ? asyncVariant : syncVariant);
    },

    /** A page of its own, with a way back: in a tablet's app there is no other. */
    _createFailureNote(error: unknown): Control {
      const [fault, advice] = tellViewFailure(error);
      // Without a previous hash, as when the app was opened at this very address, the page has
      // neither header nor back button.
      const hasWayBack = History.getInstance().getPreviousHash() !== undefined;
      return new MessagePage({
        showHeader: hasWayBack,
        showNavButton: hasWayBack,
        navButtonPress: goBack,
        icon: "vek-icon://message-error",
      })
        .setText(fault)
        .setDescription(advice ?? "");
    },

    _insertFailureNote(control: ManagedObject, error: unknown): void {
      CoreTarget.prototype._insertFailureNote.call(this, control, error);
      // The core method comes first, as the note it leaves in _oFailureNote is the view to be
      // queued here.
      this._addNavigation(this._oFailureNote, control, undefined);
      const { viewLevel, name } = this._oOptions as TargetOptions & { viewLevel?: number };
      this._oTargetHandler.navigate({ viewLevel, navigationIdentifier: name });
    },

    _addNavigation(view: Navigation["view"], targetControl: Navigation["targetControl"], eventData: unknown): void {
      const { name, transition, transitionParameters, preservePageInSplitContainer } = this._oOptions as TargetOptions &
        Navigation;
      // The name lets the handler tell the target that was asked for from others placed along with
      // it.
      this._oTargetHandler.addNavigation({
        navigationIdentifier: name,
        transition,
        transitionParameters,
        eventData,
        targetControl,
        view,
        preservePageInSplitContainer,
      });
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.routing.Target": Target;
  }
}

export default Target;
