/*
 * Shows one state at a time from a queue, each text for at least minDisplayTime unless a new
 * "Saving" cuts "Saved" short. Signals go through _show, which replaces the queue; _processQueue
 * displays the next state and starts a timer, whose _proceed takes the one after. With the default
 * 1500 ms, "Saved" signalled 300 ms after "Saving" appears 1200 ms later and stays until another
 * signal.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import script from "vek.util.script";
import getText from "./helpers/getText";
import Label from "./Label";

type State = VekTypes["vek.m.DraftIndicatorState"];

interface DraftIndicator extends Declared<typeof indicatorClass> {
  /** What waits to be shown of the newest signal. */
  aQueue: State[];
  _sShown: State;
  iDelayedCallId: ReturnType<typeof script.delayedCall> | null;
}

/**
 * Getters look the text up at each use rather than once at load.
 */
const TEXTS = {
  get Saving(): string {
    return getText("DRAFT_INDICATOR_SAVING_DRAFT");
  },
  get Saved(): string {
    return getText("DRAFT_INDICATOR_DRAFT_SAVED");
  },
  Clear: "",
};

const indicatorClass = defineClass("vek.m.DraftIndicator").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      state: { type: "vek.m.DraftIndicatorState", defaultValue: "Clear" },
      /** In milliseconds. */
      minDisplayTime: { type: "int", defaultValue: 1500 },
    },
    aggregations: { _label: { type: "vek.m.Label", multiple: false, visibility: "hidden" } },
  },
  {
    init() {
      this.aQueue = [];
      this._sShown = "Clear";
      this.iDelayedCallId = null;
    },

    _getLabel(): Label {
      if (!this.getAggregation("_label")) this.setAggregation("_label", new Label(`${this.getId()}-label`), true);
      return this.getAggregation<Label>("_label");
    },

    setState<This>(this: This, state?: State | null): This {
      const indicator = (this as DraftIndicator).setProperty("state", state);
      // The state is read back because setProperty may have turned null or undefined into the
      // default.
      if (state === "Saving") indicator.showDraftSaving();
      else indicator._show(indicator.getState());
      return this;
    },

    showDraftSaving(): void {
      // The text clears itself after its time if no newer signal replaces the queue.
      this._show("Saving", "Clear");
    },

    showDraftSaved(): void {
      this._show("Saved");
    },

    clearDraftState(): void {
      this._show("Clear");
    },

    _show(...states: State[]): void {
      this.aQueue = states;
      // Something newer is on its way, and nothing says "saved" that isn't.
      if (this._sShown === "Saved" && states[0] === "Saving") this._proceed();
      else this._processQueue();
    },

    _processQueue(): void {
      // While a timer runs nothing is taken from the queue; _proceed drops the timer and comes
      // back here.
      const state = this.iDelayedCallId || this.bIsDestroyed ? undefined : this.aQueue.shift();
      if (!state) return;
      this._sShown = state;
      this._getLabel().setText(TEXTS[state]);
      // An empty text needs no reading time, so the next state follows at once.
      if (state === "Clear") this._proceed();
      else this.iDelayedCallId = script.delayedCall(this.getMinDisplayTime(), this, this._proceed);
    },

    _proceed(): void {
      if (this.iDelayedCallId) script.clearDelayedCall(this.iDelayedCallId);
      this.iDelayedCallId = null;
      this._processQueue();
    },

    exit() {
      // Emptied first, so that _proceed only stops the timer and shows nothing more.
      this.aQueue = [];
      this._proceed();
    },
  },
);

/** Says that a draft is being saved, or has been. Each text stays long enough to be read. */
const DraftIndicator = Object.assign(indicatorClass, { _oTEXTS: TEXTS });

declare global {
  interface VekTypes {
    "vek.m.DraftIndicator": DraftIndicator;
  }
}

export default DraftIndicator;
