import type FileUploader from "vek/ui/unified/FileUploader";
import log from "vek.util.log";
import getText from "../helpers/getText";
import OverflowToolbar from "../OverflowToolbar";
import Title from "../Title";
import type Toolbar from "../Toolbar";
import ToolbarSpacer from "../ToolbarSpacer";
import type UploadCollection from "../UploadCollection";
import Placeholder from "../UploadCollectionToolbarPlaceholder";

/** The toolbar of an upload collection, with the title and the uploader. */
const uploadHeader = {
  _getListHeader(this: UploadCollection, count: number): void {
    const title = this._setNumberOfAttachmentsTitle(count);
    const given = this.getAggregation<Toolbar | null>("toolbar");
    if (given || !this._oList.getHeaderToolbar()) {
      this._oHeaderToolbar = given ?? createToolbar(this, title);
      this._iFileUploaderPH = given ? this._getFileUploaderPlaceHolderPosition(given) : 2;
      this._oList.setAggregation("headerToolbar", this._oHeaderToolbar, true);
      this._oList.removeAllAriaLabelledBy();
      if (!given) this._oList.addAriaLabelledBy(title);
    }
    this._oUploads.retireUsedUploader();
    this._setFileUploaderInToolbar(this._getFileUploader());
  },

  _getFileUploaderPlaceHolderPosition(toolbar: Toolbar): number {
    const position = toolbar.getContent().findIndex((child) => child instanceof Placeholder);
    if (position < 0) log.info("The toolbar of an upload collection holds no placeholder, so no files can be added");
    return position;
  },

  _setFileUploaderInToolbar(this: UploadCollection, uploader: FileUploader): void {
    if (this._iFileUploaderPH < 0 || uploader.getParent() === this._oHeaderToolbar) return;
    this._oHeaderToolbar?.insertAggregation("content", uploader, this._iFileUploaderPH, true);
  },

  _setNumberOfAttachmentsTitle(this: UploadCollection, count = 0): Title {
    const shown = this._oUploads.itemToReplace ? count - 1 : count;
    this._oNumberOfAttachmentsTitle ??= new Title(`${this.getId()}-numberOfAttachmentsTitle`);
    const text = this.getNumberOfAttachmentsText() || getText("UPLOADCOLLECTION_ATTACHMENTS", [shown]);
    return this._oNumberOfAttachmentsTitle.setText(text);
  },
};

function createToolbar(collection: UploadCollection, title: Title): Toolbar {
  collection._oOwnToolbar ??= new OverflowToolbar(`${collection.getId()}-toolbar`, {
    content: [title, new ToolbarSpacer()],
  });
  return collection._oOwnToolbar;
}

export default uploadHeader;
