import type { VekEvent } from "vek/ui/base/Event";
import Device from "vek/ui/Device";
import type { ControlEvent } from "vek.util.events";
import type Input from "../Input";
import type UploadCollection from "../UploadCollection";
import type UploadCollectionItem from "../UploadCollectionItem";
import fileNames from "./fileNames";
import fileNotes from "./fileNotes";

type Item = UploadCollectionItem;

/** What a click does not confirm a rename on. */
const NEUTRAL = ".vekMUCEditBtn, .vekMUCDeleteBtn, .vekMUCEditBox, [id$=-ia_iconHL], [id$=-ia_imageHL]";

/** Renaming a file of an upload collection in its row. The extension stays. */
const fileRenaming = {
  _getItemInRename(this: UploadCollection): Item | undefined {
    const note = this._oFileInRename;
    return note && fileNotes.means(note, note.item) ? note.item : undefined;
  },

  _handleEdit(this: UploadCollection, _event: VekEvent, item: Item): void {
    this._handleOk();
    if (!this.sErrorState) beginRename(this, item);
  },

  /** Where a binding has moved the file to another item, the rename goes along; where it is gone, the rename ends. */
  _followRenamedFile(this: UploadCollection): void {
    const note = this._oFileInRename;
    if (!note) return;
    const meant = this.getItems().filter((one) => fileNotes.means(note, one));
    if (meant.includes(note.item)) return;
    const [item] = meant;
    const typed = inputOf(this, note.item)?.getValue();
    this._endRename();
    if (!item) return;
    beginRename(this, item);
    item.changedFileName = typed;
  },

  /** Only when the rename begins or is refused: other drawings must not select what is being typed. */
  _focusRenameInput(this: UploadCollection): void {
    const input = inputOf(this);
    if (!input || this.sFocusId !== input.getId()) return;
    const { changedFileName, errorState } = this._getItemInRename() as Item;
    input.focus();
    // What has moved here while the user typed goes on.
    if (changedFileName && !errorState) input._moveCaretToEnd();
    else if (!Device.os.ios) input._doSelect();
  },

  _handleClick(this: UploadCollection, { target }: ControlEvent): void {
    if (!this.editModeItem || target.closest(NEUTRAL)) return;
    if (target.closest(".vekMUCCancelBtn")) this._endRename();
    else this._handleOk();
    if (!this.editModeItem) this.sFocusId = target.closest(".vekMUCItem")?.id;
  },

  _handleRenameKey(this: UploadCollection, event: ControlEvent): void {
    const isEnter = event.type === "vekenter";
    if (!this.editModeItem || (isEnter && event.srcControl !== inputOf(this))) return;
    event.setMarked();
    event.preventDefault();
    if (isEnter) this._handleOk();
    else this._endRename();
  },

  /** Confirms the open rename, if there is one. A refused name keeps it open. */
  _handleOk(this: UploadCollection): void {
    const item = this._getItemInRename();
    const input = inputOf(this);
    if (!item || !input) return;
    const typed = input.getValue().trimStart();
    const fileName = typed + fileNames.split(item.getFileName()).extension;
    const isNew = fileName !== item.getFileName();
    const isTaken = isNew && !this.getSameFilenameAllowed() && [...this._oRows.keys()].some(named(fileName));
    if (!typed || isTaken) {
      item.errorState = this.sErrorState = "Error";
      item.changedFileName = typed;
      this.sFocusId = input.setValue(typed).getId();
      this.invalidate();
      return;
    }
    this._endRename();
    if (!isNew) return;
    this._oItemForRename = item;
    this._onEditItemOk(fileName);
  },

  _onEditItemOk(this: UploadCollection, fileName: string): void {
    const item = this._oItemForRename?.setFileName(fileName);
    this.fireFileRenamed({ item, documentId: item?.getDocumentId(), fileName });
  },

  _endRename(this: UploadCollection): void {
    if (!this.editModeItem) return;
    const item = this._oFileInRename?.item;
    if (item) Object.assign(item, { _status: "display", errorState: null, changedFileName: null });
    this.sFocusId = `${this.editModeItem}-cli`;
    this.editModeItem = this.sErrorState = this._oFileInRename = null;
    this.invalidate();
  },
};

function beginRename(collection: UploadCollection, item: Item): void {
  item._status = "Edit";
  collection._oFileInRename = fileNotes.of(item);
  collection.editModeItem = item.getId();
  collection.sFocusId = `${item.getId()}-ta_editFileName`;
  collection.invalidate();
}

const named = (fileName: string) => (item: Item) => item.getFileName() === fileName;

function inputOf(collection: UploadCollection, item = collection._getItemInRename()): Input | undefined {
  const row = collection._oRows.get(item as Item);
  return row?._mControls?.ta_editFileName as Input | undefined;
}

export default fileRenaming;
