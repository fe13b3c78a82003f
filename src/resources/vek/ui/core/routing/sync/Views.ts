/*
 * Reports a newly made view at once, without waiting for it to load; one from the cache is not
 * reported again.
 */
import type View from "../../mvc/View";
import type { ViewOptions } from "../types";
import type Views from "../Views";

export default {
  _getViewWithGlobalId(this: Views, options?: ViewOptions): View {
    return this._obtain(options, (view) => this.fireCreated({ view, viewOptions: options }));
  },
};
