// biome-ignore-all lint/suspicious/noExplicitAny: settings and model values can be anything.
import type Model from "vek/ui/model/Model";

/** Where a value comes from. */
export interface Origin {
  model: Model | undefined;
  path: string | undefined;
}

/**
 * The first argument of a formatter marked `requiresIContext`: it stands for the value being formatted. Where that has
 * several parts, the methods take a part's index.
 */
export default class InterfaceContext {
  constructor(
    private readonly origins: Origin[],
    private readonly settings: Record<string, any>,
  ) {}

  /** An entry of the preprocessor's settings. */
  getSetting(name: string): any {
    return this.settings[name];
  }

  getModel<Kind extends Model = Model>(part = 0): Kind {
    return this.origins[part]?.model as Kind;
  }

  /** The absolute path. */
  getPath(part = 0): string | undefined {
    return this.origins[part]?.path;
  }

  /** The value, or what a path leads to from there. */
  getProperty(path = ""): any {
    const [target] = this.getInterface(path).origins;
    return target.model?.getProperty(target.path as string);
  }

  getObject(path?: string): any {
    return this.getProperty(path);
  }

  /** The same for one part, for a path from there, or both. */
  getInterface(partOrPath: number | string, relativePath?: string): InterfaceContext {
    const [part, path] = typeof partOrPath === "number" ? [partOrPath, relativePath] : [0, partOrPath];
    const origin = this.origins[part];
    if (!origin) throw new Error(`Invalid index of part: ${part}`);
    const { model } = origin;
    const target = path && origin.path ? model?.resolve(path, model.createBindingContext(origin.path)) : origin.path;
    return new InterfaceContext([{ model, path: target }], this.settings);
  }
}
