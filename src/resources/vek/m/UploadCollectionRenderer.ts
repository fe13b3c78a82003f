/*
 * Wraps the collection's inner list in a `div` and leaves all further drawing to that list.
 */
import type RenderManager from "vek/ui/core/RenderManager";
import type UploadCollection from "./UploadCollection";

const UploadCollectionRenderer = {
  render(output: RenderManager, collection: UploadCollection): void {
    output.open("div", { root: collection, class: "vekMUC" }).renderControl(collection._oList).close("div");
  },
};

export default UploadCollectionRenderer;
