/*
 * Holds the content of one step together with its links to the steps that may follow, and passes
 * changes on to the wizard around it. The setters store their value first and then ask the parent
 * to refresh its next button and progress row. The underscored methods answer where the path leads
 * from here and mark the step as activated or as the last one activated, through style classes
 * alone.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type Wizard from "./Wizard";

interface WizardStep extends Declared<typeof WizardStep> {}

/** One part of a wizard's form. It is shown once the user has reached it. */
const WizardStep = defineClass("vek.m.WizardStep").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      title: { type: "string" },
      icon: { type: "vek.ui.core.URI" },
      /** Whether the user may go on. */
      validated: { type: "boolean", defaultValue: true },
    },
    defaultAggregation: "content",
    aggregations: { content: { singularName: "content" } },
    associations: {
      /** In a branching wizard, the steps that may follow. */
      subsequentSteps: { type: "vek.m.WizardStep", multiple: true, singularName: "subsequentStep" },
      /** The one of them that does. */
      nextStep: { type: "vek.m.WizardStep", multiple: false },
    },
    events: {
      activate: {},
      /** Comes before the next step is looked up, so a listener can still choose it. */
      complete: {},
    },
  },
  {
    setTitle<This>(this: This, title?: string | null): This {
      (this as WizardStep).setTextProperty("title", title, "title")._updateWizard();
      return this;
    },

    setIcon<This>(this: This, icon?: string | null): This {
      (this as WizardStep).setProperty("icon", icon, true)._updateWizard();
      return this;
    },

    setValidated<This>(this: This, validated?: boolean | null): This {
      (this as WizardStep).setProperty("validated", validated, true)._updateWizard();
      return this;
    },

    // The choice is stored before the parent hears of it, so _getNextStepReference already gives
    // the new step by then. Without an argument the choice is cleared.
    setNextStep<This>(this: This, step?: Control | string | null): This {
      const own = (this as WizardStep).setAssociation("nextStep", step ?? null, true);
      (own.getParent() as Partial<Wizard> | null)?._followChoice?.(own);
      own._updateWizard();
      return this;
    },

    // The parent may be absent or a control other than a wizard, hence the optional calls.
    _updateWizard(): void {
      const wizard = this.getParent() as Partial<Wizard> | null;
      wizard?._updateNextButtonState?.();
      wizard?._updateProgressNavigator?.();
    },

    /** A single subsequent step needs no choosing. */
    _getNextStepReference(): WizardStep | undefined {
      // An explicit choice wins. Without one, the list [b] leads to b, while [b, c] gives no id
      // until a choice is made.
      const id = this.getNextStep() ?? (this._isBranched() ? undefined : this.getSubsequentSteps()[0]);
      return ElementRegistry.byId(id) as WizardStep | undefined;
    },

    _containsSubsequentStep(id: string): boolean {
      return this.getSubsequentSteps().includes(id);
    },

    // A branched step without a choice is no leaf, although its next step is still unknown.
    _isLeaf(): boolean {
      return !this.getNextStep() && this.getSubsequentSteps().length === 0;
    },

    _isBranched(): boolean {
      return this.getSubsequentSteps().length > 1;
    },

    // Listeners find the classes already set. The step that was last before keeps its mark until
    // _unMarkAsLast is called on it.
    _activate(): void {
      this.addStyleClass("vekMWizardStepActivated")._markAsLast();
      this.fireActivate();
    },

    _markAsLast(): void {
      this.addStyleClass("vekMWizardLastActivatedStep");
    },

    _unMarkAsLast(): void {
      this.removeStyleClass("vekMWizardLastActivatedStep");
    },

    _deactivate(): void {
      this.removeStyleClass("vekMWizardStepActivated")._unMarkAsLast();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.WizardStep": WizardStep;
  }
}

export default WizardStep;
