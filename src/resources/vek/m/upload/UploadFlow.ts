import type { VekEvent } from "vek/ui/base/Event";
import FileUploader from "vek/ui/unified/FileUploader";
import fileChecks from "vek/ui/unified/fileUploader/fileChecks";
import type { Pair } from "vek/ui/unified/fileUploader/sendFile";
import log from "vek.util.log";
import getText from "../helpers/getText";
import type UploadCollection from "../UploadCollection";
import UploadCollectionItem from "../UploadCollectionItem";
import type UploadCollectionParameter from "../UploadCollectionParameter";
import fileNotes, { type FileNote } from "./fileNotes";
import OwnFiles from "./OwnFiles";
import rememberRecord from "./rememberRecord";
import UnseenFailures from "./UnseenFailures";

type Item = UploadCollectionItem;

/** A file's way from the chooser to the server: its item is "pending", then "uploading", then "display". */
export default class UploadFlow {
  private next?: FileUploader;
  /** Those that hold files which wait for `upload`. */
  private waiting: FileUploader[] = [];
  /** The file for which a new version is being chosen. */
  private toReplace?: FileNote;
  /** That for which files are being chosen: until a photo is taken, the page may have gone on to the next one. */
  private record?: ReturnType<typeof rememberRecord> & { name: string };
  /** The uploader that had the focus makes way at the next drawing. */
  private owesFocus = false;
  private uploaderCount = 0;
  private requestCount = 0;
  /** The names of the request headers that carry a request's number, and its mark. */
  private readonly headers: { number: string; mark: string };
  readonly files: OwnFiles;
  private readonly failures: UnseenFailures;

  constructor(private readonly collection: UploadCollection) {
    this.files = new OwnFiles(collection);
    this.failures = new UnseenFailures(collection);
    const now = Date.now();
    this.headers = { number: `requestId${now}`, mark: `fileNameRequestId${now}` };
  }

  /** The one that takes the next choice. */
  get uploader(): FileUploader | undefined {
    return this.next;
  }

  /** A new version that is being chosen or sent takes the place of its file, until it has failed. */
  withoutReplaced(items: Item[]): Item[] {
    const versions = this.files.underWay.filter(({ _oUpload }) => !_oUpload?.hasFailed);
    const replaced = [this.toReplace, ...versions.map(({ _oUpload }) => _oUpload?.replaced)];
    const notes = replaced.filter((file) => file !== undefined);
    return items.filter((item) => !notes.some((file) => fileNotes.means(file, item)));
  }

  /** An uploader that holds waiting files makes way for a fresh one. */
  retireUsedUploader(): void {
    if (!this.next || !this.waiting.includes(this.next)) return;
    this.next.setVisible(false);
    this.next = undefined;
  }

  /** The uploader that takes the next choice, with the collection's present settings. */
  provideUploader(): FileUploader {
    const { collection } = this;
    this.next ??= this.createUploader();
    return this.next
      .setEnabled(collection.getUploadEnabled() && !collection._oRenaming.isRefused)
      .setMultiple(collection.getMultiple())
      .setFileType(collection.getFileType())
      .setMimeType(collection.getMimeType())
      .setMaximumFileSize(collection.getMaximumFileSize())
      .setMaximumFilenameLength(collection.getMaximumFilenameLength());
  }

  private createUploader(): FileUploader {
    const { collection } = this;
    const id = `${collection.getId()}-${++this.uploaderCount}-uploader`;
    const uploader = new FileUploader(id, { buttonOnly: true, icon: "vek-icon://add" })._asOwnPart();
    uploader._beforeChoice = () => {
      this.record = { ...rememberRecord(collection), name: this.failures.nameRecordOf(collection) };
    };
    const withItem = (step: (item: Item, event: VekEvent) => void) => (event: VekEvent) => {
      const item = this.files.underWay.find(({ _oUpload }) => _oUpload?.file === event.getParameter("file"));
      if (item) step.call(this, item, event);
    };
    for (const name of Object.keys(fileChecks.events)) {
      uploader.attachEvent(name, (event: VekEvent) => {
        this.endReplacing();
        collection.fireEvent(name, event.getParameters());
      });
    }
    return uploader
      .setButtonText(getText("UPLOADCOLLECTION_ADD"))
      .attachChange((event: VekEvent) => this.take(uploader, event.getParameter("files")))
      .attachCancel(() => this.endReplacing())
      .attachUploadStart(withItem(this.start))
      .attachUploadProgress(withItem(this.showProgress))
      .attachUploadComplete(withItem(this.finish))
      .attachUploadAborted(withItem(this.finish));
  }

  /** After a drawing. */
  restoreFocus(): void {
    if (this.owesFocus) this.next?.focus();
    this.owesFocus = false;
  }

  openChooser(toReplace?: Item): void {
    const input = this.next?._getFileInput();
    if (toReplace && this.next?.getMultiple()) {
      log.warning("Version Upload cannot be used in multiple upload mode");
    } else if (input && !input.disabled) {
      if (toReplace) this.toReplace = fileNotes.of(toReplace);
      input.click();
    }
  }

  private take(uploader: FileUploader, files: File[]): void {
    const { collection } = this;
    const isInstant = collection.getInstantUpload();
    const { record, toReplace: replaced } = this;
    const isLate = record && !record.isShown();
    this.record = this.toReplace = undefined;
    const items = files.map((file) => {
      const item = new UploadCollectionItem().setFileName(file.name);
      item._status = "pending";
      item._oUpload = { file, uploader, replaced, isInstant, hasFailed: isLate };
      return item;
    });
    uploader.clear();
    // Whoever chooses a file once more need not take out the one that has failed.
    for (const item of isLate ? [] : this.files.failed) {
      if (files.some((file) => isSame(file, item._oUpload?.file))) item._oUpload = undefined;
    }
    this.files.add(items, isLate ? record : undefined);
    if (!isInstant) {
      this.waiting.push(uploader);
      this.owesFocus = true;
    }
    if (isLate) {
      for (const { name } of files) this.failures.add(record.name, name);
      return;
    }
    collection.fireChange({ files });
    if (isInstant && !collection.bIsDestroyed) this.send(items);
  }

  /** Those of the shown record, also those whose upload has failed. */
  sendWaiting(): void {
    this.send([...this.files.failed, ...this.collection.getItems()]);
  }

  /** Those of them that are pending. */
  send(items: Item[]): void {
    const { collection } = this;
    for (const { _status, _oUpload } of items) {
      if (_status === "pending") _oUpload?.uploader.setUploadUrl(collection.getUploadUrl()).upload([_oUpload.file]);
    }
  }

  private start(item: Item, event: VekEvent): void {
    const { collection, headers } = this;
    item._status = "uploading";
    item._percentUploaded = 0;
    if (item._oUpload) item._oUpload.hasFailed = false;
    item._requestIdName = String(++this.requestCount);
    event.getParameter("requestParameters").push(...pairsOf(collection.getParameters()));
    event
      .getParameter("requestHeaders")
      .push(
        ...pairsOf(collection.getHeaderParameters()),
        { name: headers.number, value: item._requestIdName },
        { name: headers.mark, value: requestMarkOf(item) },
      );
    collection.invalidate();
    collection.fireUploadStart({ ...event.getParameters(), item, replacedItem: this.findReplaced(item) });
  }

  private showProgress(item: Item, event: VekEvent): void {
    item._percentUploaded = Math.floor((event.getParameter("loaded") / event.getParameter("total")) * 100) || 0;
    this.collection._oFileRows.of(item)?._showProgress();
  }

  abort(item: Item): void {
    if (item._status !== "uploading") return;
    (item._oUpload?.uploader ?? this.next)?.abort(this.headers.mark, requestMarkOf(item));
  }

  /** A file that has not arrived stays: the page may have the only copy of a photo. What the user has stopped leaves. */
  private finish(item: Item, event: VekEvent): void {
    const { collection } = this;
    const hasArrived = Boolean(event.getParameter("success"));
    const replacedItem = this.findReplaced(item);
    const isStopped = event.getId() === "uploadAborted";
    const isInstant = item._oUpload?.isInstant;
    item._status = hasArrived ? "display" : "pending";
    item._percentUploaded = hasArrived ? 100 : 0;
    if (hasArrived || (isInstant && isStopped)) item._oUpload = undefined;
    else if (item._oUpload) item._oUpload.hasFailed = !isStopped;
    // The app knows nothing of this item, and could neither rename nor delete it.
    if (isInstant && hasArrived) {
      item.setVisibleEdit(false).setVisibleDelete(false);
      this.files.noteArrival(item);
    }
    collection.invalidate();
    collection.fireEvent(isStopped ? "uploadTerminated" : "uploadComplete", {
      ...event.getParameters(),
      item,
      replacedItem,
    });
    if (collection.bIsDestroyed) return;
    this.releaseUploaders();
    const isSeen = this.files.isOfShownRecord(item) && collection.getDomRef()?.checkVisibility();
    if (!hasArrived && !isStopped && !isSeen) this.failures.add(this.failures.nameRecordOf(item), item.getFileName());
  }

  /** As it is listed now, or else as it was. */
  private findReplaced(item: Item): Item | undefined {
    const file = item._oUpload?.replaced;
    return file && (this.collection.getItems().find((one) => fileNotes.means(file, one)) ?? file.item);
  }

  private endReplacing(): void {
    if (!this.toReplace) return;
    this.toReplace = undefined;
    this.collection.invalidate();
  }

  /** Ends the uploaders whose files have all been sent, or taken out of the list. */
  releaseUploaders(): void {
    const needed = this.files.underWay.map((item) => item._oUpload?.uploader);
    const { waiting } = this;
    this.waiting = waiting.filter((uploader) => needed.includes(uploader));
    for (const uploader of waiting) if (!needed.includes(uploader)) uploader.destroy();
    if (this.next?.bIsDestroyed) this.next = undefined;
  }

  destroy(): void {
    this.files.destroy();
    for (const uploader of [this.next, ...this.waiting]) uploader?.destroy();
  }
}

/** A phone calls every new photo the same. */
const isSame = (file: File, other?: File) =>
  file.name === other?.name && file.size === other.size && file.lastModified === other.lastModified;

/** The end of the name is marked, since the number of the request follows it. */
function requestMarkOf(item: Item): string {
  return `${encodeURIComponent(item._oUpload?.file.name ?? item.getFileName())};${item._requestIdName}`;
}

function pairsOf(parameters: UploadCollectionParameter[]): Pair[] {
  return parameters.flatMap((one) =>
    one.getName() ? { name: one.getName() as string, value: one.getValue() ?? "" } : [],
  );
}
