import isolate from "vek/ui/util/isolate";
import events from "vek.util.events";
import type Control from "../Control";
import FocusHandler from "../FocusHandler";
import eventDelivery from "../input/eventDelivery";
import ResizeHandler from "../ResizeHandler";
import drawnNodes from "./drawnNodes";
import watchForModels from "./missingModels";

/** One change of the page, from the first `onBeforeRendering` to the last `onAfterRendering`. */
export default class Drawing {
  /** Children before their parents. */
  readonly written: Control[] = [];
  /** Controls whose old markup stands under a former parent. */
  readonly strayed: Control[] = [];
  readonly focus = FocusHandler.capture();

  /** What the control changes about itself meanwhile is part of this drawing, and asks for no other. */
  prepare(control: Control): void {
    control._sRenderPhase = "before";
    try {
      callHook(control, "BeforeRendering", control.onBeforeRendering);
    } finally {
      control._sRenderPhase = undefined;
      if (control._sPending) control._sPending = undefined;
    }
  }

  /** Whether a control, or somebody beside it, does something once it is drawn. */
  isAwaited(): boolean {
    return this.written.some(
      ({ aBeforeDelegates, aDelegates, onAfterRendering }) =>
        onAfterRendering !== Drawing.noHook || aBeforeDelegates.some(awaitsDrawing) || aDelegates.some(awaitsDrawing),
    );
  }

  /** Changes the page, then tells the controls. */
  commit(change: () => void): void {
    eventDelivery.silently(() => {
      for (const control of this.strayed) drawnNodes.remove(control);
      change();
    });
    try {
      for (const control of this.written) isolate(() => tellDrawn(control));
      watchForModels(this.written);
    } finally {
      FocusHandler.restore(this.focus);
      ResizeHandler._afterDrawing();
    }
  }

  /** The hooks of controls that have none of their own. */
  static noHook(_event?: unknown): void {}
}

const awaitsDrawing = ({ oDelegate }: Control["aDelegates"][number]): boolean => "onAfterRendering" in oDelegate;

function tellDrawn(control: Control): void {
  if (control.bIsDestroyed) return;
  if (control.aBindParameters.length > 0) control._bindBrowserEvents();
  callHook(control, "AfterRendering", control.onAfterRendering);
}

function callHook(control: Control, type: string, ownHook: unknown): void {
  if (ownHook === Drawing.noHook && control.aDelegates.length + control.aBeforeDelegates.length === 0) return;
  control._handleEvent(events.createEvent(type, { srcControl: control }));
}
