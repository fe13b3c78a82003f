import type Control from "vek/ui/core/Control";
import "vek/ui/core/mvc/JSView";
import Screen, { type FrameSettings } from "./Screen";

/** Defines the view "view.NAME". `build` gives the screen's own controls, from top to bottom. */
export default function defineScreen<Own extends object = object>(
  name: string,
  settings: FrameSettings,
  build: (screen: Screen<Own>) => Control[],
): void {
  vek.ui.jsview(`view.${name}`, {
    getControllerName: () => null,

    createContent() {
      const screen = new Screen<Own>(this, settings);
      return screen.frame(build(screen));
    },
  });
}
