import type RenderManager from "vek/ui/core/RenderManager";
import type FileUploader from "./FileUploader";
import fileChecks from "./fileUploader/fileChecks";

const FileUploaderRenderer = {
  render(output: RenderManager, uploader: FileUploader): void {
    output.open("div", {
      root: uploader,
      class: ["vekUiFup", uploader._getFormClass(), uploader.getButtonOnly() && "vekUiFupButtonOnly"],
      style: { width: uploader.getWidth() },
      title: uploader.getTooltip_AsString(),
    });
    if (!uploader.getButtonOnly()) output.renderControl(uploader._getField());
    output.renderControl(uploader._getButton());
    output.element("input", {
      id: `${uploader.getId()}-fu`,
      type: "file",
      hidden: "hidden",
      accept: fileChecks.accepted(uploader) || null,
      multiple: uploader.getMultiple() && "multiple",
      disabled: !uploader.getEnabled() && "disabled",
    });
    output.close("div");
  },
};

export default FileUploaderRenderer;
