import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Control from "vek/ui/core/Control";
import type { ControlEvent } from "vek.util.events";
import findLayoutData from "../findLayoutData";
import ResponsiveFlowLayout from "../ResponsiveFlowLayout";
import ResponsiveFlowLayoutData from "../ResponsiveFlowLayoutData";
import type FormContainer from "./FormContainer";
import type FormElement from "./FormElement";
import FormLayout from "./FormLayout";
import GroupFlow from "./responsive/GroupFlow";
import GroupItems from "./responsive/GroupItems";

interface ResponsiveLayout extends Declared<typeof ResponsiveLayout> {
  _oItems: GroupItems<GroupFlow, ResponsiveFlowLayout>;
  /** For groups without layout data. */
  _oGroupData: ResponsiveFlowLayoutData;
}

/** Arranges a form's groups, rows, labels and fields by their `ResponsiveFlowLayoutData`. */
const ResponsiveLayout = defineClass("vek.ui.layout.form.ResponsiveLayout").extends(
  FormLayout,
  { library: "vek.ui.layout" },
  {
    init() {
      this._oGroupData = new ResponsiveFlowLayoutData({ minWidth: 280 });
      this._oItems = new GroupItems(this, {
        suffix: "--RFLayout",
        body: (id, group) => Object.assign(new GroupFlow(id), { _oGroup: group }),
        main: (id) => this._createMainFlow(id),
      });
    },

    _createMainFlow(id: string): ResponsiveFlowLayout {
      const flow = new ResponsiveFlowLayout(id).addStyleClass("vekUiFormResLayoutMain");
      flow._getLayoutDataForControl = (item) =>
        findLayoutData(this._oItems.groupOf(item), ResponsiveFlowLayoutData) ?? this._oGroupData;
      return flow;
    },

    onBeforeRendering() {
      const form = this._getForm();
      if (form) this._oItems.update(form, form._getVisibleContainers().length > 1);
    },

    contentOnAfterRendering(row: FormElement, control: Control): void {
      FormLayout.prototype.contentOnAfterRendering.call(this, row, control);
      this._stretchIfAuto(control);
    },

    toggleContainerExpanded(group: FormContainer): void {
      this._oItems.panelOf(group)?.refreshExpanded();
    },

    onLayoutDataChange(_event: ControlEvent): void {
      if (this.getDomRef()) this.invalidate();
    },

    getContainerRenderedDomRef(group: FormContainer): HTMLElement | null {
      return this._oItems.itemOf(group)?.getDomRef() ?? null;
    },

    exit() {
      this._oItems.destroy();
      this._oGroupData.destroy();
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.layout.form.ResponsiveLayout": ResponsiveLayout;
  }
}

export default ResponsiveLayout;
