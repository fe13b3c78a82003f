/*
 * Takes files from the chooser through the request to its result. A choice turns each file into an
 * item with the status "pending"; the start of its request makes that "uploading", and the end
 * makes it "display" on success and "pending" again otherwise. An item keeps its file and uploader
 * in _oUpload, by which the uploader's events find the item again. Instant uploads are sent right
 * after the change event and stand in aItems, while other files join the items aggregation and
 * wait for upload().
 */
import type { VekEvent } from "vek/ui/base/Event";
import FileUploader from "vek/ui/unified/FileUploader";
import fileChecks from "vek/ui/unified/fileUploader/fileChecks";
import type { Pair } from "vek/ui/unified/fileUploader/sendFile";
import log from "vek.util.log";
import getText from "../helpers/getText";
import type UploadCollection from "../UploadCollection";
import UploadCollectionItem from "../UploadCollectionItem";
import type UploadCollectionParameter from "../UploadCollectionParameter";

type Item = UploadCollectionItem;

/** A file's way from the chooser to the server. */
const uploadFlow = {
  /** The uploader that takes the next choice, with the collection's present settings. */
  _getFileUploader(this: UploadCollection): FileUploader {
    // The uploader is kept between calls but gets its settings anew at each, so it follows changes
    // of the collection. A refused rename disables it until the name is settled.
    this._oFileUploader ??= createUploader(this);
    return this._oFileUploader
      .setEnabled(this.getUploadEnabled() && !this.sErrorState)
      .setMultiple(this.getMultiple())
      .setFileType(this.getFileType())
      .setMimeType(this.getMimeType())
      .setMaximumFileSize(this.getMaximumFileSize())
      .setMaximumFilenameLength(this.getMaximumFilenameLength());
  },

  /** @param item The file for which the user is to choose a new version. */
  openFileDialog(this: UploadCollection, item?: Item): UploadCollection {
    const input = this._oFileUploader?._getFileInput();
    // A new version replaces one file, so no dialog opens where several could be chosen.
    if (item && this._oFileUploader?.getMultiple()) {
      log.warning("Version Upload cannot be used in multiple upload mode");
    } else if (input && !input.disabled) {
      // A call without an item keeps the one that was marked for replacement before.
      this._oItemToUpdate = item ?? this._oItemToUpdate;
      input.click();
    }
    return this;
  },

  _onChange(this: UploadCollection, uploader: FileUploader, files: File[]): void {
    // If a new version of the marked item is already on its way, a further choice adds plain new
    // files and replaces nothing.
    const replacedItem = isBeingReplaced(this) ? null : this._oItemToUpdate;
    const items = files.map((file) => {
      const item = new UploadCollectionItem().setFileName(file.name);
      item._status = "pending";
      item._oUpload = { file, uploader, replacedItem };
      return item;
    });
    // From here on the items hold the files, so emptying the uploader loses none.
    uploader.clear();
    if (this.getInstantUpload()) {
      // These items get the collection as their parent without joining its items aggregation.
      this.aItems.unshift(...items.map((item) => item.setParent(this, null, true)));
    } else {
      // Inserting at 0, 1, 2 keeps the order of the choice, in front of the files that were there
      // before.
      for (const [index, item] of items.entries()) this.insertItem(item, index);
      this._aFileUploadersForPendingUpload.push(uploader);
      this._bFocusFileUploader = true;
    }
    this.fireChange({ files });
    // Sent after the event, so that a listener can still set the URL or parameters. It may also
    // have destroyed the collection.
    if (this.getInstantUpload() && !this.bIsDestroyed) send(this, items);
  },

  /** Sends the files that wait; also those whose upload has failed. */
  upload(this: UploadCollection): void {
    send(this, this.getItems());
  },

  /** Its end is marked, since the number of the request follows it in a header. */
  _encodeToAscii: (fileName: string): string => `${encodeURIComponent(fileName)};`,

  _abortUpload(this: UploadCollection, item: Item): void {
    if (item._status !== "uploading") return;
    const uploader = item._oUpload?.uploader ?? this._oFileUploader;
    // The request is known by the header that start gave it, so name and value must be made here
    // just as they are there.
    uploader?.abort(this._headerParamConst.fileNameRequestIdName, requestMarkOf(this, item));
  },

  /** Ends the uploaders whose files have all been sent, or taken out of the list. */
  _releaseUploaders(this: UploadCollection): void {
    // One uploader may serve several files. If two of three have arrived, the third still refers
    // to it, and it must live on.
    const needed = this.getItems().map((item) => item._oUpload?.uploader);
    const waiting = this._aFileUploadersForPendingUpload;
    this._aFileUploadersForPendingUpload = waiting.filter((uploader) => needed.includes(uploader));
    for (const uploader of waiting) if (!needed.includes(uploader)) uploader.destroy();
    // The one just destroyed may be the current one; the next request for an uploader then makes
    // another.
    if (this._oFileUploader?.bIsDestroyed) this._oFileUploader = undefined;
    if (!isBeingReplaced(this) && waiting.length > 0) this._oItemToUpdate = null;
  },
};

function createUploader(collection: UploadCollection): FileUploader {
  // Several uploaders can exist at once while files wait, so a counter keeps their ids apart.
  const id = `${collection.getId()}-${++collection._iFUCounter}-uploader`;
  const uploader = new FileUploader(id, { buttonOnly: true, icon: "vek-icon://add" })._asOwnPart();
  const withItem = (handle: typeof start) => (event: VekEvent) => {
    // Compares the file objects, not their names, so two files of the same name are not confused.
    // Events for a file without an item are dropped.
    const item = itemsOf(collection).find(({ _oUpload }) => _oUpload?.file === event.getParameter("file"));
    if (item) handle(collection, item, event);
  };
  for (const name of Object.keys(fileChecks.events)) {
    uploader.attachEvent(name, (event: VekEvent) => {
      // Without this, the next choice would still count as a new version of the marked item.
      endReplacing(collection);
      collection.fireEvent(name, event.getParameters());
    });
  }
  return uploader
    .setButtonText(getText("UPLOADCOLLECTION_ADD"))
    .attachChange((event: VekEvent) => collection._onChange(uploader, event.getParameter("files")))
    .attachCancel(() => endReplacing(collection))
    .attachUploadStart(withItem(start))
    .attachUploadProgress(withItem(showProgress))
    .attachUploadComplete(withItem(finish))
    .attachUploadAborted(withItem(finish));
}

/**
 * An item may occur twice here, which is fine for finding one but not for counting.
 */
const itemsOf = (collection: UploadCollection) => [...collection.aItems, ...collection.getItems()];

/**
 * "my file.txt" with request number 3 gives "my%20file.txt;3". The name of the file itself comes
 * first, so renaming the item during the upload does not change the mark.
 */
const requestMarkOf = (collection: UploadCollection, item: Item) =>
  collection._encodeToAscii(item._oUpload?.file.name ?? item.getFileName()) + item._requestIdName;

/**
 * Parameters without a name are left out; a missing value is sent as empty text.
 */
const pairsOf = (parameters: UploadCollectionParameter[]): Pair[] =>
  parameters.flatMap((one) => (one.getName() ? { name: one.getName() as string, value: one.getValue() ?? "" } : []));

/** Whether the new version has been chosen, and is still on its way. */
function isBeingReplaced(collection: UploadCollection): boolean {
  const replaces = (item: Item) => item._oUpload?.replacedItem === collection._oItemToUpdate;
  // The check for a replaced item is needed because null would equal null when nothing is marked.
  // An item without a parent has been taken out and no longer counts.
  return itemsOf(collection).some((item) => item.getParent() && item._oUpload?.replacedItem && replaces(item));
}

function endReplacing(collection: UploadCollection): void {
  // Cancelling a later dialog must not end a replacement whose file is already chosen.
  if (!collection._oItemToUpdate || isBeingReplaced(collection)) return;
  collection._oItemToUpdate = null;
  collection.invalidate();
}

function send(collection: UploadCollection, items: Item[]): void {
  for (const { _status, _oUpload } of items) {
    if (_status === "pending") _oUpload?.uploader.setUploadUrl(collection.getUploadUrl()).upload([_oUpload.file]);
  }
}

function start(collection: UploadCollection, item: Item, event: VekEvent): void {
  const { requestIdName, fileNameRequestIdName } = collection._headerParamConst;
  item._status = "uploading";
  item._percentUploaded = 0;
  // Must be set before the headers are built below, since the mark of the request ends with this
  // number.
  item._requestIdName = String(++collection._requestIdValue);
  event.getParameter("requestParameters").push(...pairsOf(collection.getParameters()));
  event
    .getParameter("requestHeaders")
    .push(
      ...pairsOf(collection.getHeaderParameters()),
      { name: requestIdName, value: item._requestIdName },
      { name: fileNameRequestIdName, value: requestMarkOf(collection, item) },
    );
  collection.invalidate();
  collection.fireUploadStart({
    ...event.getParameters(),
    item,
    replacedItem: item._oUpload?.replacedItem ?? undefined,
  });
}

function showProgress(collection: UploadCollection, item: Item, event: VekEvent): void {
  // Rounds down, so 999 of 1000 bytes show 99. For an empty file 0 / 0 is NaN, which becomes 0.
  item._percentUploaded = Math.floor((event.getParameter("loaded") / event.getParameter("total")) * 100) || 0;
  collection._oRows.get(item)?._showProgress();
}

/** A waiting file that has not arrived goes on waiting; an instant one leaves the list. */
function finish(collection: UploadCollection, item: Item, event: VekEvent): void {
  const hasArrived = Boolean(event.getParameter("success"));
  // Read first, because _oUpload may be cleared below. A waiting file that failed keeps it, so
  // that upload() can send it again.
  const replacedItem = item._oUpload?.replacedItem ?? undefined;
  const isOwn = collection._isOwnItem(item);
  item._status = hasArrived ? "display" : "pending";
  item._percentUploaded = hasArrived ? 100 : 0;
  if (hasArrived || isOwn) item._oUpload = undefined;
  // The app knows nothing of this item, and could neither rename nor delete it.
  if (isOwn) item.setVisibleEdit(false).setVisibleDelete(false);
  // Has to come after _oUpload is cleared, or this item would still count as a replacement on its
  // way.
  if (replacedItem) endReplacing(collection);
  collection.invalidate();
  const name = event.getId() === "uploadAborted" ? "uploadTerminated" : "uploadComplete";
  collection.fireEvent(name, { ...event.getParameters(), item, replacedItem });
  // A listener may have destroyed the collection.
  if (!collection.bIsDestroyed) collection._releaseUploaders();
}

export default uploadFlow;
