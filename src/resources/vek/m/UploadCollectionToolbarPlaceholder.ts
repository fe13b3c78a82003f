/*
 * Draws an invisible `span`, so that the control takes up no room and only its position among the
 * toolbar's content matters.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Control from "vek/ui/core/Control";
import type RenderManager from "vek/ui/core/RenderManager";

interface UploadCollectionToolbarPlaceholder extends Declared<typeof UploadCollectionToolbarPlaceholder> {}

/** Marks where the button that adds files goes in an upload collection's toolbar. */
const UploadCollectionToolbarPlaceholder = defineClass("vek.m.UploadCollectionToolbarPlaceholder").extends(
  Control,
  { library: "vek.m" },
  {
    renderer(output: RenderManager, placeholder: Control): void {
      // The root element is written even though it is hidden, which gives the control an element
      // of its own in the page.
      output.element("span", { root: placeholder, style: { display: "none" } });
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.UploadCollectionToolbarPlaceholder": UploadCollectionToolbarPlaceholder;
  }
}

export default UploadCollectionToolbarPlaceholder;
