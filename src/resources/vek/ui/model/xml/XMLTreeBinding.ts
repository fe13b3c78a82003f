/*
 * Tells the client tree binding the children of a node, as path steps that the XML model can
 * resolve.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ClientTreeBinding from "../ClientTreeBinding";

interface XMLTreeBinding extends Declared<typeof XMLTreeBinding> {}

/** Shows the elements of an XML model as a tree. */
const XMLTreeBinding = defineClass("vek.ui.model.xml.XMLTreeBinding").extends(
  ClientTreeBinding,
  {},
  {
    _getChildNames(path: string): string[] {
      const element: Element | undefined = this.oModel._getObject(path)?.[0];
      const counts = new Map<string, number>();
      return [...(element?.children ?? [])].map(({ nodeName }) => {
        // The number counts among siblings of the same name, not among all: children a, b, a
        // become "a/0", "b/0", "a/1".
        const occurrence = counts.get(nodeName) ?? 0;
        counts.set(nodeName, occurrence + 1);
        return `${nodeName}/${occurrence}`;
      });
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.model.xml.XMLTreeBinding": XMLTreeBinding;
  }
}

export default XMLTreeBinding;
