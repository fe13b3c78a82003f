import type Control from "vek/ui/core/Control";
import { onTestFinished } from "vitest";

/** Draws what has changed. */
export const draw = (): void => vek.ui.getCore().applyChanges();

/** A node in the page that goes, with its UI area and all controls in it, when the test ends. */
export function createHost(): HTMLElement {
  const host = document.body.appendChild(document.createElement("div"));
  onTestFinished(() => {
    vek.ui.getCore().getUIArea(host)?.destroy();
    host.remove();
  });
  return host;
}

/** Draws the control into the page for the rest of the test. */
export function show<Shown extends Control>(control: Shown): Shown {
  control.placeAt(createHost());
  draw();
  return control;
}

/** Destroys the object when the test ends. */
export function own<Owned extends { destroy(): void }>(object: Owned): Owned {
  onTestFinished(() => object.destroy());
  return object;
}
