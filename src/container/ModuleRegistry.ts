export interface Module {
  exports: unknown;
}

/** Gives the module by returning it, or by filling `exports` or setting `module.exports`. */
type Factory = (require: (id: string) => unknown, exports: Record<string, unknown>, module: Module) => unknown;

declare global {
  /** The type of each module that is reached by its id. A module adds its own line. */
  interface ContainerModules {}
}

/** The plugin modules by id: the plugin's id, a dot and the module's name. Each runs once, when first required. */
export class ModuleRegistry {
  private readonly factories = new Map<string, Factory>();
  private readonly loaded = new Map<string, Module>();

  define(id: string, factory: Factory): void {
    this.factories.set(id, factory);
    this.loaded.delete(id);
  }

  require<Id extends string>(id: Id): Id extends keyof ContainerModules ? ContainerModules[Id] : unknown;
  require(id: string): unknown {
    return (this.loaded.get(id) ?? this.load(id)).exports;
  }

  ids(): string[] {
    return [...this.factories.keys()];
  }

  private load(id: string): Module {
    const factory = this.factories.get(id);
    if (!factory) throw new Error(`No module '${id}'`);
    const exports = {};
    const module: Module = { exports };
    this.loaded.set(id, module);
    try {
      module.exports = factory((other) => this.require(other), exports, module) ?? module.exports;
    } catch (error) {
      this.loaded.delete(id);
      throw error;
    }
    return module;
  }
}
