import Device from "vek/ui/Device";
import type { ControlEvent } from "vek.util.events";
import type Input from "../Input";
import type UploadCollection from "../UploadCollection";
import type UploadCollectionItem from "../UploadCollectionItem";
import fileNames from "./fileNames";
import fileNotes, { type FileNote } from "./fileNotes";

type Item = UploadCollectionItem;

/** What a click does not confirm a rename on. */
const NEUTRAL = ".vekMUCEditBtn, .vekMUCDeleteBtn, .vekMUCEditBox, [id$=-ia_iconHL], [id$=-ia_imageHL]";

/** Renaming a file of an upload collection in its row, one at a time. The extension stays. */
export default class FileRenaming {
  private file?: FileNote;
  private isNameRefused = false;

  constructor(private readonly collection: UploadCollection) {}

  get isUnderWay(): boolean {
    return this.file !== undefined;
  }

  /** Nothing else can be done until the name is right. */
  get isRefused(): boolean {
    return this.isNameRefused;
  }

  start(item: Item): void {
    this.collection._handleOk();
    if (!this.isNameRefused) this.begin(item);
  }

  private begin(item: Item): void {
    item._status = "Edit";
    this.file = fileNotes.of(item);
    this.collection.sFocusId = `${item.getId()}-ta_editFileName`;
    this.collection.invalidate();
  }

  private get item(): Item | undefined {
    const { file } = this;
    return file && fileNotes.means(file, file.item) ? file.item : undefined;
  }

  private inputOf(item?: Item): Input | undefined {
    return this.collection._oFileRows.of(item)?._mControls?.ta_editFileName as Input | undefined;
  }

  /** Where a binding has moved the file to another item, the rename goes along; where it is gone, the rename ends. */
  followFile(): void {
    const { file } = this;
    if (!file) return;
    const meant = this.collection.getItems().filter((one) => fileNotes.means(file, one));
    if (meant.includes(file.item)) return;
    const [item] = meant;
    const typed = this.inputOf(file.item)?.getValue();
    this.end();
    if (!item) return;
    this.begin(item);
    item.changedFileName = typed;
  }

  /** Only when the rename begins or is refused: other drawings must not select what is being typed. */
  focusInput(): void {
    const { item } = this;
    const input = this.inputOf(item);
    if (!item || !input || this.collection.sFocusId !== input.getId()) return;
    input.focus();
    // What has moved here while the user typed goes on.
    if (item.changedFileName && !item.errorState) input._moveCaretToEnd();
    else if (!Device.os.ios) input._doSelect();
  }

  onClick({ target }: ControlEvent): void {
    if (!this.file || target.closest(NEUTRAL)) return;
    if (target.closest(".vekMUCCancelBtn")) this.end();
    else this.collection._handleOk();
    if (!this.file) this.collection.sFocusId = target.closest(".vekMUCItem")?.id;
  }

  onKey(event: ControlEvent): void {
    const isEnter = event.type === "vekenter";
    if (!this.file || (isEnter && event.srcControl !== this.inputOf(this.item))) return;
    event.setMarked();
    event.preventDefault();
    if (isEnter) this.collection._handleOk();
    else this.end();
  }

  /** Confirms the open rename, if there is one. A refused name keeps it open. */
  confirm(): void {
    const { collection, item } = this;
    const input = this.inputOf(item);
    if (!item || !input) return;
    const typed = input.getValue().trimStart();
    const fileName = typed + fileNames.split(item.getFileName()).extension;
    const isNew = fileName !== item.getFileName();
    const hasName = (other: Item) => other.getFileName() === fileName;
    const isTaken = isNew && !collection.getSameFilenameAllowed() && collection._oFileRows.items.some(hasName);
    if (!typed || isTaken) {
      this.isNameRefused = true;
      item.errorState = "Error";
      item.changedFileName = typed;
      collection.sFocusId = input.setValue(typed).getId();
      collection.invalidate();
      return;
    }
    this.end();
    if (isNew) collection._onEditItemOk(fileName, item);
  }

  private end(): void {
    if (!this.file) return;
    const { item } = this.file;
    Object.assign(item, { _status: "display", errorState: null, changedFileName: null });
    this.file = undefined;
    this.isNameRefused = false;
    this.collection.sFocusId = `${item.getId()}-cli`;
    this.collection.invalidate();
  }
}
