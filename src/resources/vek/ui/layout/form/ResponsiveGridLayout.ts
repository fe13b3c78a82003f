import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Control from "vek/ui/core/Control";
import type { ControlEvent } from "vek.util.events";
import findLayoutData from "../findLayoutData";
import Grid from "../Grid";
import GridData from "../GridData";
import FormContainer from "./FormContainer";
import FormElement from "./FormElement";
import FormLayout from "./FormLayout";
import GroupGrid from "./responsive/GroupGrid";
import GroupItems from "./responsive/GroupItems";
import gridSettings from "./responsive/gridSettings";
import placeGroup from "./responsive/placeGroup";

interface ResponsiveGridLayout extends Declared<typeof ResponsiveGridLayout> {
  _oItems: GroupItems<GroupGrid, Grid>;
  /** Serves every cell whose place is worked out. */
  _oSharedData: GridData;
}

const GRID_SETTINGS = { hSpacing: 0, vSpacing: 0, containerQuery: true };

/** Arranges a form on grids of twelve columns: one for the groups, and one in each group for its labels and fields. */
const ResponsiveGridLayout = defineClass("vek.ui.layout.form.ResponsiveGridLayout").extends(
  FormLayout,
  { library: "vek.ui.layout", properties: gridSettings },
  {
    init() {
      this._oSharedData = new GridData();
      this._oItems = new GroupItems(this, {
        suffix: "--Grid",
        body: (id, group) => this._createGroupGrid(id, group),
        main: (id) => this._createMainGrid(id),
      });
    },

    _createGroupGrid(id: string, group: FormContainer): GroupGrid {
      const grid = new GroupGrid(id, GRID_SETTINGS).addStyleClass("vekUiFormResGridCont");
      return Object.assign(grid, { _oLayout: this, _oGroup: group });
    },

    _createMainGrid(id: string): Grid {
      const grid = new Grid(id, GRID_SETTINGS).addStyleClass("vekUiFormResGridMain");
      grid._getLayoutDataForControl = (item) =>
        findLayoutData(this._oItems.groupOf(item), GridData) ?? findLayoutData(item, GridData);
      grid._onParentResize = () => {
        Grid.prototype._onParentResize.call(grid);
        for (const body of this._oItems.bodies()) body._onParentResize();
      };
      return grid;
    },

    onBeforeRendering() {
      const form = this._getForm();
      if (!form) return;
      const groups = form._getVisibleContainers();
      form._bNoInvalidate = true;
      try {
        this._oItems.update(form, groups.length > 1 || !this.getSingleContainerFullSize());
        groups.forEach((group, index) => {
          if (!findLayoutData(group, GridData)) placeGroup(this, this._oItems.itemOf(group) as Control, groups, index);
        });
        const { main, isMainUsed } = this._oItems;
        if (main && isMainUsed) this._passBreakpoints(main.setDefaultSpan(this._getGroupSpan()));
      } finally {
        form._bNoInvalidate = false;
      }
    },

    _getGroupSpan(): string {
      const span = (columns: number) => Math.floor(12 / Math.min(Math.max(columns, 1), 12));
      const large = this.getColumnsXL() > 0 ? `XL${span(this.getColumnsXL())} ` : "";
      return `${large}L${span(this.getColumnsL())} M${span(this.getColumnsM())} S12`;
    },

    _passBreakpoints(grid: Grid): void {
      grid._setBreakPointTablet(this.getBreakpointM());
      grid._setBreakPointDesktop(this.getBreakpointL());
      grid._setBreakPointLargeDesktop(this.getBreakpointXL());
    },

    contentOnAfterRendering(row: FormElement, control: Control): void {
      FormLayout.prototype.contentOnAfterRendering.call(this, row, control);
      this._stretchIfAuto(control);
    },

    toggleContainerExpanded(group: FormContainer): void {
      this._oItems.panelOf(group)?.refreshExpanded();
    },

    onLayoutDataChange(event: ControlEvent): void {
      const source = event.srcControl;
      const parent = source.getParent();
      // A group's data also bears on the place of the group before it, and on its own labels.
      if (source instanceof FormContainer && this.getDomRef()) this.invalidate();
      else if (parent instanceof FormElement) {
        this._oItems.bodyOf(parent.getParent() as FormContainer)?.onLayoutDataChange();
      }
    },

    onvekup(event: ControlEvent): void {
      this.onvekleft(event);
    },

    onvekdown(event: ControlEvent): void {
      this.onvekright(event);
    },

    getContainerRenderedDomRef(group: FormContainer): HTMLElement | null {
      return this._oItems.itemOf(group)?.getDomRef() ?? null;
    },

    getElementRenderedDomRef(_row: FormElement): HTMLElement | null {
      return null;
    },

    exit() {
      this._oItems.destroy();
      this._oSharedData.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.layout.form.ResponsiveGridLayout": ResponsiveGridLayout;
  }
}

export default ResponsiveGridLayout;
