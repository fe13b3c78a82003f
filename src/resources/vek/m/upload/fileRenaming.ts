/*
 * Lets the user rename one file of an upload collection at a time, within its row. The
 * collection's editModeItem holds the id of the item in rename, and sErrorState tells that the
 * typed name was refused. Clicks and keys lead to confirming or cancelling, and beginning a rename
 * confirms the one before. Whenever a rename begins, ends or is refused, sFocusId is set for the
 * drawing that is then asked for.
 */
import type { VekEvent } from "vek/ui/base/Event";
import Device from "vek/ui/Device";
import type { ControlEvent } from "vek.util.events";
import type Input from "../Input";
import type UploadCollection from "../UploadCollection";
import type UploadCollectionItem from "../UploadCollectionItem";
import fileNames from "./fileNames";

type Item = UploadCollectionItem;

/** What a click does not confirm a rename on. */
const NEUTRAL = ".vekMUCEditBtn, .vekMUCDeleteBtn, .vekMUCEditBox, [id$=-ia_iconHL], [id$=-ia_imageHL]";

/** Renaming a file of an upload collection in its row. The extension stays. */
const fileRenaming = {
  _getItemInRename(this: UploadCollection): Item | undefined {
    // Gives undefined for an item that has left aItems, even while editModeItem still holds its
    // id.
    return this.aItems.find((item) => item._status === "Edit" && item.getId() === this.editModeItem);
  },

  _handleEdit(this: UploadCollection, _event: VekEvent, item: Item): void {
    // A rename open in another row is confirmed first. If its name is refused, that row stays open
    // and this one does not begin.
    this._handleOk();
    if (this.sErrorState) return;
    item._status = "Edit";
    this.editModeItem = item.getId();
    this.sFocusId = `${item.getId()}-ta_editFileName`;
    this.invalidate();
  },

  /** Only when the rename begins or is refused: other drawings must not select what is being typed. */
  _focusRenameInput(this: UploadCollection): void {
    const input = inputOf(this);
    if (!input || this.sFocusId !== input.getId()) return;
    input.focus();
    if (!Device.os.ios) input._doSelect();
  },

  _handleClick(this: UploadCollection, { target }: ControlEvent): void {
    if (!this.editModeItem || target.closest(NEUTRAL)) return;
    if (target.closest(".vekMUCCancelBtn")) this._endRename();
    else this._handleOk();
    // After a refused name editModeItem is still set, and the focus has to stay on the input that
    // _handleOk chose.
    if (!this.editModeItem) this.sFocusId = target.closest(".vekMUCItem")?.id;
  },

  _handleRenameKey(this: UploadCollection, event: ControlEvent): void {
    const isEnter = event.type === "vekenter";
    // Enter counts only in the rename input itself, so that it keeps its meaning on buttons.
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
    // For "plan.pdf", typing " draft" gives "draft.pdf": blanks in front are dropped, the
    // extension is added again.
    const fileName = typed + fileNames.split(item.getFileName()).extension;
    const isNew = fileName !== item.getFileName();
    // Compares with the items that have rows, and minds upper and lower case. The file's own
    // present name is not new and so never taken.
    const isTaken = isNew && !this.getSameFilenameAllowed() && [...this._oRows.keys()].some(named(fileName));
    if (!typed || isTaken) {
      item.errorState = this.sErrorState = "Error";
      item.changedFileName = typed;
      this.sFocusId = input.setValue(typed).getId();
      this.invalidate();
      return;
    }
    // Closed before the new name is set and the event fired, so that a listener finds no rename
    // open.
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
    const item = this._getItemInRename();
    // The item may be gone by now; the collection's own state is cleared all the same.
    if (item) Object.assign(item, { _status: "display", errorState: null, changedFileName: null });
    this.sFocusId = `${this.editModeItem}-cli`;
    this.editModeItem = this.sErrorState = null;
    this.invalidate();
  },
};

const named = (fileName: string) => (item: Item) => item.getFileName() === fileName;

function inputOf(collection: UploadCollection): Input | undefined {
  const row = collection._oRows.get(collection._getItemInRename() as Item);
  return row?._mControls?.ta_editFileName as Input | undefined;
}

export default fileRenaming;
