import defineClass, { type Declared } from "vek/ui/base/defineClass";
import BaseObject from "vek/ui/base/Object";
import act from "vek.util.act";
import events from "vek.util.events";
import rootLog from "vek.util.log";
import media from "../device/media";
import type Control from "./Control";
import printing from "./printing";

interface Size {
  width: number;
  height: number;
}

export interface ResizeEvent {
  type: "resize";
  target: HTMLElement;
  currentTarget: HTMLElement;
  size: Size;
  oldSize: Size;
  control: Control | null;
}

type Handler = (event: ResizeEvent) => unknown;

interface Listener {
  sId: string;
  oDomRef: HTMLElement | null;
  oControl: Control | null;
  fHandler: Handler;
  iWidth: number;
  iHeight: number;
  /** Its size went on changing for as long as it was told of it. */
  bRestless: boolean;
  dbg: string;
}

interface Change {
  listener: Listener;
  target: HTMLElement;
  size: Size;
}

interface Timer {
  attachIntervalTimer(tick: () => void, listener: object): unknown;
  detachIntervalTimer(tick: () => void, listener: object): unknown;
}

interface ResizeHandler extends Declared<typeof handlerClass> {
  oCore: Timer;
  aResizeListeners: Listener[];
  bRegistered: boolean;
  iIdCounter: number;
  oObserver: ResizeObserver;
  iFrame: number;
  fDestroyHandler: (event: PageTransitionEvent) => void;
  fEndPrinting: () => void;
}

/** How often listeners may change sizes again before one frame. */
const MOST_ROUNDS = 10;

const log = rootLog.getLogger("vek.ui.core.ResizeHandler", rootLog.Level.ERROR);

/** The one that the Core has made. */
let current: ResizeHandler | undefined;

const handlerClass = defineClass("vek.ui.core.ResizeHandler").extends(
  BaseObject,
  {},
  {
    constructor: function (this: ResizeHandler, core: Timer) {
      BaseObject.call(this);
      current = this;
      this.oCore = core;
      this.aResizeListeners = [];
      this.bRegistered = false;
      this.iIdCounter = 0;
      // A page that the browser keeps for the back button lives on.
      this.fDestroyHandler = (event) => event.persisted || this.destroy();
      window.addEventListener("pagehide", this.fDestroyHandler);
      act.attachActivate(this._startPolling, this);
      this.oObserver = new ResizeObserver(() => this._onObserved());
      this.iFrame = 0;
      this.fEndPrinting = printing.join(() => {
        for (let round = 0; round < MOST_ROUNDS && this.checkSizes(); ) round++;
      });
    },

    attachListener(target: Control | Element, handler: Handler): string {
      const oControl = target && "getDomRef" in target ? target : null;
      const node = oControl ? oControl.getDomRef() : (target as HTMLElement | null);
      const sId = `rs-${Date.now()}-${this.iIdCounter++}`;
      const dbg = oControl ? `Control ${oControl.getId()}` : node?.id || String(node);
      const size = { iWidth: node?.offsetWidth ?? 0, iHeight: node?.offsetHeight ?? 0 };
      const oDomRef = oControl ? null : node;
      this.aResizeListeners.push({ sId, oDomRef, oControl, fHandler: handler, ...size, bRestless: false, dbg });
      log.debug(`registered ${dbg}`);
      if (node) observe(this.oObserver, node);
      this._startPolling();
      return sId;
    },

    detachListener(id: string): void {
      const index = this.aResizeListeners.findIndex(({ sId }) => sId === id);
      if (index < 0) return;
      this.aResizeListeners.splice(index, 1);
      log.debug(`deregistered ${id}`);
      if (this.aResizeListeners.length > 0) return;
      this._stopPolling();
      this.oObserver.disconnect();
    },

    /** @returns Whether a size has changed. */
    checkSizes(): boolean {
      log.debug("checkSizes:");
      const changed = this._check(this.aResizeListeners);
      for (const listener of this.aResizeListeners) listener.bRestless &&= changed.includes(listener);
      ResizeHandler._keepActive = ResizeHandler._keepActive === true;
      if (!act.isActive() && !ResizeHandler._keepActive) this._stopPolling();
      return changed.length > 0;
    },

    /** @returns Those whose size has changed. */
    _check(listeners: Listener[]): Listener[] {
      media._refresh();
      // All sizes are read before the first handler changes anything: each later look would have the page laid out anew.
      const changes = listeners.flatMap((listener) => findChange(listener) ?? []);
      return changes.flatMap((change) => {
        // A handler may take itself or others off the list, or have them drawn anew.
        if (!this.aResizeListeners.includes(change.listener) || !change.target.isConnected) return [];
        tell(change);
        return change.listener;
      });
    },

    /**
     * Lets the listeners fit their controls, also to what other listeners change, and draws that. What never comes to
     * rest is left to the timer, so that it doesn't keep the page busy. @returns Whether a size had changed.
     */
    _settle(): boolean {
      let changed: Listener[] = [];
      for (let round = 0; round < MOST_ROUNDS; round++) {
        // What has been laid out for the paper stays so until that is printed.
        const calm = printing.isOnPaper ? [] : this.aResizeListeners.filter(({ bRestless }) => !bRestless);
        changed = this._check(calm);
        if (changed.length === 0) return round > 0;
        vek.ui.getCore().applyChanges();
      }
      for (const listener of changed) listener.bRestless = true;
      return true;
    },

    _poll(): void {
      if (!printing.isOnPaper) this.checkSizes();
    },

    /** For sizes that the browser has found changed. It calls it an error if they change again in the same frame. */
    _onObserved(): void {
      if (!this._settle()) return;
      this.oObserver.disconnect();
      this._settleNextFrame();
    },

    /** That is, before the browser looks at the sizes. */
    _settleNextFrame(): void {
      cancelAnimationFrame(this.iFrame);
      this.iFrame = requestAnimationFrame(() => {
        this._settle();
        for (const listener of this.aResizeListeners) {
          const node = nodeOf(listener);
          if (node) observe(this.oObserver, node);
        }
      });
    },

    _startPolling(): void {
      if (this.bRegistered || this.aResizeListeners.length === 0) return;
      this.bRegistered = true;
      this.oCore.attachIntervalTimer(this._poll, this);
    },

    _stopPolling(): void {
      if (!this.bRegistered) return;
      this.bRegistered = false;
      this.oCore.detachIntervalTimer(this._poll, this);
    },

    destroy(): void {
      act.detachActivate(this._startPolling, this);
      cancelAnimationFrame(this.iFrame);
      this.oObserver.disconnect();
      this.fEndPrinting();
      window.removeEventListener("pagehide", this.fDestroyHandler);
      if (current === this) current = undefined;
      this.aResizeListeners = [];
      this._stopPolling();
    },
  },
);

/**
 * Tells when the size of a control or a node has changed: before the next paint where the browser observes sizes, and
 * else, as for inline nodes, on the Core's timer while the user is active.
 */
const ResizeHandler = Object.assign(handlerClass, {
  /** Keeps looking while the user is not active. */
  _keepActive: false as boolean,

  /** @returns The id for `deregister`; null before the Core has started. */
  register: (target: Control | Element, handler: Handler): string | null =>
    current?.attachListener(target, handler) ?? null,

  /** A drawing can have given controls their first node, or another one. */
  _afterDrawing(): void {
    if (current?.aResizeListeners.length) current._settleNextFrame();
  },

  deregister(id?: string | null): void {
    if (id) current?.detachListener(id);
  },

  deregisterAllForControl(controlId: string): void {
    const listeners = current?.aResizeListeners.filter(({ oControl }) => oControl?.sId === controlId) ?? [];
    for (const { sId } of listeners) current?.detachListener(sId);
  },
});

const nodeOf = ({ oControl, oDomRef }: Listener): HTMLElement | null => (oControl ? oControl.getDomRef() : oDomRef);

const observe = (observer: ResizeObserver, node: HTMLElement): void => observer.observe(node, { box: "border-box" });

function findChange(listener: Listener): Change | undefined {
  const target = nodeOf(listener);
  if (!target?.isConnected) return undefined;
  const size = { width: target.offsetWidth ?? 0, height: target.offsetHeight ?? 0 };
  const isSame = size.width === listener.iWidth && size.height === listener.iHeight;
  return isSame ? undefined : { listener, target, size };
}

function tell({ listener, target, size }: Change): void {
  const oldSize = { width: listener.iWidth, height: listener.iHeight };
  listener.iWidth = size.width;
  listener.iHeight = size.height;
  log.debug(
    `resize detected for '${listener.dbg}': ${oldSize.width}x${oldSize.height} -> ${size.width}x${size.height}`,
  );
  const members = { target, currentTarget: target, size, oldSize, control: listener.oControl };
  try {
    listener.fHandler(events.createEvent("resize", members) as unknown as ResizeEvent);
  } catch (error) {
    // The other listeners don't depend on this one.
    reportError(error);
  }
}

declare global {
  interface VekTypes {
    "vek.ui.core.ResizeHandler": ResizeHandler;
  }
}

export default ResizeHandler;
