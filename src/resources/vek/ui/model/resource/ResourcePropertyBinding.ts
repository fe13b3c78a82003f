import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ClientPropertyBinding from "../ClientPropertyBinding";
import type { Value } from "../types";

interface ResourcePropertyBinding extends Declared<typeof ResourcePropertyBinding> {}

/** Binds one text of a resource model. The path is the text's key, so contexts mean nothing to it. */
const ResourcePropertyBinding = defineClass("vek.ui.model.resource.ResourcePropertyBinding").extends(
  ClientPropertyBinding,
  {},
  {
    isResolved(): boolean {
      return this.oValue !== null;
    },

    isRelative(): boolean {
      return false;
    },

    setValue(_value: Value): void {},
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.resource.ResourcePropertyBinding": ResourcePropertyBinding;
  }
}

export default ResourcePropertyBinding;
