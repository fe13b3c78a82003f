import detectBrowser, { type BrowserHints } from "./device/detectBrowser";
import detectOs from "./device/detectOs";
import detectSystem from "./device/detectSystem";
import media from "./device/media";
import Viewport from "./device/Viewport";

export type { MediaRange } from "./device/media";

const { userAgent, standalone, maxTouchPoints } = navigator as Navigator & BrowserHints;
const os = detectOs(userAgent, maxTouchPoints);
const browser = detectBrowser(userAgent, { standalone, documentMode: (document as BrowserHints).documentMode });

const support = {
  touch: "ontouchstart" in window || navigator.maxTouchPoints > 0,
  pointer: "PointerEvent" in window,
  orientation: "onorientationchange" in window,
  matchmedia: true,
  matchmedialistener: true,
  retina: devicePixelRatio >= 2,
  websocket: "WebSocket" in window,
};

const findSystem = (simulated: boolean) =>
  detectSystem({
    ...{ userAgent, os, browser, simulated, touch: support.touch },
    screen: { width: screen.width, height: screen.height, pixelRatio: devicePixelRatio },
  });

const system = findSystem(false);
const { resize, orientation } = new Viewport({ hasKeyboard: !system.desktop, isGuarded: Boolean(os.ios) });

/** What the page runs on: browser, operating system, features, kind of device, window width and orientation. */
const Device = {
  browser,
  os,
  support,
  system,
  media,
  resize,
  orientation,

  /** Decides the kind of device anew and marks the root element; `simulated` counts like touch support. */
  _update(simulated = false): void {
    Object.assign(system, findSystem(simulated));
    for (const type of Object.values(system.SYSTEMTYPE)) {
      document.documentElement.classList.toggle(`vek-${type}`, system[type]);
    }
  },
};

Device._update();
for (const name of Object.values(media.RANGESETS)) media.initRangeSet(name);

declare global {
  interface VekUi {
    Device: typeof Device;
  }
}

export default Device;
