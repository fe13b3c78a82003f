import type Control from "vek/ui/core/Control";

type Action = Control & { _bInternalVisible?: boolean };

/** Lets the header hide an action without touching `visible`, which is the app's. */
export default {
  _getInternalVisible(): boolean {
    const action = this as unknown as Action;
    return action._bInternalVisible ?? action.getVisible();
  },

  _setInternalVisible(visible: boolean, invalidate?: boolean): void {
    const action = this as unknown as Action;
    if (invalidate && visible !== action._bInternalVisible) action.invalidate();
    action._bInternalVisible = visible;
    action.toggleStyleClass("vekUiHidden", !visible);
  },
};
