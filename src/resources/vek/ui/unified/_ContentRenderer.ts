/*
 * Redraws a single DOM node of a control through a render manager of its own. `render` only sets a
 * timer, and the work is done when it fires, after which the callback learns whether the node was
 * found. `destroy` ends this for good.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import type Control from "vek/ui/core/Control";
import RenderManager from "vek/ui/core/RenderManager";

/** The name of an aggregation, or a function that writes the content. */
type Content = string | ((output: RenderManager) => void);

interface _ContentRenderer extends Declared<typeof _ContentRenderer> {
  _ctrl?: Control;
  _id?: string;
  _cntnt?: Content;
  _rm?: RenderManager;
  _cb?: (wasDrawn: boolean) => void;
  _rerenderTimer?: number;
}

/** Draws one part of a control anew and leaves the rest alone. */
const _ContentRenderer = defineClass("vek.ui.unified._ContentRenderer").extends(
  BaseObject,
  {},
  {
    constructor: function (
      this: _ContentRenderer,
      control: Control,
      nodeId: string,
      content: Content,
      afterRendering: (wasDrawn: boolean) => void = () => {},
    ) {
      BaseObject.call(this);
      this._ctrl = control;
      this._id = nodeId;
      this._cntnt = content;
      this._rm = new RenderManager();
      this._cb = afterRendering;
    },

    /** Draws once for all calls of this turn of the event loop. */
    render(): void {
      const { _rm: output, _cntnt: content = "" } = this;
      // After `destroy` there is no render manager, so a late call does nothing.
      if (!output) return;
      // Three calls in a row cancel two timers and leave one drawing, with the content named by
      // the last call.
      clearTimeout(this._rerenderTimer);
      this._rerenderTimer = window.setTimeout(() => {
        this._rerenderTimer = undefined;
        // Looked up only now, since the node may have been replaced or removed since the call.
        const node = document.getElementById(this._id ?? "");
        if (node) {
          // An aggregation may yield a list, one control or null; `flat` turns these into a list,
          // a list of one and an empty list.
          if (typeof content === "function") content(output);
          else output.renderControls([this._ctrl?.getAggregation<Control[] | Control | null>(content) ?? []].flat());
          output.flush(node);
        }
        this._cb?.(node !== null);
      });
    },

    destroy(): void {
      // Without this a waiting timer would still fire on the emptied object.
      clearTimeout(this._rerenderTimer);
      this._rm?.destroy();
      this._rm = this._ctrl = this._id = this._cntnt = this._cb = this._rerenderTimer = undefined;
      BaseObject.prototype.destroy.call(this);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.unified._ContentRenderer": _ContentRenderer;
  }
}

export default _ContentRenderer;
