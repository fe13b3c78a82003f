/*
 * Puts a view into an aggregation of a control and announces the display and the title. The
 * variant copied onto the instance decides when things happen; the methods here are the single
 * steps: checking the options, requesting the view, finding the control, and inserting the view or
 * a note about a failure. They read `_oOptions` anew on each call, because a route replaces the
 * options of its own target before a display. The failure note is state shared by the inserting
 * steps.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import EventProvider from "vek/ui/base/EventProvider";
import type ManagedObject from "vek/ui/base/ManagedObject";
import eventAccessors from "vek/ui/model/eventAccessors";
import log from "vek.util.log";
import type Control from "../Control";
import Core from "../Core";
import createFailureNote from "../mvc/createFailureNote";
import type View from "../mvc/View";
import asyncVariant from "./async/Target";
import isAsyncRouting from "./isAsyncRouting";
import syncVariant from "./sync/Target";
import TitleProvider from "./TitleProvider";
import type { TargetOptions, VariantOperation, ViewOptions } from "./types";
import type Views from "./Views";

/**
 * Names of the control's methods for one aggregation, as its metadata holds them; `_putInto` calls
 * the methods by these names.
 */
interface Mutators {
  _sMutator: string;
  _sRemoveAllMutator?: string;
}

interface Target extends Declared<typeof Target> {
  _oOptions: TargetOptions;
  _oViews: Views;
  _oParent?: Target;
  _oTitleProvider: TitleProvider;
  /**
   * Owned by the target: made on a failure, destroyed when a view is inserted or the target goes.
   */
  _oFailureNote?: Control;
  _bAsync: boolean;
  /** The view's id is not made local to the component. */
  _bUseRawViewId?: boolean;
  bIsDestroyed?: boolean;
  display: VariantOperation;
  _display: VariantOperation;
  _place: VariantOperation;
  _isValid: VariantOperation;
  _refuseInvalidTarget: VariantOperation;
}

/** A view and the place where it is displayed. The order of the steps is that of the variant, synchronous or not. */
const Target = defineClass("vek.ui.core.routing.Target").extends(
  EventProvider,
  {},
  {
    constructor: function (this: Target, options: TargetOptions, views: Views, parent?: Target) {
      EventProvider.call(this);
      this._oOptions = options;
      this._oViews = views;
      this._oParent = parent;
      this._oTitleProvider = new TitleProvider({ title: options.title, titleChange: () => this._announceTitle() });
      this._bAsync = isAsyncRouting(options._async as boolean | undefined, "Target");
      // These become properties of the instance, so they win over methods of the same name on the
      // prototype, a subclass's included.
      Object.assign(this, this._bAsync ? asyncVariant : syncVariant);
    },

    ...eventAccessors({ Display: "display", TitleChanged: "titleChanged" }),

    destroy(): void {
      this._oTitleProvider.destroy();
      this._oFailureNote?.destroy();
      this.bIsDestroyed = true;
      EventProvider.prototype.destroy.call(this);
    },

    _getEffectiveViewName(viewName: string | undefined): string | undefined {
      // The path "app.view" and the name "Detail" give "app.view.Detail"; without a path the name
      // stays as it is.
      const { viewPath } = this._oOptions;
      return viewPath ? `${viewPath}.${viewName}` : viewName;
    },

    _requestView(more?: ViewOptions): View {
      const { viewType: type, viewId: id } = this._oOptions;
      // `more` comes last, so a caller can replace the name, type or id taken from the options.
      const options = { viewName: this._getEffectiveViewName(this._oOptions.viewName), type, id, ...more };
      return this._bUseRawViewId ? this._oViews._getViewWithGlobalId(options) : this._oViews._getView(options);
    },

    /** What the options lack, if anything. */
    _findFault(parentControl?: ManagedObject): string | undefined {
      const { name, controlId, controlAggregation } = this._oOptions;
      if (!controlAggregation) {
        return `The target ${name} has a control id or a parent but no 'controlAggregation' was set, so the target could not be displayed.`;
      }
      // Either one is enough: an id to look up, or a parent's control to fall back on.
      if (controlId || parentControl) return undefined;
      return `The target ${name} has no controlId set and no parent so the target cannot be displayed.`;
    },

    /** The control that takes the view, or the reason why there is none. */
    _findControl(parentView?: View, parentControl?: ManagedObject): ManagedObject | string {
      const { rootView, controlId, controlAggregation = "" } = this._oOptions;
      // A parent view takes precedence, and `rootView` is then not even looked up.
      const container = parentView ?? (rootView ? (Core.byId(rootView) as View | undefined) : undefined);
      if (!container && rootView) return `Did not find the root view with the id ${rootView}`;
      // The id is tried as a local one in the container first, then as a global one. Without a
      // `controlId` the parent's control is taken.
      const control = controlId ? (container?.byId?.(controlId) ?? Core.byId(controlId)) : parentControl;
      if (!control) return `Control with ID ${controlId} could not be found`;
      // `_putInto` relies on this entry and does not check for it again, so a control must pass
      // here before anything is put into it.
      if (control.getMetadata().getJSONKeys()[controlAggregation]) return control;
      return `Control ${controlId} does not have an aggregation called ${controlAggregation}`;
    },

    _lendTitleProvider(view: View): void {
      if (this._oTitleProvider.getParent() !== view) view.addDependent(this._oTitleProvider);
    },

    /** Whether the view would take the place of what the control holds, or only join it. */
    _displacesOthers(control: ManagedObject): boolean {
      const { controlAggregation = "", clearControlAggregation } = this._oOptions;
      // An aggregation that the metadata does not know counts as displacing too, since it has no
      // `multiple`.
      return clearControlAggregation === true || !control.getMetadata().getAggregation(controlAggregation)?.multiple;
    },

    _insert(view: View, control: ManagedObject, data: unknown): void {
      const { controlAggregation = "" } = this._oOptions;
      // The note goes before the view comes, or the two would stand side by side in an aggregation
      // that holds several controls. With the field emptied, a later failure makes a new note.
      this._oFailureNote?.destroy();
      this._oFailureNote = undefined;
      this._putInto(control, view);
      log.info(
        `Did place the view '${this._getEffectiveViewName(this._oOptions.viewName)}' with the id '${view.getId()}' into the aggregation ` +
          `'${controlAggregation}' of a control with the id '${control.getId()}'`,
      );
      // Fired once the view is in its place, so listeners find it there; the title follows after
      // them.
      this.fireDisplay({ view, control, config: this._oOptions, data });
      this._announceTitle();
    },

    _putInto(control: ManagedObject, child: Control): void {
      const { controlAggregation = "", clearControlAggregation } = this._oOptions;
      const aggregation = control.getMetadata().getJSONKeys()[controlAggregation] as Mutators;
      const methods = control as unknown as Record<string, (child?: Control) => void>;
      // Nothing but the value true clears. Clearing happens before the look at what is present, so
      // a view that was there already is taken out and added again.
      if (clearControlAggregation === true && aggregation._sRemoveAllMutator)
        methods[aggregation._sRemoveAllMutator]?.();
      // Adding it again would move it, and so draw anew what the user is looking at.
      const present = [control.getAggregation(controlAggregation)].flat();
      // A single value and a list are both flattened to a list above. If the control holds [A, B]
      // and A is to be shown, nothing happens.
      if (!present.includes(child)) methods[aggregation._sMutator](child);
    },

    /** In the place of a view that can't be loaded, until the target shows one. */
    _insertFailureNote(control: ManagedObject, error: unknown): void {
      // A further failure without a display in between reuses the existing note, which then keeps
      // the content of the first error.
      this._oFailureNote ??= this._createFailureNote(error);
      this._putInto(control, this._oFailureNote);
    },

    _createFailureNote: createFailureNote as (error: unknown) => Control,

    _announceTitle(): void {
      // While the constructor is still creating the provider, the field is not set; a change
      // reported at that point is passed over. An empty title is not announced either.
      const title = this._oTitleProvider?.getTitle();
      if (title) this.fireTitleChanged({ name: this._oOptions.name, title });
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.core.routing.Target": Target;
  }
}

export default Target;
