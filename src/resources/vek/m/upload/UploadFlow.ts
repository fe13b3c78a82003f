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

/** A file's way from the chooser to the server: its item is "pending", then "uploading", then "display". */
export default class UploadFlow {
  private next?: FileUploader;
  /** Those that hold files which wait for `upload`. */
  private waiting: FileUploader[] = [];
  /** Waiting files, while the items around them are read anew. */
  private spared: Item[] = [];
  private toReplace: Item | null = null;
  /** The uploader that had the focus makes way at the next drawing. */
  private owesFocus = false;
  private uploaderCount = 0;
  private requestCount = 0;
  /** The names of the request headers that carry a request's number, and its mark. */
  private readonly headers: { number: string; mark: string };

  constructor(private readonly collection: UploadCollection) {
    const now = Date.now();
    this.headers = { number: `requestId${now}`, mark: `fileNameRequestId${now}` };
  }

  /** The one that takes the next choice. */
  get uploader(): FileUploader | undefined {
    return this.next;
  }

  /** The file for which a new version is being chosen or sent. */
  get itemToReplace(): Item | null {
    return this.toReplace;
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
    const id = `${this.collection.getId()}-${++this.uploaderCount}-uploader`;
    const uploader = new FileUploader(id, { buttonOnly: true, icon: "vek-icon://add" })._asOwnPart();
    const withItem = (step: (item: Item, event: VekEvent) => void) => (event: VekEvent) => {
      const item = this.items.find(({ _oUpload }) => _oUpload?.file === event.getParameter("file"));
      if (item) step.call(this, item, event);
    };
    for (const name of Object.keys(fileChecks.events)) {
      uploader.attachEvent(name, (event: VekEvent) => {
        this.endReplacing();
        this.collection.fireEvent(name, event.getParameters());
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

  private get items(): Item[] {
    return [...this.collection.aItems, ...this.collection.getItems()];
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
      this.toReplace = toReplace ?? this.toReplace;
      input.click();
    }
  }

  private take(uploader: FileUploader, files: File[]): void {
    const { collection } = this;
    const replacedItem = this.isReplacementUnderWay() ? null : this.toReplace;
    const items = files.map((file) => {
      const item = new UploadCollectionItem().setFileName(file.name);
      item._status = "pending";
      item._oUpload = { file, uploader, replacedItem, record: this.record };
      return item;
    });
    uploader.clear();
    if (collection.getInstantUpload()) {
      collection.aItems.unshift(...items.map((item) => item.setParent(collection, null, true)));
    } else {
      for (const [index, item] of items.entries()) collection.insertItem(item, index);
      this.waiting.push(uploader);
      this.owesFocus = true;
    }
    collection.fireChange({ files });
    if (collection.getInstantUpload() && !collection.bIsDestroyed) this.send(items);
  }

  /** The entry whose files the collection lists. */
  private get record(): unknown {
    const context = this.collection.getBinding("items")?.getContext();
    return context?.getModel().keyOf(context);
  }

  /** @param update Reads the items anew. Files that wait for `upload` stay, unless the list is now another entry's. */
  spareWaiting(update: () => void): void {
    const { collection, record } = this;
    this.spared = collection.getItems().filter(({ _oUpload }) => _oUpload && _oUpload.record === record);
    for (const item of this.spared) collection.removeAggregation("items", item, true);
    update();
    for (const [index, item] of this.spared.splice(0).entries()) collection.insertItem(item, index);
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
    const replacedItem = item._oUpload?.replacedItem ?? undefined;
    collection.fireUploadStart({ ...event.getParameters(), item, replacedItem });
  }

  private showProgress(item: Item, event: VekEvent): void {
    item._percentUploaded = Math.floor((event.getParameter("loaded") / event.getParameter("total")) * 100) || 0;
    this.collection._oFileRows.of(item)?._showProgress();
  }

  abort(item: Item): void {
    if (item._status !== "uploading") return;
    (item._oUpload?.uploader ?? this.next)?.abort(this.headers.mark, requestMarkOf(item));
  }

  /** A waiting file that has not arrived goes on waiting; an instant one leaves the list. */
  private finish(item: Item, event: VekEvent): void {
    const { collection } = this;
    const hasArrived = Boolean(event.getParameter("success"));
    const replacedItem = item._oUpload?.replacedItem ?? undefined;
    const isOwn = collection._isOwnItem(item);
    item._status = hasArrived ? "display" : "pending";
    item._percentUploaded = hasArrived ? 100 : 0;
    if (hasArrived || isOwn) item._oUpload = undefined;
    // The app knows nothing of this item, and could neither rename nor delete it.
    if (isOwn) item.setVisibleEdit(false).setVisibleDelete(false);
    if (replacedItem) this.endReplacing();
    collection.invalidate();
    const name = event.getId() === "uploadAborted" ? "uploadTerminated" : "uploadComplete";
    collection.fireEvent(name, { ...event.getParameters(), item, replacedItem });
    if (!collection.bIsDestroyed) this.releaseUploaders();
  }

  /** Whether the new version has been chosen, and is still on its way. */
  private isReplacementUnderWay(): boolean {
    const { toReplace } = this;
    return (
      toReplace !== null && this.items.some((item) => item.getParent() && item._oUpload?.replacedItem === toReplace)
    );
  }

  private endReplacing(): void {
    if (!this.toReplace || this.isReplacementUnderWay()) return;
    this.toReplace = null;
    this.collection.invalidate();
  }

  /** Ends the uploaders whose files have all been sent, or taken out of the list. */
  releaseUploaders(): void {
    const needed = [...this.collection.getItems(), ...this.spared].map((item) => item._oUpload?.uploader);
    const { waiting } = this;
    this.waiting = waiting.filter((uploader) => needed.includes(uploader));
    for (const uploader of waiting) if (!needed.includes(uploader)) uploader.destroy();
    if (this.next?.bIsDestroyed) this.next = undefined;
    if (waiting.length > 0 && !this.isReplacementUnderWay()) this.toReplace = null;
  }

  destroy(): void {
    for (const uploader of [this.next, ...this.waiting]) uploader?.destroy();
  }
}

/** The end of the name is marked, since the number of the request follows it. */
function requestMarkOf(item: Item): string {
  return `${encodeURIComponent(item._oUpload?.file.name ?? item.getFileName())};${item._requestIdName}`;
}

function pairsOf(parameters: UploadCollectionParameter[]): Pair[] {
  return parameters.flatMap((one) =>
    one.getName() ? { name: one.getName() as string, value: one.getValue() ?? "" } : [],
  );
}
