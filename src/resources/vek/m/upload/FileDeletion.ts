/*
 * Carries a deletion from the user's question to its outcome. A file with an upload is aborted and
 * taken out of the list at once, whereas one without is reported to the app through an event.
 * Reported files stay in `reported`, and `withoutDeleted` filters them out of a list until the app
 * has removed them or `forget` gives up waiting. Files are remembered as notes rather than items,
 * because a binding may move a file to another item in the meantime.
 */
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

/** In milliseconds. An app tells of a refused deletion only by keeping the file, which then comes back. */
const PATIENCE = 10_000;

/** Deleting a file of an upload collection, and stopping its upload. Both ask the user first. */
export default class FileDeletion {
  /** The file that the user has answered about. */
  private asked?: FileNote;
  /** Confirmed, and not yet carried out by the app. */
  private reported: FileNote[] = [];
  /** Waiting files that the user has taken out of the list. */
  private readonly removed: Item[] = [];
  /**
   * The latest question about stopping an upload, kept so that it can be destroyed.
   */
  private dialog?: Dialog;

  constructor(private readonly collection: UploadCollection) {}

  ask(item: Item): void {
    const { collection } = this;
    collection._handleOk();
    // Checked after `_handleOk`, since settling an open rename can end in a refused name, which
    // blocks the deletion.
    if (collection._oRenaming.isRefused || !this.candidates.includes(item) || !item.getEnableDelete()) return;
    collection.sFocusId = null;
    const asked = fileNotes.of(item);
    const key = item.getFileName() ? "UPLOADCOLLECTION_DELETE_TEXT" : "UPLOADCOLLECTION_DELETE_WITHOUT_FILENAME_TEXT";
    MessageBox.show(getText(key, [item.getFileName()]), {
      title: getText("UPLOADCOLLECTION_DELETE_TITLE"),
      actions: [MessageBox.Action.OK, MessageBox.Action.CANCEL],
      dialogId: "messageBoxDeleteFile",
      styleClass: densityOf(collection),
      onClose: (action) => {
        // The collection may have been destroyed while the question was open.
        if (collection.bIsDestroyed) return;
        this.asked = asked;
        collection._onCloseMessageBoxDeleteItem(action);
      },
    });
  }

  /**
   * Failed uploads can be deleted too, though they are looked up apart from the collection's
   * items.
   */
  private get candidates(): Item[] {
    return [...this.collection._oUploads.files.failed, ...this.collection.getItems()];
  }

  onAnswer(action: string | null): void {
    const { asked, collection } = this;
    // The file is looked up again, as it may be gone or belong to another item by now; if it is
    // gone, nothing happens.
    const item = asked && this.candidates.find((one) => fileNotes.means(asked, one));
    if (action !== MessageBox.Action.OK || !item) return;
    const shown = collection.aItems.filter((one) => collection._oFileRows.of(one));
    // The focus goes to the next row, or else to the first other one. In A, B, C, deleting B leads
    // to C, and deleting C leads to A. With no other row, the uploader gets it.
    const successor = shown[shown.indexOf(item) + 1] ?? shown.find((other) => other !== item);
    collection.sFocusId = successor ? `${successor.getId()}-cli` : collection._oUploads.uploader?.getId();
    // One without an upload is the app's, and only the app can delete it.
    if (item._oUpload) this.takeOut(item);
    else this.report(item);
  }

  private report(item: Item): void {
    const { collection } = this;
    item._status = "toBeDeleted";
    // Noted before the event is fired, so that `withoutDeleted` already leaves the file out if a
    // handler leads there.
    this.reported.push(fileNotes.of(item));
    collection.lifetime.start("deletions", PATIENCE, () => this.forget());
    collection.invalidate();
    collection.fireFileDeleted({ item, documentId: item.getDocumentId() });
  }

  private takeOut(item: Item): void {
    const { collection } = this;
    collection._oUploads.abort(item);
    // The item has left the collection, so it is kept here for `destroy` to end.
    this.removed.push(item);
    collection.aItems = collection.aItems.filter((other) => other !== item);
    collection.removeItem(item);
    item._oUpload = undefined;
    collection.invalidate();
    collection._oUploads.releaseUploaders();
  }

  /** The app has not carried them out. */
  forget(): void {
    // `splice(0)` empties the list and returns what was in it, so an empty list causes no redraw.
    if (this.reported.splice(0).length > 0) this.collection.invalidate();
  }

  /** Also forgets the deletions that the app has carried out. */
  withoutDeleted(files: Item[]): Item[] {
    // A missing file counts as deleted only while its record is shown; under another record its
    // absence proves nothing, and the note stays.
    this.reported = this.reported.filter(
      (file) => !file.isOfShownRecord() || files.some((item) => fileNotes.means(file, item)),
    );
    const kept = files.filter((item) => !this.reported.some((file) => fileNotes.means(file, item)));
    // An item that is no longer reported but still listed was not deleted, so it becomes an
    // ordinary row again.
    for (const item of kept) if (item._status === "toBeDeleted") item._status = "display";
    return kept;
  }

  askToTerminate(item: Item): void {
    const { collection } = this;
    const fileName = item.getFileName();
    // Noted before the question opens, to tell this upload from older files of the same name once
    // it has arrived.
    const older = collection.getItems().flatMap((other) => (other === item ? [] : fileNotes.of(other)));
    const terminate = () => {
      const isUpload = (one: Item) =>
        one.getFileName() === fileName && !older.some((file) => fileNotes.means(file, one));
      const isListed = collection._oUploads.files.isOfShownRecord(item);
      const arrived = isListed && collection.getItems().find(isUpload);
      // The upload may have moved on while the user was deciding. A running one is aborted, one
      // that still has its upload is taken out, and one that has arrived as a new item is reported
      // for deletion.
      if (item._status === "uploading") collection._oUploads.abort(item);
      else if (item._oUpload) this.takeOut(item);
      else if (arrived) this.report(arrived);
      dialog.close();
      collection.invalidate();
    };
    const file = new StandardListItem().setTitle(fileName).setIcon(fileNames.iconOf(fileName));
    // The next dialog uses the same id, so an earlier one must go first.
    this.dialog?.destroy();
    const dialog = new Dialog(`${collection.getId()}deleteDialog`, {
      content: [new Text().setText(getText("UPLOADCOLLECTION_TERMINATE_TEXT")), new List({ items: [file] })],
      buttons: [
        new Button({ type: "Emphasized", press: terminate }).setText(getText("UPLOADCOLLECTION_OKBUTTON_TEXT")),
        new Button({ press: () => dialog.close() }).setText(getText("UPLOADCOLLECTION_CANCELBUTTON_TEXT")),
      ],
      afterClose: () => dialog.destroy(),
    }) as Dialog;
    this.dialog = dialog.setTitle(getText("UPLOADCOLLECTION_TERMINATE_TITLE"));
    dialog.addStyleClass(`vekMUCTerminateDialog vekUiPopupWithPadding ${densityOf(collection) ?? ""}`.trim()).open();
  }

  destroy(): void {
    this.dialog?.destroy();
    for (const item of this.removed) item.destroy();
  }
}

/**
 * Gives undefined where the collection is not rendered or has no compact ancestor.
 */
const densityOf = (collection: UploadCollection) =>
  collection.getDomRef()?.closest(".vekUiSizeCompact") ? "vekUiSizeCompact" : undefined;
