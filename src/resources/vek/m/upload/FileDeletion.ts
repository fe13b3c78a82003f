import type { VekEvent } from "vek/ui/base/Event";
import Button from "../Button";
import Dialog from "../Dialog";
import getText from "../helpers/getText";
import List from "../List";
import MessageBox from "../MessageBox";
import StandardListItem from "../StandardListItem";
import Text from "../Text";
import type UploadCollection from "../UploadCollection";
import type UploadCollectionItem from "../UploadCollectionItem";
import fileNames from "./fileNames";
import fileNotes, { type FileNote } from "./fileNotes";

type Item = UploadCollectionItem;

export interface Deletion extends FileNote {
  _iLineNumber: number;
  _status?: "toBeDeleted";
}

/** In milliseconds. An app tells of a refused deletion only by keeping the file, which then comes back. */
const PATIENCE = 10_000;

/** Deleting a file of an upload collection, and stopping its upload. Both ask the user first. */
const fileDeletion = {
  _handleDelete(this: UploadCollection, _event: VekEvent, item: Item): void {
    this._handleOk();
    if (this.sErrorState || !this.getItems().includes(item) || !item.getEnableDelete()) return;
    this.sFocusId = null;
    this._oItemForDelete = noteOf(this, item);
    const key = item.getFileName() ? "UPLOADCOLLECTION_DELETE_TEXT" : "UPLOADCOLLECTION_DELETE_WITHOUT_FILENAME_TEXT";
    MessageBox.show(getText(key, [item.getFileName()]), {
      title: getText("UPLOADCOLLECTION_DELETE_TITLE"),
      actions: [MessageBox.Action.OK, MessageBox.Action.CANCEL],
      dialogId: "messageBoxDeleteFile",
      styleClass: densityOf(this),
      onClose: (action) => this.bIsDestroyed || this._onCloseMessageBoxDeleteItem(action),
    });
  },

  _onCloseMessageBoxDeleteItem(this: UploadCollection, action: string | null): void {
    const deletion = this._oItemForDelete;
    const item = deletion && this.getItems().find((one) => fileNotes.means(deletion, one));
    if (action !== MessageBox.Action.OK || !item) return;
    const shown = this.aItems.filter((one) => this._oRows.has(one));
    const successor = shown[shown.indexOf(item) + 1] ?? shown.find((other) => other !== item);
    this.sFocusId = successor ? `${successor.getId()}-cli` : this._oUploads.uploader?.getId();
    if (this.getInstantUpload()) {
      report(this, item, deletion);
      return;
    }
    this._oUploads.abort(item);
    this._aDeletedItemForPendingUpload.push(item);
    this.aItems = this.aItems.filter((other) => other !== item);
    this.removeItem(item);
    item._oUpload = undefined;
    this._oUploads.releaseUploaders();
  },

  /** A list that was read again and is as long as before tells that the deletions have failed. */
  updateItems(this: UploadCollection): void {
    const count = this.getItems().length;
    this.updateAggregation("items");
    if (this.getItems().length === count) forgetDeletions(this);
  },

  /** Also forgets the deletions that the app has carried out. */
  _withoutDeleted(this: UploadCollection, files: Item[]): Item[] {
    this._aDeletions = this._aDeletions.filter((deletion) => files.some((item) => fileNotes.means(deletion, item)));
    const kept = files.filter((item) => !this._aDeletions.some((deletion) => fileNotes.means(deletion, item)));
    for (const item of kept) if (item._status === "toBeDeleted") item._status = "display";
    return kept;
  },

  _handleTerminate(this: UploadCollection, _event: VekEvent, item: Item): void {
    const fileName = item.getFileName();
    const older = this.getItems().flatMap((other) => (other === item ? [] : noteOf(this, other)));
    const terminate = () => {
      const isUpload = (one: Item) =>
        one.getFileName() === fileName && !older.some((note) => fileNotes.means(note, one));
      const arrived = this.getItems().find(isUpload);
      if (item._status === "uploading") this._oUploads.abort(item);
      else if (arrived) report(this, arrived, noteOf(this, arrived));
      dialog.close();
      this.invalidate();
    };
    const file = new StandardListItem().setTitle(fileName).setIcon(fileNames.iconOf(fileName));
    this._oTerminateDialog?.destroy();
    const dialog = new Dialog(`${this.getId()}deleteDialog`, {
      content: [new Text().setText(getText("UPLOADCOLLECTION_TERMINATE_TEXT")), new List({ items: [file] })],
      buttons: [
        new Button({ type: "Emphasized", press: terminate }).setText(getText("UPLOADCOLLECTION_OKBUTTON_TEXT")),
        new Button({ press: () => dialog.close() }).setText(getText("UPLOADCOLLECTION_CANCELBUTTON_TEXT")),
      ],
      afterClose: () => dialog.destroy(),
    }) as Dialog;
    this._oTerminateDialog = dialog.setTitle(getText("UPLOADCOLLECTION_TERMINATE_TITLE"));
    dialog.addStyleClass(`vekMUCTerminateDialog vekUiPopupWithPadding ${densityOf(this) ?? ""}`.trim()).open();
  },
};

const densityOf = (collection: UploadCollection) =>
  collection.getDomRef()?.closest(".vekUiSizeCompact") ? "vekUiSizeCompact" : undefined;

function noteOf(collection: UploadCollection, item: Item): Deletion {
  return { ...fileNotes.of(item), _iLineNumber: collection.indexOfItem(item) };
}

function report(collection: UploadCollection, item: Item, deletion: Deletion): void {
  item._status = deletion._status = "toBeDeleted";
  collection._aDeletions.push({ ...deletion, item });
  collection.lifetime.start("deletions", PATIENCE, () => forgetDeletions(collection));
  collection.invalidate();
  collection.fireFileDeleted({ item, documentId: item.getDocumentId() });
}

function forgetDeletions(collection: UploadCollection): void {
  if (collection._aDeletions.splice(0).length > 0) collection.invalidate();
}

export default fileDeletion;
