import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type { VekEvent } from "vek/ui/base/Event";
import forwardsTo from "vek/ui/base/forwardsTo";
import Control from "vek/ui/core/Control";
import type FileUploader from "vek/ui/unified/FileUploader";
import fileChecks from "vek/ui/unified/fileUploader/fileChecks";
import type { ControlEvent } from "vek.util.events";
import log from "vek.util.log";
import getText from "./helpers/getText";
import List from "./List";
import type Toolbar from "./Toolbar";
import type UploadCollectionItem from "./UploadCollectionItem";
import FileDeletion from "./upload/FileDeletion";
import FileRenaming from "./upload/FileRenaming";
import FileRows from "./upload/FileRows";
import UploadFlow from "./upload/UploadFlow";
import UploadHeader from "./upload/UploadHeader";

type Item = UploadCollectionItem;
type Mode = VekTypes["vek.m.ListMode"];

interface UploadCollection extends Declared<typeof UploadCollection> {
  _oList: List;
  /** The listed files: those that the app has not got yet, then `items`. */
  aItems: Item[];
  /** A request to switch instant upload off, which waits for the drawing so that the other settings still count. */
  bInstantUpload?: boolean;
  /** What is to have the focus after the next drawing. */
  sFocusId?: string | null;
  _oHeader: UploadHeader;
  _oFileRows: FileRows;
  _oUploads: UploadFlow;
  _oRenaming: FileRenaming;
  _oDeletion: FileDeletion;
}

const toHeader = forwardsTo<UploadHeader>("_oHeader");
const toRows = forwardsTo<FileRows>("_oFileRows");
const toRenaming = forwardsTo<FileRenaming>("_oRenaming");
const toDeletion = forwardsTo<FileDeletion>("_oDeletion");

const ITEM = { item: { type: "vek.m.UploadCollectionItem" } } as const;
const FILE = { ...ITEM, fileName: { type: "string" }, file: { type: "any" } } as const;
/** The item for which the file is a new version. */
const VERSION = { replacedItem: ITEM.item } as const;

/** A list of attached files, which the user can add to, open, rename and delete. */
const UploadCollection = defineClass("vek.m.UploadCollection").extends(
  Control,
  {
    library: "vek.m",
    properties: {
      ...fileChecks.properties,
      /** Otherwise chosen files wait in `items` until `upload` is called. */
      instantUpload: { type: "boolean", defaultValue: true },
      uploadUrl: { type: "vek.ui.core.URI", defaultValue: "" },
      uploadEnabled: { type: "boolean", defaultValue: true },
      multiple: { type: "boolean", defaultValue: false },
      terminationEnabled: { type: "boolean", defaultValue: true },
      sameFilenameAllowed: { type: "boolean", defaultValue: false },
      mode: { type: "vek.m.ListMode", defaultValue: "None" },
      /** Takes the place of the usual title. */
      numberOfAttachmentsText: { type: "string" },
    },
    defaultAggregation: "items",
    aggregations: {
      items: { type: "vek.m.UploadCollectionItem", singularName: "item", bindable: "bindable" },
      parameters: { type: "vek.m.UploadCollectionParameter", singularName: "parameter" },
      headerParameters: { type: "vek.m.UploadCollectionParameter", singularName: "headerParameter" },
      /** Must hold an `UploadCollectionToolbarPlaceholder`. */
      toolbar: { type: "vek.m.Toolbar", multiple: false },
      _list: { type: "vek.m.List", multiple: false, visibility: "hidden" },
    },
    events: {
      ...fileChecks.events,
      change: { parameters: { files: { type: "any" } } },
      /** Listeners can still add `{ name, value }` to the two lists, for this request alone. */
      uploadStart: {
        parameters: { ...FILE, ...VERSION, requestHeaders: { type: "any" }, requestParameters: { type: "any" } },
      },
      /** Also after a failure. With instant upload, it is up to the app to add a file that has arrived to `items`. */
      uploadComplete: {
        parameters: {
          ...FILE,
          ...VERSION,
          success: { type: "boolean" },
          status: { type: "int" },
          response: { type: "string" },
          headers: { type: "object" },
        },
      },
      uploadTerminated: { parameters: FILE },
      /** It is up to the app to delete the file and to take it out of `items`. */
      fileDeleted: { parameters: { ...ITEM, documentId: { type: "string" } } },
      fileRenamed: { parameters: { ...ITEM, documentId: { type: "string" }, fileName: { type: "string" } } },
      selectionChange: { parameters: { ...ITEM, selected: { type: "boolean" } } },
    },
  },
  {
    init() {
      this.aItems = [];
      this._oHeader = new UploadHeader(this);
      this._oFileRows = new FileRows(this);
      this._oUploads = new UploadFlow(this);
      this._oRenaming = new FileRenaming(this);
      this._oDeletion = new FileDeletion(this);
      this._oList = new List(`${this.getId()}-list`, { enableBusyIndicator: false })
        .setNoDataText(getText("UPLOADCOLLECTION_NO_DATA_TEXT"))
        .addStyleClass("vekMUCList")
        .addDelegate({
          onclick: (event: ControlEvent) => this._handleClick(event),
          onvekenter: (event: ControlEvent) => this._oRenaming.onKey(event),
          onvekescape: (event: ControlEvent) => this._oRenaming.onKey(event),
        })
        .attachSelectionChange((event: VekEvent) => this._oFileRows.onSelectionChange(event));
      this.setAggregation("_list", this._oList, true);
    },

    onBeforeRendering() {
      if (this.bInstantUpload === false) this.setProperty("instantUpload", false, true).setMode(this.getMode());
      this.bInstantUpload = undefined;
      this.aItems = [...this._oUploads.files.takeStock(), ...this.getItems()];
      this._oRenaming.followFile();
      this._getListHeader(this.aItems.length);
      this._fillList(this.aItems);
    },

    onAfterRendering() {
      this._oRenaming.focusInput();
      if (!this._oRenaming.isUnderWay && this.sFocusId)
        (document.getElementById(this.sFocusId) ?? this._oUploads.uploader)?.focus();
      this._oUploads.restoreFocus();
      this.sFocusId = null;
    },

    _getListHeader: toHeader("update"),
    _setNumberOfAttachmentsTitle: toHeader("updateTitle"),
    _getFileUploaderPlaceHolderPosition: toHeader("positionIn"),
    _setFileUploaderInToolbar: toHeader("insertUploader"),
    _fillList: toRows("fill"),
    _mapItemToListItem: toRows("provide"),

    _getFileUploader(): FileUploader {
      return this._oUploads.provideUploader();
    },

    /** @param item The file for which the user is to choose a new version. */
    openFileDialog(item?: Item): UploadCollection {
      this._oUploads.openChooser(item);
      return this;
    },

    /** Sends the files that wait; also those whose upload has failed. */
    upload(): void {
      this._oUploads.sendWaiting();
    },

    /** Stands for an instant upload, until the app lists the file. */
    _isOwnItem(item: Item): boolean {
      return item.getParent() === this && !item.sParentAggregationName;
    },

    _handleEdit(_event: VekEvent, item: Item): void {
      this._oRenaming.start(item);
    },

    _handleClick: toRenaming("onClick"),
    _handleOk: toRenaming("confirm"),

    _onEditItemOk(fileName: string, item: Item): void {
      this.fireFileRenamed({ item: item.setFileName(fileName), documentId: item.getDocumentId(), fileName });
    },

    _handleDelete(_event: VekEvent, item: Item): void {
      this._oDeletion.ask(item);
    },

    _onCloseMessageBoxDeleteItem: toDeletion("onAnswer"),

    _handleTerminate(_event: VekEvent, item: Item): void {
      this._oDeletion.askToTerminate(item);
    },

    /**
     * A list that was read again and is as long as before tells that the deletions have failed. Having no `updateItems`, the
     * collection keeps its files while they are read.
     */
    updateAggregation(name: string): void {
      const count = this.getItems().length;
      this._oUploads.files.keepDuring(() => Control.prototype.updateAggregation.call(this, name));
      if (name === "items" && this.getItems().length === count) this._oDeletion.forget();
    },

    updateBindingContext(...args: Parameters<Control["updateBindingContext"]>): void {
      this._oUploads.files.keepDuring(() => Control.prototype.updateBindingContext.apply(this, args));
    },

    /** Also before it is bound to another path. */
    unbindAggregation<This>(this: This, name: string, keepChildren?: boolean): This {
      const collection = this as UploadCollection;
      const unbind = () => void Control.prototype.unbindAggregation.call(collection, name, keepChildren);
      if (name === "items" && !keepChildren) collection._oUploads.files.keepDuring(unbind);
      else unbind();
      return this;
    },

    getSelectedItems(): Item[] {
      return this.getItems().filter((item) => item.getSelected());
    },

    setInstantUpload<This>(this: This, isInstant?: boolean | null): This {
      const collection = this as UploadCollection;
      collection.bInstantUpload = collection.validateProperty("instantUpload", isInstant);
      if (collection.bInstantUpload) collection.setProperty("instantUpload", true);
      else collection.invalidate();
      return this;
    },

    setFileType<This>(this: This, types?: string[] | null): This {
      const collection = this as UploadCollection;
      if (!types || !mayChange(collection, "fileType")) return this;
      const lowered = (collection.validateProperty("fileType", types) as string[]).map((type) => type.toLowerCase());
      collection.setProperty("fileType", lowered)._oUploads.uploader?.setFileType(lowered);
      return this;
    },

    setMaximumFilenameLength<This>(this: This, length?: number | null): This {
      const collection = this as UploadCollection;
      if (!mayChange(collection, "maximumFilenameLength")) return this;
      collection
        .setProperty("maximumFilenameLength", length, true)
        ._oUploads.uploader?.setMaximumFilenameLength(length);
      return this;
    },

    setMode<This>(this: This, mode?: Mode | null): This {
      const collection = this as UploadCollection;
      const isPending = mode === "MultiSelect" && !collection.getInstantUpload();
      const isRefused = mode === "Delete" || isPending;
      if (isRefused) {
        const where = isPending ? "UploadCollection for Pending Upload" : "UploadCollection";
        log.info(`vek.m.ListMode.${mode} is not supported by ${where}. Value has been resetted to 'None'`);
      }
      collection.setProperty("mode", isRefused ? "None" : mode)._oList.setMode(collection.getMode());
      return this;
    },

    getToolbar(): Toolbar | null {
      return this._oHeader.appToolbar;
    },

    removeAllAggregation(name: string, suppress?: boolean) {
      const removed = Control.prototype.removeAllAggregation.call(this, name, suppress);
      if (name === "items") this._oUploads.releaseUploaders();
      return removed;
    },

    clone<This>(this: This, ...args: Parameters<Control["clone"]>): This {
      const copy = Control.prototype.clone.apply(this as UploadCollection, args) as UploadCollection;
      if (!copy.getToolbar()) copy.setToolbar((this as UploadCollection).getToolbar()?.clone(...args));
      return copy as This;
    },

    /** Files that wait for `upload`, or have not arrived, count, too. */
    _hasUnsentWork(): boolean {
      return this._oUploads.files.underWay.length > 0;
    },

    exit() {
      for (const part of [this._oUploads, this._oHeader, this._oDeletion, this._oFileRows]) part.destroy();
    },
  },
);

/** Files that wait have been checked against the limits as they were. */
function mayChange(collection: UploadCollection, property: string): boolean {
  if (collection.getInstantUpload()) return true;
  log.info(`As property instantUpload is false it is not allowed to change ${property} at runtime.`);
  return false;
}

declare global {
  interface VekTypes {
    "vek.m.UploadCollection": UploadCollection;
  }
}

export default UploadCollection;
