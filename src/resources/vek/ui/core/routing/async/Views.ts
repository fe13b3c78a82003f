import type View from "../../mvc/View";
import type { ViewOptions } from "../types";
import type Views from "../Views";

export default {
  _getViewWithGlobalId(this: Views, options?: ViewOptions): View {
    if (options) options.async ??= true;
    return this._obtain(options, (view) =>
      view.loaded().then(
        () => this.fireCreated({ view, viewOptions: options }),
        // Whoever asked for the view hears of the failure. The next one to ask tries again.
        () => this._forget(view),
      ),
    );
  },
};
