/*
 * Maps names to service factories in one module-wide map, which all importers share. `register`
 * and `unregister` return the registry, so calls can be chained.
 */
import type ServiceFactory from "./ServiceFactory";

interface Registry {
  register(name: string, factory: ServiceFactory): Registry;
  unregister(name: string): Registry;
  get(name: string): ServiceFactory | undefined;
}

const factories = new Map<string, ServiceFactory>();

/** Where components find the factories that their descriptors name. */
const ServiceFactoryRegistry: Registry = Object.assign(Object.create(null), {
  register(name, factory) {
    // A second factory under the same name replaces the first.
    factories.set(name, factory);
    return ServiceFactoryRegistry;
  },

  unregister(name) {
    factories.delete(name);
    return ServiceFactoryRegistry;
  },

  // Gives undefined for an unknown name.
  get: (name) => factories.get(name),
} satisfies Registry);

export default ServiceFactoryRegistry;
