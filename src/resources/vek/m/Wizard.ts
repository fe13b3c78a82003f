import rememberFocus from "vek/ui/core/util/rememberFocus";
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import heldValues from "vek/ui/base/heldValues";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Control from "vek/ui/core/Control";
import ScrollEnablement from "vek/ui/core/delegate/ScrollEnablement";
import dom from "vek.util.dom";
import log from "vek.util.log";
import Button from "./Button";
import getText from "./helpers/getText";
import WizardProgressNavigator from "./WizardProgressNavigator";
import type WizardStep from "./WizardStep";

interface Wizard extends Declared<typeof wizardClass> {
  /** The steps that the user has reached, in that order. */
  _stepPath: WizardStep[];
  /** Whether each step was validated when it was first drawn. */
  _initialValidatedState: WeakMap<WizardStep, boolean>;
  _scroller: ScrollEnablement;
  _scrollLocked: boolean;
}

/** Times are in milliseconds. */
const CONSTANTS = { MINIMUM_STEPS: 3, MAXIMUM_STEPS: 8, ANIMATION_TIME: 300, LOCK_TIME: 450 };

const wizardClass = defineClass("vek.m.Wizard").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      width: { type: "vek.ui.core.CSSSize", defaultValue: "auto" },
      height: { type: "vek.ui.core.CSSSize", defaultValue: "100%" },
      showNextButton: { type: "boolean", defaultValue: true },
      finishButtonText: { type: "string" },
      /** Each step then names the one that follows it. */
      enableBranching: { type: "boolean", defaultValue: false },
    },
    defaultAggregation: "steps",
    aggregations: {
      steps: { type: "vek.m.WizardStep", singularName: "step" },
      _progressNavigator: { type: "vek.m.WizardProgressNavigator", multiple: false, visibility: "hidden" },
      _nextButton: { type: "vek.m.Button", multiple: false, visibility: "hidden" },
    },
    events: {
      /** The index is counted from 1. */
      stepActivate: { parameters: { index: { type: "int" } } },
      complete: {},
    },
  },
  {
    init() {
      const scrollContainerId = `${this.getId()}-step-container`;
      this._stepPath = [];
      this._initialValidatedState = new WeakMap();
      this._scrollLocked = false;
      this._scroller = new ScrollEnablement(this, scrollContainerId, { scrollContainerId, vertical: true });
      this._initProgressNavigator();
    },

    _initProgressNavigator(): void {
      const navigator = new WizardProgressNavigator(`${this.getId()}-progressNavigator`, {
        stepChanged: (event: VekEvent) => this._travelTo(this._stepPath[event.getParameter("current") - 1], false),
        stepActivated: (event: VekEvent) => this.fireStepActivate({ index: event.getParameter("index") }),
      });
      navigator._setOnEnter((_event, index) => {
        const hasStayed = rememberFocus();
        this.lifetime.start("focus", CONSTANTS.ANIMATION_TIME, () => hasStayed() && focusInside(this._stepPath[index]));
      });
      this.setAggregation("_progressNavigator", navigator, true);
    },

    _getProgressNavigator(): WizardProgressNavigator {
      return this.getAggregation<WizardProgressNavigator>("_progressNavigator");
    },

    _createNextButton(): Button {
      const press = () => {
        // A second press right after the first isn't meant for the step that has just come.
        if (this.lifetime.isPending("press")) return;
        this.lifetime.start("press", CONSTANTS.LOCK_TIME, () => {});
        // What was valid when the user left it may have been changed since.
        const unfinished = this._stepPath.find((step) => !step.getValidated());
        if (unfinished) this._travelTo(unfinished, true);
        else this.nextStep();
      };
      return new Button(`${this.getId()}-nextButton`, { type: "Emphasized", press }).addStyleClass(
        "vekMWizardNextButton",
      );
    },

    _getNextButton(): Button | null {
      return this.getAggregation<Button | null>("_nextButton");
    },

    /** The number of the furthest step that the user has reached. */
    getProgress(): number {
      return Math.max(this._stepPath.length, 1);
    },

    onBeforeRendering() {
      const steps = this.getSteps();
      if (steps.length < CONSTANTS.MINIMUM_STEPS || steps.length > CONSTANTS.MAXIMUM_STEPS) {
        log.error("The Wizard is supposed to handle from 3 to 8 steps.");
      }
      if (!this._getNextButton()) this.setAggregation("_nextButton", this._createNextButton(), true);
      for (const step of steps) {
        // A copied or moved step still has the marks of its former wizard.
        if (!this._stepPath.includes(step)) step._deactivate();
        if (!this._initialValidatedState.has(step)) this._initialValidatedState.set(step, step.getValidated());
      }
      // The progress ends where the app has taken a step out or put another in.
      const lost = this._stepPath.findIndex((step, index) =>
        index > 0 && this.getEnableBranching() ? !steps.includes(step) : step !== steps[index],
      );
      if (lost >= 0) this._cutPath(lost);
      if (steps.length > 0 && this._stepPath.length === 0) this._activateStep(steps[0]);
      this._updateProgressNavigator();
      this._updateNextButtonState();
    },

    onAfterRendering() {
      const scroller = this.getDomRef("step-container");
      if (scroller) this.lifetime.renew("drawing").listen(scroller, "scroll", () => this._followScrolling());
    },

    /** The current step is the last one that has come into the upper third, and pushed half of the one before out. */
    _followScrolling(): void {
      const view = this.getDomRef("step-container")?.getBoundingClientRect();
      if (this._scrollLocked || !view) return;
      const boxes = this._stepPath.map((step) => step.getDomRef()?.getBoundingClientRect() ?? view);
      const hasCome = (box: DOMRect, at: number) =>
        box.top < view.top + Math.min(view.height / 3, (boxes[at - 1] ?? view).height / 2);
      const index = this._scroller.getScrollTop() > 0 ? boxes.findLastIndex(hasCome) : 0;
      this._getProgressNavigator()._updateCurrentStep(Math.max(index, 0) + 1);
    },

    /** The steps that lie ahead of a branching wizard are known as far as they have been chosen. */
    _getRoute(): WizardStep[] {
      if (!this.getEnableBranching()) return this.getSteps();
      const route: WizardStep[] = [];
      let step: WizardStep | undefined = this.getSteps()[0];
      for (; step && !route.includes(step); step = step._getNextStepReference()) route.push(step);
      return route;
    },

    _updateProgressNavigator(): void {
      const route = this._getRoute();
      this._getProgressNavigator()
        .setStepCount(route.length)
        .setVaryingStepCount(this.getEnableBranching() && Boolean(route.at(-1)?._isBranched()))
        .setStepTitles(route.map((step) => step.getTitle()))
        .setStepIcons(route.map((step) => step.getIcon()));
    },

    _isAtEnd(): boolean {
      if (this.getEnableBranching()) return this._stepPath.at(-1)?._isLeaf() ?? false;
      return this.getProgress() === this.getSteps().length;
    },

    _updateNextButtonState(): void {
      const finishText = this.getFinishButtonText() || getText("WIZARD_FINISH");
      this._getNextButton()
        ?.setVisible(this.getShowNextButton())
        .setEnabled(this._stepPath.at(-1)?.getValidated() ?? true)
        .setText(this._isAtEnd() ? finishText : `${getText("WIZARD_STEP")} ${this.getProgress() + 1}`);
    },

    /** Does what the next button does: leads on from the furthest step, or completes the wizard. */
    nextStep<This>(this: This): This {
      const wizard = this as Wizard;
      const last = wizard._stepPath.at(-1);
      if (!last) return this;
      last.fireComplete();
      if (wizard._isAtEnd()) {
        wizard.fireComplete();
        return this;
      }
      const next = wizard._getNextStep(last, wizard._stepPath.length - 1);
      wizard._activateStep(next);
      wizard._updateProgressNavigator();
      wizard._updateNextButtonState();
      wizard._getProgressNavigator().nextStep();
      wizard._travelTo(next, true);
      return this;
    },

    /** @param position The step's, counted from 0. */
    _getNextStep(step: WizardStep, position: number): WizardStep {
      if (!this.getEnableBranching() || position < 0) return this.getSteps()[Math.max(position + 1, 0)];
      const next = step._getNextStepReference();
      if (!next) {
        throw new Error(
          "The wizard is in branching mode, and no next step is defined for the current step, please set one.",
        );
      }
      if (!this.getSteps().includes(next)) {
        throw new Error(
          "The next step that you have defined is not part of the wizard steps aggregation.Please add it to the wizard control.",
        );
      }
      if (step.getSubsequentSteps().length > 0 && !step._containsSubsequentStep(next.getId())) {
        throw new Error(
          "The next step that you have defined is not contained inside the subsequentSteps association of the current step.",
        );
      }
      return next;
    },

    _activateStep(step: WizardStep): void {
      this._stepPath.at(-1)?._unMarkAsLast();
      this._stepPath.push(step);
      step._activate();
      this._orderSteps();
    },

    /** A branch may lead to a step that was declared earlier. */
    _orderSteps(): void {
      for (const [index, step] of this._stepPath.entries()) {
        const [former, node] = [this._stepPath[index - 1]?.getDomRef(), step.getDomRef()];
        if (former && node && former.compareDocumentPosition(node) & Node.DOCUMENT_POSITION_PRECEDING)
          former.after(node);
      }
    },

    /** Users have yet to come to the step, or have given it up. */
    _isOutOfView(child: ManagedObject): boolean {
      return child.sParentAggregationName === "steps" && !this._stepPath.includes(child as WizardStep);
    },

    /** The steps that have been reached lie one below the other, and the focus scrolls there. */
    _reveal(child: ManagedObject): boolean {
      return !this._isOutOfView(child);
    },

    /** Scrolls to a step that has been reached; a call during the journey to another is ignored. */
    goToStep<This>(this: This, step: WizardStep, focusesFirst = true): This {
      const wizard = this as Wizard;
      if (!wizard._scrollLocked && wizard.getVisible()) wizard._travelTo(step, focusesFirst);
      return this;
    },

    _travelTo(step: WizardStep, focusesFirst: boolean): void {
      if (!this._stepPath.includes(step)) return;
      const hasStayed = rememberFocus();
      this._scrollLocked = true;
      this._scroller.scrollToElement(step.getDomRef(), CONSTANTS.ANIMATION_TIME);
      this.lifetime.start("lock", CONSTANTS.LOCK_TIME, () => {
        this._scrollLocked = false;
        if (!this._stepPath.includes(step)) return;
        this._getProgressNavigator()?._updateCurrentStep(this._stepPath.indexOf(step) + 1);
        if (focusesFirst && hasStayed() && !step.getDomRef()?.contains(document.activeElement)) focusInside(step);
      });
    },

    /** Drops all progress after a step that has been reached. */
    discardProgress<This>(this: This, step: WizardStep): This {
      const wizard = this as Wizard;
      const number = wizard._stepPath.indexOf(step) + 1;
      if (number === 0) {
        log.warning("The given step is either not yet reached, or is not present in the wizard control.");
        return this;
      }
      wizard._discardAfter(number);
      if (step._isBranched()) step.setNextStep(null);
      wizard._updateProgressNavigator();
      wizard._updateNextButtonState();
      return this;
    },

    /** The steps after one that now leads elsewhere belong to the former choice. */
    _followChoice(step: WizardStep): void {
      const number = this._stepPath.indexOf(step) + 1;
      const next = this._stepPath[number];
      if (number > 0 && next && this.getEnableBranching() && step._getNextStepReference() !== next) {
        this._discardAfter(number);
      }
    },

    _discardAfter(number: number): void {
      for (const discarded of this._cutPath(number)) {
        const initial = this._initialValidatedState.get(discarded) ?? discarded.getValidated();
        discarded.setValidated(initial);
        // Its fields still show their record. Where that decides, nothing would tell of it once more.
        discarded.setValidated((heldValues.of(discarded, "validated") as boolean | undefined) ?? initial);
        if (discarded._isBranched()) discarded.setNextStep(null);
      }
    },

    _cutPath(length: number): WizardStep[] {
      const discarded = this._stepPath.splice(length);
      for (const step of discarded) step._deactivate();
      this._stepPath.at(-1)?._markAsLast();
      this._getProgressNavigator().discardProgress(this.getProgress());
      return discarded;
    },

    exit() {
      this._scroller.destroy();
    },
  },
);

/** Leads the user through a long form, step by step. The steps that have been reached stay, one below the other. */
const Wizard = Object.assign(wizardClass, { CONSTANTS });

function focusInside(step?: WizardStep): void {
  (dom.tabbables(step?.getDomRef())[0] ?? step?.getDomRef("title"))?.focus({ preventScroll: true });
}

declare global {
  interface VekTypes {
    "vek.m.Wizard": Wizard;
  }
}

export default Wizard;
