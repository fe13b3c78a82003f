import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import type Context from "vek/ui/model/Context";

interface Scope extends Declared<typeof Scope> {
  /** What the binding of `any` gave last. */
  _vValue: unknown;
  /** Why it gave nothing, such as the error of a formatter. */
  _vFailure: unknown;
  /** The fragments that are being inserted with this scope. */
  $mFragmentContexts: Set<string>;
}

/** The models and contexts that are visible at one point of a template. Formatters run on it. */
const Scope = defineClass("vek.ui.core.util.templating.Scope").extends(
  ManagedObject,
  { properties: { any: { type: "any" } } },
  {
    init(): void {
      this.$mFragmentContexts = new Set();
    },

    /** Unlike a property, this keeps undefined apart from null. */
    setAny<This>(this: This, value: unknown): This {
      (this as Scope)._vValue = value;
      return this;
    },

    /** The caller of the evaluation hears of a failure. */
    _updateOrEmpty(name: string): void {
      const scope = this as unknown as Scope;
      try {
        scope.updateProperty(name);
      } catch (error) {
        scope._vFailure = error;
      }
    },

    /** A scope that sees all that this one sees. */
    createChild(): Scope {
      return new Scope().setParent(this);
    },

    /** Makes a context, and its model, known under a variable's name; without one, as the default. */
    define(variable: string | undefined, context: Context): Scope {
      return (this as Scope).setModel(context.getModel(), variable).setBindingContext(context, variable);
    },

    /** The absolute path in the named model; nothing without the model, or a context for a relative path. */
    resolve({ model, path }: { model?: string; path?: string }): string | undefined {
      return this.getModel(model)?.resolve(path, this.getBindingContext(model));
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.core.util.templating.Scope": Scope;
  }
}

export default Scope;
