/*
 * Builds targets around one shared handler and turns a display into a move of the containers.
 * Displayed targets queue their views there; _navigate then passes on the level and name of the
 * target asked for, and the handler empties the queue.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type CoreTarget from "vek/ui/core/routing/Target";
import CoreTargets from "vek/ui/core/routing/Targets";
import type { TargetOptions, VariantOperation } from "vek/ui/core/routing/types";
import asyncVariant from "./async/Targets";
import syncVariant from "./sync/Targets";
import Target from "./Target";
import TargetHandler from "./TargetHandler";

interface Targets extends Declared<typeof Targets> {
  _oTargetHandler: TargetHandler;
  _oLastDisplayedTarget?: CoreTarget;
  _super: Record<"display" | "_displaySingleTarget", VariantOperation>;
}

/** Targets whose display makes the navigation containers move. */
const Targets = defineClass("vek.m.routing.Targets").extends(
  CoreTargets,
  {},
  {
    _prepare(): void {
      this._oTargetHandler = new TargetHandler();
      // Keeps the core's methods before the variant covers them on this object; later, _super
      // would lead back to the variant.
      this._super = { display: this.display, _displaySingleTarget: this._displaySingleTarget };
      Object.assign(this, this._bAsync ? asyncVariant : syncVariant);
    },

    getTargetHandler(): TargetHandler {
      return this._oTargetHandler;
    },

    _constructTarget(options: TargetOptions): CoreTarget {
      return new Target(options, this._oViews, undefined, this._oTargetHandler);
    },

    /** A target without a level has that of its parent. */
    _getViewLevel(target?: CoreTarget): number | undefined {
      // A level of 0 counts as given. If no ancestor has one either, the result is undefined and
      // the browser's history decides the direction.
      return target && ((target._oOptions.viewLevel as number | undefined) ?? this._getViewLevel(target._oParent));
    },

    _navigate(target?: CoreTarget): void {
      // The router passes its route's target, while display relies on the one recorded.
      const last = target ?? this._oLastDisplayedTarget;
      this._oTargetHandler.navigate({
        viewLevel: this._getViewLevel(last),
        navigationIdentifier: last?._oOptions.name,
      });
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.routing.Targets": Targets;
  }
}

export default Targets;
