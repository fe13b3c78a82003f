/*
 * Fills the header toolbar of an upload collection's list with the title, the file uploader and a
 * button that sends failed files again. Each update first settles which toolbar is shown and where
 * the uploader belongs in it; inserting the uploader and the retry button relies on both. The
 * toolbar is either the app's or one made here, and what is made here is kept for reuse until it
 * is destroyed.
 */
import type FileUploader from "vek/ui/unified/FileUploader";
import log from "vek.util.log";
import Button from "../Button";
import getText from "../helpers/getText";
import OverflowToolbar from "../OverflowToolbar";
import Title from "../Title";
import type Toolbar from "../Toolbar";
import ToolbarSpacer from "../ToolbarSpacer";
import type UploadCollection from "../UploadCollection";
import Placeholder from "../UploadCollectionToolbarPlaceholder";

/** The toolbar of an upload collection, its own or the app's, with the title and the uploader. */
export default class UploadHeader {
  private shown?: Toolbar;
  private own?: Toolbar;
  private title?: Title;
  private readonly retry: Button;
  /** The uploader's place in the toolbar; -1 for none. */
  private position = -1;

  constructor(private readonly collection: UploadCollection) {
    this.retry = new Button({ type: "Transparent", press: () => collection.upload() });
  }

  update(count: number): void {
    const { collection } = this;
    const list = collection._oList;
    const title = collection._setNumberOfAttachmentsTitle(count);
    const given = collection.getAggregation<Toolbar | null>("toolbar");
    if (given || !list.getHeaderToolbar()) {
      this.shown = given ?? this.createToolbar(title);
      // An own toolbar holds the title at 0 and the spacer at 1, so 2 puts the uploader behind
      // both. In a given toolbar the placeholder decides.
      this.position = given ? collection._getFileUploaderPlaceHolderPosition(given) : 2;
      list.setAggregation("headerToolbar", this.shown, true);
      list.removeAllAriaLabelledBy();
      if (!given) list.addAriaLabelledBy(title);
    }
    collection._oUploads.retireUsedUploader();
    collection._setFileUploaderInToolbar(collection._getFileUploader());
    this.offerRetry();
  }

  /** Once for all files that a line without a net has cost. */
  private offerRetry(): void {
    const { collection, position, retry, shown } = this;
    const { failed } = collection._oUploads.files;
    const isOffered = collection.getInstantUpload() && failed.length > 1;
    // The button follows the uploader: with the uploader at 2 it goes to 3, so the uploader has to
    // be inserted first. The check of the parent keeps later updates from inserting it again.
    if (position >= 0 && isOffered && retry.getParent() !== shown) {
      shown?.insertAggregation("content", retry, position + 1, true);
    }
    // With one failed file or none the button is only hidden, not taken out.
    retry.setText(`${getText("MSGBOX_RETRY")} (${failed.length})`).setVisible(isOffered);
    retry.setEnabled(collection.getUploadEnabled());
  }

  private createToolbar(title: Title): Toolbar {
    const id = `${this.collection.getId()}-toolbar`;
    this.own ??= new OverflowToolbar(id, { content: [title, new ToolbarSpacer()] });
    return this.own;
  }

  positionIn(toolbar: Toolbar): number {
    const position = toolbar.getContent().findIndex((child) => child instanceof Placeholder);
    if (position < 0) log.info("The toolbar of an upload collection holds no placeholder, so no files can be added");
    return position;
  }

  insertUploader(uploader: FileUploader): void {
    if (this.position < 0 || uploader.getParent() === this.shown) return;
    this.shown?.insertAggregation("content", uploader, this.position, true);
  }

  updateTitle(count = 0): Title {
    const { collection } = this;
    const items = collection.getItems();
    // Replaced items do not count: with a count of 10 and 8 items, of which 7 remain without the
    // replaced ones, the title says 10 - 8 + 7 = 9.
    const shown = count - items.length + collection._oUploads.withoutReplaced(items).length;
    this.title ??= new Title(`${collection.getId()}-numberOfAttachmentsTitle`);
    const text = collection.getNumberOfAttachmentsText() || getText("UPLOADCOLLECTION_ATTACHMENTS", [shown]);
    return this.title.setText(text);
  }

  /** Once drawn, it stands in the list. */
  get appToolbar(): Toolbar | null {
    // Before the first update both fields are undefined and thus equal, which gives null as well.
    const shown = this.shown === this.own ? null : this.collection._oList.getHeaderToolbar();
    return this.collection.getAggregation<Toolbar | null>("toolbar") ?? shown;
  }

  /**
   * Leaves the app's toolbar alone. The retry button needs its own call, since it may never have
   * been inserted anywhere.
   */
  destroy(): void {
    this.own?.destroy();
    this.title?.destroy();
    this.retry.destroy();
  }
}
