import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import type ManagedObject from "vek/ui/base/ManagedObject";
import Control from "vek/ui/core/Control";
import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import dom from "vek.util.dom";
import log from "vek.util.log";
import findLayoutData from "../findLayoutData";
import ResponsiveFlowLayoutData from "../ResponsiveFlowLayoutData";
import Form from "./Form";
import FormElement from "./FormElement";
import GridContainerData from "./GridContainerData";
import GridLayout from "./GridLayout";
import ResponsiveGridLayout from "./ResponsiveGridLayout";
import ResponsiveLayout from "./ResponsiveLayout";
import gridSettings from "./responsive/gridSettings";
import AutoLayoutData from "./simple/AutoLayoutData";
import contentKinds from "./simple/contentKinds";
import Structure from "./simple/Structure";

interface SimpleForm extends Declared<typeof SimpleForm> {
  /** The flat list. Its entries are children of the inner form's groups and rows. */
  _aElements: Element[];
  /** While this is on, a change of the inner form does not rebuild the flat list. */
  _bChangedByMe: boolean;
  _oLayoutData: AutoLayoutData;
  _oStructure: Structure;
  _iCurrentWidth: number;
  _bHadFocus: boolean;
}

/** A form made from a flat list: a title or a toolbar begins a group, a label begins a row, all else is a field. */
const SimpleForm = defineClass("vek.ui.layout.form.SimpleForm").extends(
  Control,
  {
    library: "vek.ui.layout",
    designTime: true,
    properties: {
      layout: { type: "vek.ui.layout.form.SimpleFormLayout", defaultValue: "ResponsiveGridLayout" },
      editable: { type: "boolean", defaultValue: false },
      width: { type: "vek.ui.core.CSSSize" },
      backgroundDesign: { type: "vek.ui.layout.BackgroundDesign", defaultValue: "Translucent" },
      /** For "ResponsiveLayout": groups side by side, while the form is wider than `minWidth` pixels. */
      maxContainerCols: { type: "int", defaultValue: 2 },
      minWidth: { type: "int", defaultValue: -1 },
      labelMinWidth: { type: "int", defaultValue: 192 },
      ...gridSettings,
    },
    defaultAggregation: "content",
    aggregations: {
      content: { type: "vek.ui.core.Element", singularName: "content" },
      form: { type: "vek.ui.layout.form.Form", multiple: false, visibility: "hidden" },
      title: { type: "vek.ui.core.Title", altTypes: ["string"], multiple: false },
      toolbar: { type: "vek.ui.core.Toolbar", multiple: false },
    },
    associations: { ariaLabelledBy: { multiple: true, singularName: "ariaLabelledBy" } },
  },
  {
    init() {
      const form = new Form(`${this.getId()}--Form`);
      Object.assign(form, { getTitle: () => this.getTitle(), getAriaLabelledBy: () => this.getAriaLabelledBy() });
      form.invalidate = (origin) => {
        Form.prototype.invalidate.call(form, origin);
        if (!form._bIsBeingDestroyed) this._formInvalidated(origin);
      };
      this._aElements = [];
      this._bChangedByMe = false;
      this._oLayoutData = new AutoLayoutData(this);
      this._oStructure = new Structure(form, this._oLayoutData, (entry) => this.removeContent(entry));
      this._iCurrentWidth = 0;
      this.setAggregation("form", form);
      this._watchSize(() => this._resize());
    },

    _getForm(): Form {
      return this.getAggregation<Form>("form");
    },

    _changeForm(change: () => void): void {
      const wasByMe = this._bChangedByMe;
      this._bChangedByMe = true;
      try {
        change();
      } finally {
        this._bChangedByMe = wasByMe;
      }
    },

    setEditable<This>(this: This, editable?: boolean | null): This {
      (this as SimpleForm).setProperty("editable", editable, true)._getForm().setEditable(editable);
      return this;
    },

    getToolbar(): Control | null {
      return this._getForm()?.getToolbar() ?? null;
    },

    setToolbar<This>(this: This, toolbar?: Control | null): This {
      const simple = this as SimpleForm;
      simple._changeForm(() => simple._getForm().setToolbar(toolbar));
      return this;
    },

    destroyToolbar<This>(this: This): This {
      (this as SimpleForm).getToolbar()?.destroy();
      return this;
    },

    setLayout<This>(this: This, layout?: VekTypes["vek.ui.layout.form.SimpleFormLayout"] | null): This {
      const simple = this as SimpleForm;
      const former = simple.getLayout();
      if (simple.setProperty("layout", layout).getLayout() === former) return this;
      simple._changeForm(() => {
        simple._createLayout();
        for (const group of simple._getForm().getFormContainers()) simple._oLayoutData.renew(group);
        simple._oStructure.markAll();
      });
      return this;
    },

    _createLayout(): void {
      const Layout = { GridLayout, ResponsiveGridLayout, ResponsiveLayout }[this.getLayout()];
      this._getForm()
        .destroyLayout()
        .setLayout(new Layout(`${this.getId()}--Layout`));
    },

    getContent(): Element[] {
      // What was put into the aggregation past the accessors joins the list.
      const strays = this.mAggregations.content ? this.removeAllAggregation<Element>("content") : [];
      for (const entry of strays) this.addContent(entry);
      if (this._aElements.some((entry) => entry.bIsDestroyed)) this._rebuildList();
      return [...this._aElements];
    },

    indexOfContent(entry?: Element | null): number {
      return this.getContent().indexOf(entry as Element);
    },

    addContent<This>(this: This, entry?: Element | null): This {
      const simple = this as SimpleForm;
      simple._admit(entry, "addContent", "adding");
      simple._insert(entry as Element, simple._aElements.length);
      return this;
    },

    insertContent<This>(this: This, entry?: Element | null, index = 0): This {
      const simple = this as SimpleForm;
      simple._admit(entry, "insertContent", "insert");
      const { length } = simple._aElements;
      const position = Math.min(Math.max(index, 0), length);
      if (position !== index) {
        log.warning(`SimpleForm.insertContent: index '${index}' out of range [0,${length}], forced to ${position}`);
      }
      simple._insert(entry as Element, position);
      return this;
    },

    _admit(entry: Element | null | undefined, operation: string, verb: string): void {
      this.validateAggregation("content", entry, true);
      if (this.indexOfContent(entry) < 0) return;
      const message = `SimpleForm.${operation}: Content element '${entry}' already assigned. Please remove before ${verb}!`;
      log.warning(message, String(this));
      this.removeContent(entry);
    },

    _insert(entry: Element, position: number): void {
      this._changeForm(() => this._oStructure.insert(entry, this._aElements[position]));
      this._aElements.splice(position, 0, entry);
      entry.attachEvent("_change", this._handleContentChange, this);
      this.invalidate();
    },

    removeContent(which?: Element | string | number | null): Element | null {
      const index =
        typeof which === "number"
          ? which
          : this.indexOfContent(typeof which === "string" ? ElementRegistry.byId(which) : which);
      const entry = this.getContent()[index];
      if (!entry) {
        if (typeof which === "number")
          log.warning(`Element.removeAggregation called with invalid index: Items, ${which}`);
        return null;
      }
      this._aElements.splice(index, 1);
      this._changeForm(() => this._oStructure.remove(entry));
      this._release(entry);
      this.invalidate();
      return entry;
    },

    removeAllContent(): Element[] {
      const former = this.getContent();
      this._aElements = [];
      this._changeForm(() => this._oStructure.clear());
      for (const entry of former) this._release(entry);
      this.invalidate();
      return former;
    },

    destroyContent<This>(this: This): This {
      for (const entry of (this as SimpleForm).removeAllContent()) entry.destroy();
      return this;
    },

    _release(entry: Element): void {
      entry.detachEvent("_change", this._handleContentChange, this);
      this._oLayoutData.drop(entry);
    },

    _handleContentChange(event: VekEvent): void {
      const row = (event.getSource() as Element).getParent();
      if (event.getParameter("name") !== "visible" || !(row instanceof FormElement)) return;
      this._oStructure.mark(row);
      this.invalidate();
    },

    _formInvalidated(_origin?: ManagedObject): void {
      if (!this._bChangedByMe && !this._bIsBeingDestroyed) this._rebuildList();
    },

    /** Someone else has changed the inner form: the list follows it. */
    _rebuildList(): void {
      const former = this._aElements;
      const present = contentKinds.flatten(this._getForm());
      if (present.length === former.length && present.every((entry, index) => entry === former[index])) return;
      this._aElements = present;
      for (const entry of former) if (!present.includes(entry)) this._release(entry);
      for (const entry of present)
        if (!former.includes(entry)) entry.attachEvent("_change", this._handleContentChange, this);
      this._oStructure.markAll();
      this.invalidate();
    },

    onBeforeRendering() {
      const form = this._getForm();
      this._bHadFocus = dom.containsOrEquals(this.getDomRef(), document.activeElement);
      this.getContent();
      this._changeForm(() => {
        if (!form.getLayout()) this._createLayout();
        const layout = form.getLayout()?.setBackgroundDesign(this.getBackgroundDesign());
        if (layout instanceof ResponsiveLayout) this._applyLinebreaks();
        else if (layout instanceof GridLayout) this._applyHalfGrids();
        else for (const name in gridSettings) layout?.setProperty(name, this.getProperty(name));
        this._oStructure.updateMarked();
      });
    },

    onAfterRendering() {
      const root = this.getDomRef();
      if (!root || this.getLayout() !== "ResponsiveLayout") return;
      // Hidden until the groups have settled; but a hidden field could not get its focus back.
      if (!this._bHadFocus) root.style.visibility = "hidden";
      this._changeForm(() => this._applyLinebreaks());
    },

    _applyHalfGrids(): void {
      const groups = this._getForm().getFormContainers();
      groups.forEach((group, index) => {
        findLayoutData(group, GridContainerData)?.setHalfGrid(index < groups.length - (groups.length % 2));
      });
    },

    _applyLinebreaks(): void {
      const root = this.getDomRef();
      const isNarrow = root && (this.$().outerWidth(true) ?? 0) <= this.getMinWidth();
      const columns = isNarrow ? 1 : Math.max(this.getMaxContainerCols(), 1);
      for (const [index, group] of this._getForm().getFormContainers().entries()) {
        if (index > 0) findLayoutData(group, ResponsiveFlowLayoutData)?.setLinebreak(index % columns === 0);
      }
      if (root?.style.visibility === "hidden") this.lifetime.start("reveal", 10, () => this.$().css("visibility", ""));
    },

    _resize(): void {
      const width = this.getDomRef()?.offsetWidth ?? 0;
      if (width === this._iCurrentWidth || this.getLayout() !== "ResponsiveLayout") return;
      this._iCurrentWidth = width;
      this._changeForm(() => this._applyLinebreaks());
    },

    clone<This extends ManagedObject>(this: This, ...[suffix, ids, options]: Parameters<ManagedObject["clone"]>): This {
      const original = this as unknown as SimpleForm;
      const localIds = ids ?? original.findAggregatedObjects(true).map((child) => child.getId());
      const clone = Control.prototype.clone.call(original, suffix, localIds, options) as SimpleForm;
      if (options && !options.cloneChildren) return clone as unknown as This;
      const usedSuffix = clone.getId().slice(original.getId().length + 1);
      clone.setToolbar(original.getToolbar()?.clone(usedSuffix, localIds));
      for (const entry of clone.isBound("content") ? [] : original.getContent()) {
        const copy = entry.clone(usedSuffix, localIds);
        copy.detachEvent("_change", original._handleContentChange, original);
        clone._oLayoutData.adoptCopies(original._oLayoutData, entry, copy);
        clone.addContent(copy);
      }
      return clone as unknown as This;
    },

    exit() {
      this._oLayoutData.destroy();
      this._aElements = [];
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.layout.form.SimpleForm": SimpleForm;
  }
}

export default SimpleForm;
