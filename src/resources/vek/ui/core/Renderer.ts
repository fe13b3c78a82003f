// biome-ignore-all lint/suspicious/noExplicitAny: each renderer takes its own class of control.
import Configuration from "./Configuration";
import type RenderManager from "./RenderManager";

/** Writes the markup of one class of controls. It holds no state: all controls of the class share it. */
export interface ControlRenderer {
  render(output: RenderManager, control: any): void;
}

/** A renderer that falls back to its base for what it does not define. */
type Derived<Base, Own> = Omit<Base, keyof Own | "extend"> & Own & Extensible;

export interface Extensible {
  /** Derives a renderer from this one and publishes it under the name. */
  extend<Base, Own extends object>(
    this: Base,
    name: string,
    members?: Own & ThisType<Omit<Base, keyof Own> & Own>,
  ): Derived<Base, Own>;
}

interface Root {
  /** Derives a renderer from the root and publishes it under the name. */
  extend<Own extends object>(name: string, members?: Own): Derived<Root, Own>;
  /** Derives a renderer from any other, which it knows as `_super`. */
  extend<Base extends object, Own extends object = object>(
    base: Base,
    members?: Own & ThisType<Omit<Base, keyof Own> & Own>,
  ): Derived<Omit<Base, "_super">, Own> & { _super: Base };
  /** The CSS value for an alignment; empty where nothing needs to be written. */
  getTextAlign(align?: string | null, direction?: string | null): "left" | "right" | "center" | "";
}

/** The ancestor of renderers. */
const Renderer: Root = {
  extend(nameOrBase: string | object, members?: object) {
    if (typeof nameOrBase === "string") return deriveNamed(Renderer, nameOrBase, members);
    return Object.assign(derive(nameOrBase), { _super: nameOrBase }, members);
  },

  getTextAlign(align, direction) {
    const isPageRTL = Configuration.current.getRTL();
    const isTextRTL = direction === "RTL" || (direction !== "LTR" && isPageRTL);
    switch (align) {
      case "Begin":
        return isTextRTL ? "right" : "left";
      case "End":
        return isTextRTL ? "left" : "right";
      case "Left":
        return isPageRTL || isTextRTL ? "left" : "";
      case "Right":
        return isPageRTL && isTextRTL ? "" : "right";
      case "Center":
        return "center";
      default:
        return "";
    }
  },
};

function derive(base: object): any {
  const derived = Object.create(base);
  derived.extend = (name: string, members?: object) => deriveNamed(derived, name, members);
  return derived;
}

function deriveNamed(base: object, name: string, members?: object): any {
  const derived = Object.assign(derive(base), members);
  vek.util.setObject(name, derived);
  return derived;
}

export default Renderer;
