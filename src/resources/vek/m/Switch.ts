import bindingFaults from "vek/ui/base/bindingFaults";
import choices from "vek/ui/base/choices";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Configuration from "vek/ui/core/Configuration";
import Control, { type AccessibilityInfo } from "vek/ui/core/Control";
import EnabledPropagator from "vek/ui/core/EnabledPropagator";
import Parameters from "vek/ui/core/theming/Parameters";
import type { ControlEvent } from "vek.util.events";
import getText from "./helpers/getText";
import touch from "./helpers/touch";
import ValueTouch from "./helpers/ValueTouch";
import "./library";

interface Switch extends Declared<typeof switchClass> {
  _sOn: string;
  _sOff: string;
  _iActiveTouchId?: number;
  /** What a release would set after a drag. */
  _bTempState: boolean;
  _iStartPressPosX: number;
  _iPosition: number;
  _oTouch: ValueTouch;
  /** Whether the tap that comes next belongs to a press that has been dealt with. */
  _bPressed: boolean;
  /** Ends the user's last action once the handle has arrived. */
  _fnFinish?: () => void;
}

const TAP_DELAY = 400;

const parameter = (name: string) => Number(Parameters.get(`vekMSwitch-${name}`)) || 0;

const switchClass = defineClass("vek.m.Switch").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      state: { type: "boolean", defaultValue: false },
      customTextOn: { type: "string", defaultValue: "" },
      customTextOff: { type: "string", defaultValue: "" },
      enabled: { type: "boolean", defaultValue: true },
      name: { type: "string", defaultValue: "" },
      type: { type: "vek.m.SwitchType", defaultValue: "Default" },
    },
    associations: { ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" } },
    events: { change: { parameters: { state: { type: "boolean" } } } },
  },
  {
    aTextSettings: ["state"] as readonly string[],

    onBeforeRendering() {
      this._sOn = this.getCustomTextOn() || getText("SWITCH_ON");
      this._sOff = this.getCustomTextOff() || getText("SWITCH_OFF");
    },

    setState<This>(this: This, state?: boolean | null): This {
      const control = (this as Switch).setProperty("state", state, true);
      control._setDomState(control.getState());
      return this;
    },

    _enter(state: boolean): boolean {
      this.setState(state);
      bindingFaults.tellOfLostEntry(this, "state");
      return this.getState();
    },

    _setDomState(state: boolean): void {
      const track = this.getDomRef("switch");
      if (!track) return;
      const value = state ? this._sOn : this._sOff;
      const input = this.getDomRef("input");
      if (input) Object.assign(input, { checked: state, defaultChecked: state, value });
      this.getDomRef("handle")?.setAttribute("data-vek-ui-swt", value);
      this.getDomRef()?.setAttribute("aria-checked", String(state));
      track.classList.toggle("vekMSwtOn", state);
      track.classList.toggle("vekMSwtOff", !state);
      if (Configuration.current.getAnimation()) track.classList.add("vekMSwtTrans");
      this.getDomRef("inner")?.removeAttribute("style");
    },

    ontouchstart(event: ControlEvent) {
      event.setMarked();
      if (!this._takes(event) || touch.countContained(event.touches, this.getId()) > 1) return;
      this._fnFinish?.();
      const [{ identifier, pageX }] = Array.from(event.targetTouches);
      this._iActiveTouchId = identifier;
      this._bTempState = this.getState();
      this._iStartPressPosX = pageX;
      this._iPosition = this.getDomRef("inner")?.offsetLeft ?? 0;
      this._oTouch = new ValueTouch(event);
      this._bPressed = true;
      choices.begin(this);
      this.lifetime.cancel("tap");
      if (!this._oTouch.isFinger) this.lifetime.start("focus", 0, () => this.focus());
      this.$("switch").addClass("vekMSwtPressed").removeClass("vekMSwtTrans");
    },

    ontouchmove(event: ControlEvent) {
      event.setMarked();
      const point = this._findOwnTouch(event);
      if (!point || !this._oTouch.follow(event)) return;
      const distance = point.pageX - this._iStartPressPosX;
      this._slide((this._iPosition + distance) * (Configuration.current.getRTL() ? -1 : 1));
    },

    _slide(position: number): void {
      const bounded = Math.min(Math.max(position, Switch._OFFPOSITION), Switch._ONPOSITION);
      this.getDomRef("inner")?.style.setProperty("inset-inline-start", `${bounded}px`);
      this._bTempState = Switch._ONPOSITION - bounded < Switch._SWAPPOINT;
    },

    /** The model hears of the new state at once, not after the handle has arrived. A press ends without one. */
    _leave(): void {
      this._fnFinish?.();
      this._endTouch();
    },

    _endTouch(): void {
      if (this._iActiveTouchId === undefined) return;
      this._iActiveTouchId = undefined;
      this.$("switch").removeClass("vekMSwtPressed");
      this._setDomState(this.getState());
    },

    ontouchend: release,
    ontouchcancel: release,

    /** Screen readers and scripts click without pressing. */
    ontap(event: ControlEvent) {
      event.setMarked();
      if (!this._bPressed) this.onvekselect(event);
      this._bPressed = false;
    },

    onvekselect(event: ControlEvent) {
      if (!this.getEnabled()) return;
      event.setMarked();
      event.preventDefault();
      this._fnFinish?.();
      const state = this._enter(!this.getState());
      this._afterTransition(() => this.fireChange({ state }));
    },

    _takes(event: ControlEvent): boolean {
      return this.getEnabled() && !event.button;
    },

    _findOwnTouch(event: ControlEvent) {
      const id = this._iActiveTouchId;
      return id !== undefined && this._takes(event) ? touch.find(event.changedTouches, id) : undefined;
    },

    _afterTransition(finish: () => void): void {
      choices.begin(this);
      this._fnFinish = () => {
        this.lifetime.cancel("transition");
        this._fnFinish = undefined;
        finish();
      };
      this.lifetime.start("transition", Switch._TRANSITIONTIME, this._fnFinish);
    },

    getInvisibleElementId(): string {
      return `${this.getId()}-invisible`;
    },

    /** A key of the library's texts, or the app's own text. */
    getInvisibleElementText(): string {
      return this.getType() === "AcceptReject" ? "SWITCH_ARIA_ACCEPT" : this.getCustomTextOn() || "SWITCH_ON";
    },

    getAccessibilityInfo(): AccessibilityInfo {
      const description = `${getText("ACC_CTR_STATE_CHECKED")} ${getText(this.getInvisibleElementText())}`.trim();
      return {
        role: "checkbox",
        type: getText("ACC_CTR_TYPE_CHECKBOX"),
        description: this.getState() ? description : "",
        focusable: this.getEnabled(),
        enabled: this.getEnabled(),
      };
    },
  },
);

function release(this: object, event: ControlEvent): void {
  const control = this as Switch;
  event.setMarked();
  if (!control._findOwnTouch(event)) return;
  const { isDrag, isFinger } = control._oTouch;
  const isChoice = control._oTouch.isChoice(event);
  // A drag may end without a tap. Where there is one, it comes at once.
  if (isDrag || !isChoice) control.lifetime.start("tap", TAP_DELAY, () => (control._bPressed = false));
  if (!isChoice) {
    control._endTouch();
    choices.takeBack(control);
    return;
  }
  const state = isDrag ? control._bTempState : !control.getState();
  control._endTouch();
  if (isFinger) control.focus();
  control._setDomState(state);
  control._afterTransition(() => {
    const former = control.getState();
    if (control._enter(state) !== former) control.fireChange({ state });
  });
}

EnabledPropagator.call(switchClass.prototype);

/** Read when they are needed: the class may be loaded before its theme. */
const themeConstants = {
  get _TRANSITIONTIME(): number {
    return parameter("TRANSITIONTIME");
  },
  get _ONPOSITION(): number {
    return parameter("ONPOSITION");
  },
  get _OFFPOSITION(): number {
    return parameter("OFFPOSITION");
  },
  get _SWAPPOINT(): number {
    return Math.abs(this._ONPOSITION - this._OFFPOSITION) / 2;
  },
};

/** Turns something on or off: by a tap, by dragging its handle, or by a key. */
const Switch = Object.defineProperties(
  switchClass,
  Object.getOwnPropertyDescriptors(themeConstants),
) as typeof switchClass & typeof themeConstants;

declare global {
  interface VekTypes {
    "vek.m.Switch": Switch;
  }
}

export default Switch;
