import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Binding from "./Binding";
import type { MaybeContext } from "./types";

interface ContextBinding extends Declared<typeof ContextBinding> {
  oElementContext: MaybeContext;
}

/** Points at one object; what is bound below it takes that as its context. */
const ContextBinding = defineClass("vek.ui.model.ContextBinding").extends(
  Binding,
  { abstract: true },
  {
    oElementContext: null as MaybeContext,

    getBoundContext(): MaybeContext {
      return this.oElementContext;
    },

    /** While the next object is being read: a context of the place where it is to be, null if that is unknown. */
    _getAwaitedContext(): MaybeContext {
      return undefined;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.ContextBinding": ContextBinding;
  }
}

export default ContextBinding;
