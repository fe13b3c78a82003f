import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Control from "vek/ui/core/Control";
import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type View from "vek/ui/core/mvc/View";
import ownership from "vek/ui/core/ownership";
import GridData from "vek/ui/layout/GridData";
import sizeClasses, { type Size } from "vek/ui/layout/sizeClasses";
import ClientModel from "vek/ui/model/ClientModel";
import Context from "vek/ui/model/Context";
import log from "vek.util.log";
import BlockBaseMetadata, { type ViewDefinition } from "./BlockBaseMetadata";
import type ModelMapping from "./ModelMapping";
import type { LayoutConfiguration } from "./ObjectPageSubSection";
import Utilities from "./Utilities";

/** What the controller of a block's view is given, and may offer. */
interface BlockController {
  oParentBlock?: BlockBase;
  onParentBlockModeChange?(mode: string): void;
}

interface BlockBase extends Declared<typeof BlockBase> {
  /** The page connects its blocks only when they are needed. */
  _bLazyLoading: boolean;
  _bConnected: boolean;
  _bApplyingSettings?: boolean;
  /** By internal model name. */
  _oMappingApplied: Record<string, boolean>;
}

const DEFAULT_MODE = "defaultXML";

const metadataOf = (block: Control) => block.getMetadata() as BlockBaseMetadata;

interface Fields {
  columns: LayoutConfiguration;
  labelSpan: Record<Size, number>;
  emptySpan: Record<Size, number>;
  breakpoints: LayoutConfiguration;
}

/** A form or a simple form. */
interface AnyForm extends Control {
  getLayout(): Element | string | null;
  setLayout(layout: Element | string): unknown;
  setWidth(width: string): unknown;
}

const SETTERS = {
  columns: "setColumns",
  labelSpan: "setLabelSpan",
  emptySpan: "setEmptySpan",
  breakpoints: "setBreakpoint",
} as const;
/** In pixels: the width of a form's column below which it rather has fewer. */
const LEAST_COLUMN = 240;

const isA = (object: Element | null, name: string) => object?.getMetadata().isKindOf(`vek.ui.layout.form.${name}`);

/** Content of a subsection. A subclass names a view for each mode under `views` in its metadata. */
const BlockBase = defineClass("vek.uxap.BlockBase").extends(
  Control,
  {
    library: "vek.uxap",
    properties: {
      mode: { type: "string" },
      /** "auto" takes the columns that the other blocks of the row leave. */
      columnLayout: { type: "vek.uxap.BlockBaseColumnLayout", defaultValue: "auto" },
      formAdjustment: { type: "vek.uxap.BlockBaseFormAdjustment", defaultValue: "BlockColumns" },
      /** Has the subsection offer "See more" even without further blocks. */
      showSubSectionMore: { type: "boolean", defaultValue: false },
    },
    defaultAggregation: "mappings",
    aggregations: {
      mappings: { type: "vek.uxap.ModelMapping", singularName: "mapping" },
      _views: { type: "vek.ui.core.Control", singularName: "view", visibility: "hidden" },
    },
    associations: { selectedView: { type: "vek.ui.core.Control", multiple: false } },
  },
  {
    renderer: "vek.uxap.BlockBaseRenderer" as unknown,
    init(): void {
      this._bLazyLoading = this._bConnected = false;
      this._oMappingApplied = {};
    },

    /** A block that is being made knows no page yet, and so not whether its view has to wait. */
    applySettings<This extends ManagedObject>(this: This, ...args: Parameters<Control["applySettings"]>): This {
      const block = this as unknown as BlockBase;
      block._bApplyingSettings = !block.getParent();
      Control.prototype.applySettings.apply(block, args);
      block._bApplyingSettings = false;
      return this;
    },

    setMode<This>(this: This, mode?: string | null): This {
      const block = this as BlockBase;
      const valid = mode ? block._validateMode(mode) : "";
      if (valid === block.getMode()) return this;
      block.setProperty("mode", valid)._updateLazyLoading();
      if (valid && !block._bApplyingSettings && !block._isWaiting()) block._initView(valid);
      return this;
    },

    _validateMode(mode: string): string {
      const metadata = metadataOf(this);
      this.validateProperty("mode", mode);
      if (metadata.getView(mode)) return mode;
      const problem = `BlockBase :: no view defined for block ${metadata.getName() || this.getId()} for mode ${mode}`;
      if (!metadata.getView(DEFAULT_MODE)) throw new Error(problem);
      log.warning(`${problem}, loading defaultXML instead`);
      return DEFAULT_MODE;
    },

    connectToModels(): void {
      if (this._bConnected) return;
      this._bConnected = true;
      this._ensureView();
      this.invalidate();
    },

    /** The views of a tab that is not shown need not follow the page's models. */
    _allowPropagationToLoadedViews(allow: boolean): void {
      this.mSkipPropagation._views = !allow;
      if (!allow) return;
      if (this.bOutput) this._applyMapping();
      this.propagateProperties(true);
    },

    onBeforeRendering(): void {
      this._updateLazyLoading();
      this._applyMapping();
      if (this.getMode()) this._ensureView();
      else if (metadataOf(this).getView(DEFAULT_MODE)) this.setMode(DEFAULT_MODE);
      else {
        log.error(
          `BlockBase ::: there is no mode defined for rendering ${metadataOf(this).getName()}. You can either set a ` +
            "default mode on the block metadata or set the mode property before rendering the block.",
        );
      }
      this._applyFormAdjustment();
    },

    _updateLazyLoading(): void {
      this._bLazyLoading = Utilities.getClosestOPL(this)?._connectsOnDemand() ?? false;
    },

    _isWaiting(): boolean {
      return this._bLazyLoading && !this._bConnected;
    },

    _applyMapping(): void {
      if (this._isWaiting()) log.debug("BlockBase ::: Ignoring the _applyMapping as the block is not connected");
      else for (const mapping of this.getMappings()) if (mapping.getExternalPath()) this._map(mapping);
    },

    _map(mapping: ModelMapping): void {
      const [internal, external] = [mapping.getInternalModelName(), mapping.getExternalModelName() || undefined];
      if (!internal) throw new Error("BlockBase :: incorrect mapping, one of the modelMapping property is empty");
      const model = this.getModel(external);
      const path = model?.resolve(mapping.getExternalPath(), this.getBindingContext(external));
      if (this._oMappingApplied[internal] && this.getModel(internal) === model) {
        // A relative path follows the page to another object.
        if (internal === external || path === this.getBindingContext(internal)?.getPath()) return;
      }
      log.info(`BlockBase :: mapping external model ${external} to ${internal}`);
      // A page without an object must not go on showing the former one.
      if (!path && this._oMappingApplied[internal]) this.setBindingContext(null, internal);
      if (!model || !path) return;
      this._oMappingApplied[internal] = true;
      // Below a record of the page the block stays with it, wherever it moves.
      const below = mapping.getExternalPath()?.[0] !== "/" && model instanceof ClientModel;
      const context = below ? model.contextOf(mapping.getExternalPath() ?? "", this.getBindingContext(external)) : null;
      this.setModel(model, internal).setBindingContext(context ?? new Context(model, path), internal);
    },

    /** New models or contexts of the page reach the mappings without waiting for a drawing. */
    _inherit(...args: Parameters<Control["_inherit"]>): void {
      Control.prototype._inherit.apply(this, args);
      if (this.bOutput === true && !this.mSkipPropagation._views) this._applyMapping();
    },

    _getSelectedViewContent(): View | undefined {
      const view = ElementRegistry.byId(this.getSelectedView()) as View | undefined;
      // A clone starts out with the association of its original.
      return view?.getParent() === this ? view : undefined;
    },

    _ensureView(): void {
      const mode = this.getMode();
      if (!mode || this._isWaiting()) return;
      if (this._getSelectedViewContent()?.getViewName() !== metadataOf(this).getView(mode)?.viewName) {
        this._initView(mode);
      }
    },

    _initView(mode: string): View {
      const views = this.getAggregation<View[] | null>("_views");
      const view = views?.findLast((other) => other.data("layoutMode") === mode) ?? this._initNewView(mode);
      const controller = view.getController<BlockController>();
      this.setAssociation("selectedView", view, true);
      if (controller?.onParentBlockModeChange) controller.onParentBlockModeChange(mode);
      else {
        log.info(
          `BlockBase ::: could not notify ${metadataOf(this).getView(mode)?.viewName} of loading in mode ${mode}: ` +
            "missing controller onParentBlockModeChange method",
        );
      }
      return view;
    },

    _initNewView(mode: string): View {
      const selected = this._getSelectedViewContent();
      const definition = metadataOf(this).getView(mode);
      if (selected && selected.getViewName() === definition?.viewName) return selected;
      const view = definition && this.createView(definition, mode);
      if (!view) throw new Error(`BlockBase :: no view defined in metadata.views for mode ${mode}`);
      const controller = view.getController<BlockController>();
      if (controller) controller.oParentBlock = this;
      view.data("layoutMode", mode);
      this.addAggregation("_views", view, true);
      return view;
    },

    createView(definition: ViewDefinition, mode: string): View | undefined {
      return ownership.run(this._sOwnerId, () =>
        vek.ui.view({ type: "XML", id: `${this.getId()}-${mode}`, ...definition } as never),
      );
    },

    // Forms in the block line up with the columns of its subsection

    _applyFormAdjustment(): void {
      const view = this._getSelectedViewContent();
      const data = this.getLayoutData();
      const configuration = (this.getParent() as { _oLayoutConfig?: LayoutConfiguration } | null)?._oLayoutConfig;
      const adjustment = this.getFormAdjustment();
      if (adjustment === "None" || !view || !(data instanceof GridData) || !configuration) return;
      let fields: Fields | undefined;
      for (const form of view.getContent() as AnyForm[]) {
        const target = responsivePartOf(form);
        if (!target) continue;
        fields ??= this._computeFormAdjustmentFields(view, data, adjustment, configuration);
        this._applyFormAdjustmentFields(fields, target);
        form.setWidth("100%");
      }
    },

    _computeFormAdjustmentFields(_view: View, data: GridData, adjustment: string, all: LayoutConfiguration): Fields {
      const count = (size: keyof LayoutConfiguration) =>
        adjustment === "OneColumn" ? 1 : Math.ceil(((data._getEffectiveSpan(size) ?? 12) * all[size]) / 12);
      // A block that is narrower on a large screen than on a small one must not lose columns as it grows.
      const M = Math.min(count("M"), count("L"), count("XL"));
      const L = Math.min(count("L"), count("XL"));
      const XL = count("XL");
      return {
        columns: { XL, L, M },
        labelSpan: { XL: 12, L: 12, M: 12, S: 12 },
        emptySpan: { XL: 0, L: 0, M: 0, S: 0 },
        breakpoints: { XL: XL * LEAST_COLUMN + 2, L: L * LEAST_COLUMN + 1, M: M * LEAST_COLUMN },
      };
    },

    _applyFormAdjustmentFields(fields: Fields, target: Element): void {
      const setters = target as unknown as Record<string, (value: number) => void>;
      for (const [field, setter] of Object.entries(SETTERS)) {
        const values: Partial<Record<Size, number>> = fields[field as keyof Fields];
        for (const size of sizeClasses.ALL) if (size in values) setters[setter + size](values[size] as number);
      }
    },
  },
  BlockBaseMetadata,
);

/** Gives a form a responsive grid. @returns What takes the grid's settings; nothing for other controls. */
function responsivePartOf(form: AnyForm): Element | undefined {
  if (isA(form, "SimpleForm")) {
    form.setLayout("ResponsiveGridLayout");
    return form;
  }
  if (!isA(form, "Form")) return undefined;
  const former = form.getLayout() as Element | null;
  if (former && isA(former, "ResponsiveGridLayout")) return former;
  const Layout = vek.ui.requireSync("vek/ui/layout/form/ResponsiveGridLayout") as new () => Element;
  const layout = new Layout();
  form.setLayout(layout);
  former?.destroy("KeepDom");
  return layout;
}

declare global {
  interface VekTypes {
    "vek.uxap.BlockBase": BlockBase;
  }
}

export default BlockBase;
