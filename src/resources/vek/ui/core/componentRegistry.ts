export interface RegisteredObject {
  getId(): string;
}

const components = new Map<string, RegisteredObject>();

/** The living components by id. */
const componentRegistry = {
  registerObject(component: RegisteredObject): void {
    const id = component.getId();
    if (components.has(id) && components.get(id) !== component) {
      throw new Error(`Error: adding object "component" with duplicate id '${id}'`);
    }
    components.set(id, component);
  },

  deregisterObject(component: RegisteredObject): void {
    if (components.get(component.getId()) === component) components.delete(component.getId());
  },

  getComponent: <Component = VekComponent>(id?: string | null) => components.get(id ?? "") as Component | undefined,

  _getComponents: <Component = VekComponent>() => [...components.values()] as Component[],
};

type VekComponent = VekTypes extends { "vek.ui.core.Component": infer Component } ? Component : RegisteredObject;

export default componentRegistry;
