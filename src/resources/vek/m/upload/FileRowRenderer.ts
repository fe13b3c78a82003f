/*
 * Writes the content of a file's row from the parts that the row chose just before the drawing:
 * picture first, then name and details, then buttons. It creates no controls itself and relies on
 * `_oParts` being filled.
 */
import type Control from "vek/ui/core/Control";
import Renderer from "vek/ui/core/Renderer";
import type RenderManager from "vek/ui/core/RenderManager";
import CustomListItemRenderer from "../CustomListItemRenderer";
import type FileRow from "./FileRow";

const FileRowRenderer = Renderer.extend(CustomListItemRenderer, {
  renderLIContent(output: RenderManager, row: FileRow): void {
    const item = row._oUploadCollectionItem;
    const { picture, name, progress, failure, buttons } = row._oParts;
    const isInRename = row._status === "Edit";
    output.renderControl(picture);
    output.open("span", { id: `${item.getId()}-container`, class: "vekMUCTextButtonContainer" });
    output.open("div", { class: ["vekMUCTextContainer", isInRename && "vekMUCEditMode"] }).renderControl(name);
    // While a file is uploading, the label takes the place of markers, attributes and statuses.
    if (progress) {
      output.renderControl(progress);
    } else {
      if (item.getMarkers().length > 0) {
        // During renaming the markers are still rendered, but hidden.
        output.open("div", { class: "vekMUCObjectMarkerContainer", style: { display: isInRename && "none" } });
        output.renderControls(item.getMarkers()).close("div");
      }
      renderSeparated(output, "vekMUCAttrContainer", item.getAllAttributes());
      // A failure comes before the item's own statuses; without one, the empty array vanishes in
      // `flat`.
      renderSeparated(output, "vekMUCStatusContainer", [failure ?? [], item.getStatuses()].flat());
    }
    output.close("div").open("div", { class: "vekMUCBtnContainer" }).renderControls(buttons).close("div").close("span");
  },
});

function renderSeparated(output: RenderManager, styleClass: string, controls: Control[]): void {
  const shown = controls.filter((control) => control.getVisible());
  if (controls.length === 0) return;
  output.open("div", { class: styleClass });
  for (const control of controls) {
    // With a hidden control followed by two visible ones, the indexes are -1, 0 and 1, so a single
    // separator precedes the last.
    if (shown.indexOf(control) > 0)
      output.element("div", { class: "vekMUCSeparator", "aria-hidden": true }, "\u00a0\u00b7\u00a0");
    output.renderControl(control);
  }
  output.close("div");
}

export default FileRowRenderer;
