/*
 * Shows how far the user has come in a row of steps and lets the user return to the steps already
 * reached. Two counters drive it, the current step and the furthest one; when they change,
 * _showProgress writes them as attributes to the elements collected after the last rendering, so
 * nothing is drawn again. _updateOpenSteps works out from the width which steps are open. ontap
 * reads that choice back from the attributes: an open step is entered, while a closed one brings
 * up a sheet listing its end of the row.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import ItemNavigation from "vek/ui/core/delegate/ItemNavigation";
import setAttribute from "vek/ui/core/util/setAttribute";
import type { ControlEvent } from "vek.util.events";
import ActionSheet from "./ActionSheet";
import Button from "./Button";
import getText from "./helpers/getText";

/**
 * The index counts from 0, unlike the step numbers in the events.
 */
type OnEnter = (event: ControlEvent, index: number) => void;

interface WizardProgressNavigator extends Declared<typeof navigatorClass> {
  /** Counted from 1, like the active step: the furthest that has been reached. */
  _currentStep: number;
  /**
   * The methods here keep it at or above _currentStep. It also serves as the number of anchors
   * that can be entered.
   */
  _activeStep: number;
  _cachedSteps: HTMLElement[];
  _anchorNavigation: ItemNavigation;
  _onEnter?: OnEnter;
}

/** The pixels that an open step needs. */
const CONSTANTS = { MIN_STEP_WIDTH_WITH_TITLE: 200, MIN_STEP_WIDTH_NO_TITLE: 64 };
const CLASSES = { STEP: "vekMWizardProgressNavStep", ANCHOR: "vekMWizardProgressNavAnchor" };
const ATTRIBUTES = {
  ACTIVE_STEP: "data-vek-ui-wpn-step-active",
  CURRENT_STEP: "data-vek-ui-wpn-step-current",
  OPEN_STEP: "data-vek-ui-wpn-step-open",
  OPEN_STEP_PREV: "data-vek-ui-wpn-step-open-prev",
  OPEN_STEP_NEXT: "data-vek-ui-wpn-step-open-next",
};

/**
 * Relies on the renderer putting the anchor first in the list item.
 */
const anchorOf = (step: HTMLElement) => step.firstElementChild as HTMLElement;

const navigatorClass = defineClass("vek.m.WizardProgressNavigator").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      stepCount: { type: "int", defaultValue: 3 },
      stepTitles: { type: "string[]", defaultValue: [] },
      stepIcons: { type: "string[]", defaultValue: [] },
      /** Shows that more steps may follow. */
      varyingStepCount: { type: "boolean", defaultValue: false },
    },
    aggregations: { _actionSheet: { type: "vek.m.ActionSheet", multiple: false, visibility: "hidden" } },
    events: {
      stepChanged: { parameters: { previous: { type: "int" }, current: { type: "int" } } },
      stepActivated: { parameters: { index: { type: "int" } } },
    },
  },
  {
    // _updateOpenSteps reads _currentStep and _cachedSteps, so both are set before the size is
    // watched.
    init() {
      this._currentStep = this._activeStep = 1;
      this._cachedSteps = [];
      this._createAnchorNavigation();
      this._watchSize(() => this._updateOpenSteps());
    },

    _createAnchorNavigation(): void {
      this._anchorNavigation = new ItemNavigation().setCycling(false);
      this.addDelegate(this._anchorNavigation);
    },

    _setOnEnter(callback: OnEnter): void {
      this._onEnter = callback;
    },

    getCurrentStep(): number {
      return this._currentStep;
    },

    getProgress(): number {
      return this._activeStep;
    },

    // The renderer does not write the progress attributes, so they are set again on the elements
    // just drawn.
    onAfterRendering() {
      this._cachedSteps = this.$().find(`.${CLASSES.STEP}`).toArray();
      this._showProgress();
    },

    /** Opens the step after the furthest one. */
    nextStep(): void {
      // Raising _activeStep first makes it differ from _currentStep, so _updateCurrentStep does
      // not return early.
      this._activeStep++;
      this._updateCurrentStep(this._activeStep);
      this.fireStepActivated({ index: this._activeStep });
    },

    // Neither counter is ever raised here. With 5 reached and 4 current, discardProgress(3) makes
    // both 3; with 2 current, the user stays on 2. No event is fired.
    discardProgress(number: number): void {
      this._activeStep = Math.min(number, this._activeStep);
      this._currentStep = Math.min(number, this._currentStep);
      this._showProgress();
    },

    _updateCurrentStep(number: number): void {
      if (number === this._currentStep) return;
      this._currentStep = number;
      this._showProgress();
    },

    _showProgress(): void {
      const anchors = this._cachedSteps.map(anchorOf);
      for (const [index, step] of this._cachedSteps.entries()) {
        const [isActive, isCurrent] = [index < this._activeStep, index + 1 === this._currentStep];
        const anchor = anchors[index];
        step.setAttribute(ATTRIBUTES.ACTIVE_STEP, String(isActive));
        step.setAttribute(ATTRIBUTES.CURRENT_STEP, String(isCurrent));
        setAttribute(anchor, "aria-disabled", !isActive && "true");
        setAttribute(anchor, "aria-current", isCurrent && "step");
        anchor.setAttribute("aria-label", `${getText("WIZARD_STEP")} ${index + 1} ${anchor.title}`.trim());
      }
      // The navigation gets the reached anchors alone, so the keys do not lead to later steps. Its
      // index counts from 0, hence the subtraction.
      this._anchorNavigation
        .setRootDomRef(this.getDomRef())
        .setItemDomRefs(anchors.slice(0, this._activeStep))
        .setSelectedIndex(this._currentStep - 1);
      this._updateOpenSteps();
    },

    /** As many steps as fit stay open, around the current one and rather after it than before. */
    _updateOpenSteps(): void {
      const steps = this._cachedSteps;
      const hasTitles = this.getStepTitles().some(Boolean);
      const least = hasTitles ? CONSTANTS.MIN_STEP_WIDTH_WITH_TITLE : CONSTANTS.MIN_STEP_WIDTH_NO_TITLE;
      // At least one step is counted even without an element or a width, but not more than exist.
      // With titles, 900 pixels give floor(900 / 200) = 4.
      const count = Math.min(Math.max(Math.floor((this.getDomRef()?.offsetWidth ?? 0) / least), 1), steps.length);
      // With 10 steps, 4 of them open and step 5 current, first is 4 - 1 = 3: steps 4 to 7 are
      // open, one before and two after. The limits keep the window inside the row, so at step 10
      // first is 6 and not 8.
      const first = Math.min(Math.max(this._currentStep - 1 - Math.floor((count - 1) / 2), 0), steps.length - count);
      for (const [index, step] of steps.entries()) {
        step.setAttribute(ATTRIBUTES.OPEN_STEP, String(index >= first && index < first + count));
        step.setAttribute(ATTRIBUTES.OPEN_STEP_PREV, String(index === first - 1));
        step.setAttribute(ATTRIBUTES.OPEN_STEP_NEXT, String(index === first + count));
      }
    },

    // Gives -1 for a target outside the steps. Elements nested in a step count as that step.
    _indexAt({ target }: ControlEvent): number {
      return this._cachedSteps.findIndex((step) => step.contains(target));
    },

    ontap(event: ControlEvent) {
      const steps = this._cachedSteps;
      const index = this._indexAt(event);
      if (index < 0) return;
      if (steps[index].getAttribute(ATTRIBUTES.OPEN_STEP) === "true") {
        // A tap inside an open step but beside its anchor does nothing.
        if (anchorOf(steps[index]).contains(event.target)) this._moveToStep(index + 1);
        return;
      }
      // The current step is among the open ones, so a closed step with an index below this number
      // lies before it.
      const isAtStart = index < this._currentStep;
      const edge = isAtStart ? ATTRIBUTES.OPEN_STEP_PREV : ATTRIBUTES.OPEN_STEP_NEXT;
      this._showActionSheet(steps.find((step) => step.getAttribute(edge) === "true") as HTMLElement, isAtStart);
    },

    // For the third step, _moveToStep gets the number 3 and the callback the index 2. A step not
    // yet reached keeps the event's default action.
    onvekselect(event: ControlEvent) {
      const index = this._indexAt(event);
      if (index < 0 || index >= this._activeStep) return;
      event.preventDefault();
      this._moveToStep(index + 1);
      this._onEnter?.(event, index);
    },

    // Choosing the current step again changes nothing but still fires the event, with previous
    // equal to current.
    _moveToStep(current: number): void {
      if (current > this._activeStep) return;
      const previous = this._currentStep;
      this._updateCurrentStep(current);
      this.fireStepChanged({ previous, current });
    },

    /** Lists the closed steps at one end. @param element The one of them that is next to the open steps. */
    _showActionSheet(element: HTMLElement, isAtStart: boolean): void {
      const sheet = this.getAggregation<ActionSheet | null>("_actionSheet") ?? new ActionSheet();
      // The sheet is reused, so its old buttons must go first or the entries would pile up with
      // each opening.
      this.setAggregation("_actionSheet", sheet.destroyButtons(), true);
      const edge = this._cachedSteps.findIndex((step) => step.contains(element));
      for (const [index, step] of this._cachedSteps.entries()) {
        // With steps 4 to 7 of 10 open, the edge at the start is index 2 and steps 1 to 3 are
        // listed; at the other end it is index 7 and steps 8 to 10 are.
        if (isAtStart ? index > edge : index < edge) continue;
        const [icon, { title }] = [this.getStepIcons()[index], anchorOf(step)];
        const enabled = index < this._activeStep;
        const button = new Button({ width: "200px", enabled, press: () => this._moveToStep(index + 1) });
        sheet.addButton(button.setIcon(icon).setText(icon ? title : `${index + 1}. ${title}`));
      }
      sheet.openBy(element);
    },

    // The navigation is a delegate and not an aggregation, so it is destroyed here explicitly.
    exit() {
      this._anchorNavigation.destroy();
    },
  },
);

/** The row of a wizard's steps. Those that do not fit are stacked at its ends. */
const WizardProgressNavigator = Object.assign(navigatorClass, { CONSTANTS, CLASSES, ATTRIBUTES });

declare global {
  interface VekTypes {
    "vek.m.WizardProgressNavigator": WizardProgressNavigator;
  }
}

export default WizardProgressNavigator;
