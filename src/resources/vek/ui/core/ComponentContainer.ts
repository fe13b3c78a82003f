/*
 * Shows a component that is linked by an association, so the container keeps an id and
 * componentRegistry resolves it at each use. setComponent ties both sides: the association here
 * and `oContainer` on the component. The two sides disagree once another container takes the
 * component over, so handing down and destruction go through shownBy, which checks both. Models
 * and binding contexts reach the component through handDown, and the rendering hooks are passed on
 * by hand.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import Control from "./Control";
import componentRegistry from "./componentRegistry";
import ownership from "./ownership";
import type UIComponent from "./UIComponent";

interface ComponentContainer extends Declared<typeof ComponentContainer> {}

/** Shows a component: the one that it is given, or else the one that it creates by `name` when it is first drawn. */
const ComponentContainer = defineClass("vek.ui.core.ComponentContainer").extends(
  Control,
  {
    library: "vek.ui.core",
    properties: {
      name: { type: "string", defaultValue: null },
      url: { type: "vek.ui.core.URI", defaultValue: null },
      handleValidation: { type: "boolean", defaultValue: false },
      /** For the component that the container creates. */
      settings: { type: "object", defaultValue: null },
      /** The component gets the container's models and binding contexts. */
      propagateModel: { type: "boolean", defaultValue: false },
      width: { type: "vek.ui.core.CSSSize", group: "Dimension", defaultValue: null },
      height: { type: "vek.ui.core.CSSSize", group: "Dimension", defaultValue: null },
    },
    associations: { component: { type: "vek.ui.core.UIComponent" } },
  },
  {
    getComponentInstance<Kind = UIComponent>(): Kind | undefined {
      return componentRegistry.getComponent<Kind>(this.getComponent());
    },

    /** The former component lives on. */
    setComponent<This>(this: This, component?: ManagedObject | string | null, suppressInvalidate?: boolean): This {
      const container = this as ComponentContainer;
      // Must be read before setAssociation, which overwrites the id that leads to the former
      // component.
      const former = container.getComponentInstance();
      container.setAssociation("component", component, suppressInvalidate);
      const current = container.getComponentInstance();
      // A component claimed by another container keeps that container and its models: after
      // b.setComponent(c), a.setComponent(null) leaves c untouched.
      if (former !== current && former?.oContainer === container) {
        former.setContainer()._inherit(ManagedObject._oEmptyPropagatedProperties, true);
      }
      current?.setContainer(container);
      handDown(container, true);
      return this;
    },

    setPropagateModel<This>(this: This, propagate?: boolean | null): This {
      const container = this as ComponentContainer;
      // Suppresses the redraw, as handDown applies the switch at once. Turning it off replaces
      // what the component had inherited with the empty set.
      container.setProperty("propagateModel", propagate, true);
      handDown(container, true);
      return this;
    },

    propagateProperties(which?: string | true): void {
      Control.prototype.propagateProperties.call(this, which);
      handDown(this, which);
    },

    onBeforeRendering(): void {
      const name = this.getName();
      // A component that is already set wins over `name`, and later drawings find the one created
      // here instead of creating another.
      if (name && !this.getComponentInstance()) {
        const configuration = {
          name,
          url: this.getUrl() ?? undefined,
          handleValidation: this.getHandleValidation(),
          settings: this.getSettings() ?? undefined,
        };
        // The component is created under the container's own owner id. The `true` suppresses
        // invalidation, because the drawing now under way shows the component anyway.
        this.setComponent(
          ownership.run(this._sOwnerId, () => vek.ui.component(configuration)),
          true,
        );
      }
      this.getComponentInstance()?.onBeforeRendering?.();
    },

    onAfterRendering(): void {
      this.getComponentInstance()?.onAfterRendering?.();
    },

    exit(): void {
      // Going through shownBy lets a component that has moved to another container outlive this
      // one.
      shownBy(this)?.destroy();
    },
  },
);

/** Nothing once another container has taken the component over. */
function shownBy(container: ComponentContainer): UIComponent | undefined {
  const component = container.getComponentInstance();
  return component?.oContainer === container ? component : undefined;
}

function handDown(container: ComponentContainer, which?: string | true): void {
  const shared = container.getPropagateModel() ? container._getPropertiesToPropagate() : undefined;
  shownBy(container)?._inherit(shared ?? ManagedObject._oEmptyPropagatedProperties, which);
}

declare global {
  interface VekTypes {
    "vek.ui.core.ComponentContainer": ComponentContainer;
  }
}

export default ComponentContainer;
