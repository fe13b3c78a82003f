/*
 * Queues a view once the core has placed it, unless the result is overtaken; the first argument is
 * event data only if others follow.
 */
import type { Display } from "vek/ui/core/routing/types";
import type Target from "../Target";

export default {
  _place(this: Target, ...args: unknown[]): Promise<Display> {
    const placed: Promise<Display> = this._super._place.apply(this, args);
    return this._oTargetHandler._chainNavigation(async () => {
      const result = await placed;
      if (!result.isOvertaken) this._addNavigation(result.view, result.control, args.length > 1 ? args[0] : undefined);
      return result;
    });
  },
};
