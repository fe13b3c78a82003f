/*
 * Makes the component that shows the page when the container is about to be drawn, not when its
 * properties are set. The mode and the address travel to it as component data, and the instance is
 * remembered for later access to the page.
 */
import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ComponentContainer from "vek/ui/core/ComponentContainer";
import componentRegistry from "vek/ui/core/componentRegistry";
import log from "vek.util.log";
import type ObjectPageLayout from "../ObjectPageLayout";
import type Component from "./Component";

interface ObjectPageComponentContainer extends Declared<typeof ObjectPageComponentContainer> {
  _oComponent?: Component;
}

/** Shows an object page that is described in JSON: at an address, or in the model "objectPageLayoutMetadata". */
const ObjectPageComponentContainer = defineClass("vek.uxap.component.ObjectPageComponentContainer").extends(
  ComponentContainer,
  {
    library: "vek.uxap",
    properties: {
      jsonConfigurationURL: { type: "string", group: "Behavior" },
      mode: { type: "vek.uxap.ObjectPageConfigurationMode", group: "Behavior", defaultValue: "JsonURL" },
    },
  },
  {
    renderer: "vek.ui.core.ComponentContainerRenderer" as unknown,

    init(): void {
      // Mode JsonModel depends on the propagation: the component looks for its model among those
      // that reach it from here.
      this.setPropagateModel(true).setName("vek.uxap.component").setHeight("100%");
    },

    onBeforeRendering(): void {
      // Once there is an instance, later changes of mode or address are not handed to it here.
      if (!this.getComponentInstance()) {
        const componentData = { jsonConfigurationURL: this.getJsonConfigurationURL(), mode: this.getMode() };
        const settings = { name: this.getName() ?? undefined, url: this.getUrl() ?? undefined, componentData };
        // A component that the registry already has under this name takes precedence, and the
        // settings above then go unused.
        this.setComponent(componentRegistry.getComponent("vek.uxap") ?? vek.ui.component(settings), true);
      }
      this._oComponent = this.getComponentInstance<Component>();
      ComponentContainer.prototype.onBeforeRendering.call(this);
    },

    getObjectPageLayoutInstance(): ObjectPageLayout | null {
      // Before the first drawing there is no component, and with an unknown mode it has no view;
      // both end in the logged error and null.
      const page = this._oComponent?._oView?.byId<ObjectPageLayout>("ObjectPageLayout");
      if (!page) {
        log.error(
          "ObjectPageComponentContainer :: cannot find children ObjectPageLayout, has it been rendered already?",
        );
      }
      return page ?? null;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.uxap.component.ObjectPageComponentContainer": ObjectPageComponentContainer;
  }
}

export default ObjectPageComponentContainer;
