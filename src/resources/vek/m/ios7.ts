import defineClass, { type Declared } from "vek/ui/base/defineClass";
import EventProvider from "vek/ui/base/EventProvider";
import intervalTimer from "vek/ui/core/intervalTimer";
import Device from "vek/ui/Device";

interface Ios7 extends Declared<typeof Ios7> {
  _oListening: AbortController;
  _bPolling?: boolean;
  /** The field that has the focus. */
  _oInput?: HTMLElement;
  /** Set once the bar has been reported in the present orientation. */
  _iBarHeight?: number;
  _iInnerHeight?: number;
}

const isInput = (node: unknown): node is HTMLElement =>
  node instanceof HTMLElement && node.matches("input, textarea, select");
const isLandscape = () => Math.abs(window.orientation) === 90;
const measureBar = () => outerHeight - innerHeight;

/** On Safari of iOS 7, reports the navigation bar that covers the page in landscape, and the on-screen keyboard. */
const Ios7 = defineClass("vek.m._Ios7").extends(
  EventProvider,
  {},
  {
    constructor: function (this: Ios7) {
      EventProvider.call(this);
      this._oListening = new AbortController();
      if (!Device.os.ios || Math.floor(Device.os.version) !== 7 || Device.browser.name !== "sf") return;
      const options = { capture: true, signal: this._oListening.signal };
      this._setPolling(isLandscape());
      Device.orientation.attachHandler(this._onOrientationChange, this);
      document.addEventListener("focusin", (event) => this._onFocusin(event), options);
      document.addEventListener("focusout", (event) => this._onFocusout(event), options);
    },

    getNavigationBarHeight(): number {
      return this._iBarHeight ?? 0;
    },

    _setPolling(wanted: boolean): void {
      if (!Device.system.phone || wanted === Boolean(this._bPolling)) return;
      this._bPolling = wanted;
      intervalTimer[wanted ? "addListener" : "removeListener"](this._detectNavigationBar, this);
    },

    /** The bar slides in, so its height counts only once the window has kept its own for two ticks. */
    _detectNavigationBar(): void {
      const barHeight = measureBar();
      if (barHeight === 0 || this._oInput || this._iBarHeight) {
        this._iInnerHeight = undefined;
      } else if (this._iInnerHeight !== innerHeight) {
        this._iInnerHeight = innerHeight;
      } else {
        scrollTo(0, 0);
        if (measureBar() !== barHeight) return;
        this._iBarHeight = barHeight;
        this.fireEvent("navigationBarShownInLandscape", { barHeight });
        this._setPolling(false);
        this._iInnerHeight = undefined;
      }
    },

    _onFocusin({ target }: FocusEvent): void {
      if (!isInput(target)) return;
      this._oInput = target;
      this._setPolling(false);
      this.fireEvent("inputOpened");
    },

    _onFocusout({ target, relatedTarget }: FocusEvent): void {
      if (!isInput(target) || (isInput(relatedTarget) && !relatedTarget.matches("[readonly], [disabled]"))) return;
      scrollTo(0, 0);
      this._setPolling(isLandscape());
      this._oInput = undefined;
      this.fireEvent("inputClosed");
    },

    _onOrientationChange({ landscape }: { landscape: boolean }): void {
      scrollTo(0, 0);
      this._iBarHeight = undefined;
      if (this._oInput) this._oInput.blur();
      else this._setPolling(landscape);
    },

    destroy(): void {
      EventProvider.prototype.destroy.call(this);
      this._setPolling(false);
      this._oListening.abort();
      Device.orientation.detachHandler(this._onOrientationChange, this);
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m._Ios7": Ios7;
  }
}

export default new Ios7();
