/*
 * Draws one file of an upload collection as a list row with picture, name, progress or failure,
 * and buttons. Before a drawing, the row picks its parts from its status and the file's upload,
 * gets them by suffix through `_getPart`, and leaves them in `_oParts`, from which the renderer
 * writes them. Parts that the new state does not show are destroyed then. The collection, the item
 * and the status must be set on the row before it is drawn, as `FileRows` does.
 */
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type Control from "vek/ui/core/Control";
import Icon from "vek/ui/core/Icon";
import encoder from "vek.util.encoder";
import BusyIndicator from "../BusyIndicator";
import Button from "../Button";
import CustomListItem from "../CustomListItem";
import getText from "../helpers/getText";
import URLHelper from "../helpers/URLHelper";
import Image from "../Image";
import Input from "../Input";
import Label from "../Label";
import ObjectStatus from "../ObjectStatus";
import type UploadCollection from "../UploadCollection";
import type UploadCollectionItem from "../UploadCollectionItem";
import FileLink from "./FileLink";
import fileNames from "./fileNames";

interface FileRow extends Declared<typeof FileRow> {
  _oCollection: UploadCollection;
  _oUploadCollectionItem: UploadCollectionItem;
  /**
   * `FileRows` copies this from the item each time it provides the row, and the choice of picture,
   * name control and buttons depends on it.
   */
  _status: UploadCollectionItem["_status"];
  /** The address of a thumbnail that did not load. The icon of the file's type stands in for it. */
  _sFailedThumbnail?: string;
  /** What the next drawing shows. */
  _oParts: { picture: Control; name: Control; progress?: Label; failure?: ObjectStatus; buttons: Button[] };
}

/** The row of one file in an upload collection. */
const FileRow = defineClass("vek.m.upload.FileRow").extends(
  CustomListItem,
  { library: "vek.m" },
  {
    onBeforeRendering() {
      const isUploading = this._status === "uploading";
      const progress = isUploading ? this._getPart("ta_progress", (id) => new Label(id), "vekMUCProgress") : undefined;
      const picture = isUploading
        ? this._getPart("ia_indicator", (id) => new BusyIndicator(id), "vekMUCloadingIcon")
        : this._createIcon();
      const failure = this._hasFailed() ? this._getFailure() : undefined;
      this._oParts = { picture, name: this._getFileNameControl(), progress, failure, buttons: this._getButtons() };
      // Must follow the assignment of `_oParts`, from which it takes the label.
      this._showProgress();
      const shown = [picture, this._oParts.name, progress, failure, ...this._oParts.buttons];
      // The suffixes given to `_getPart` start with a small letter, so controls kept under other
      // names are left alone.
      const parts = Object.entries(this._mControls ?? {}).filter(([name]) => /^[a-z]/.test(name));
      // After an upload has ended, for example, "ta_progress" and "ia_indicator" go. The rename
      // input goes likewise when "Edit" ends, so the next renaming starts with a new input and not
      // with the old text.
      this.destroyControls(parts.filter(([, part]) => !shown.includes(part)).map(([name]) => name));
      for (const marker of this._oUploadCollectionItem.getMarkers()) marker.addStyleClass("vekMUCObjectMarker");
      for (const attribute of this._oUploadCollectionItem.getAllAttributes()) attribute.addStyleClass("vekMUCAttr");
    },

    /** An inner control whose id follows the file's. */
    _getPart<Part extends Control>(suffix: string, create: (id: string) => Part, styleClass: string): Part {
      // An item with the id "f1" and the suffix "okButton" give "f1-okButton". What `create` sets
      // is set once per control, so callers chain onto the result whatever must be current at each
      // drawing.
      const id = `${this._oUploadCollectionItem.getId()}-${suffix}`;
      return this._getControl(suffix, () => create(id).addStyleClass(styleClass));
    },

    // The upload flow also calls this between drawings, on each progress event. A row that has not
    // been drawn, or shows no progress label, is passed over.
    _showProgress(): void {
      const percent = this._oUploadCollectionItem._percentUploaded;
      this._oParts?.progress?.setText(getText("UPLOADCOLLECTION_UPLOADING", [percent]));
    },

    _hasFailed(): boolean {
      return Boolean(this._oUploadCollectionItem._oUpload?.hasFailed);
    },

    _getFailure(): ObjectStatus {
      const create = (id: string) => new ObjectStatus(id, { state: "Error" });
      return this._getPart("ta_failure", create, "vekMUCFailure").setText(getText("UPLOADCOLLECTION_NOT_SAVED"));
    },

    // An address of blanks counts as none. The same test decides on the press handler, the icon's
    // style and whether the name is enabled, so these agree within a drawing.
    _canOpen(): boolean {
      return !this._oCollection._oRenaming.isRefused && this._oUploadCollectionItem.getUrl().trim() !== "";
    },

    _open(): void {
      const url = this._oUploadCollectionItem.getUrl().trim();
      // Tested again at the press, since the address or the renaming may have changed after the
      // drawing. An address that fails validation opens nothing.
      if (this._canOpen() && encoder.validateUrl(url)) URLHelper.redirect(url, true);
    },

    _createIcon(): Control {
      const item = this._oUploadCollectionItem;
      const url = item.getThumbnailUrl();
      const picture = url && url !== this._sFailedThumbnail ? this._getThumbnail() : this._getTypeIcon();
      // The picture outlives a drawing, so the handler is taken off before it may be added again.
      // Otherwise a second drawing would leave two handlers, and one press would open the file
      // twice. This also clears it where the file can no longer be opened.
      picture.detachEvent("press", this._open, this);
      return this._canOpen() ? picture.attachEvent("press", this._open, this) : picture;
    },

    _getThumbnail(): Control {
      const item = this._oUploadCollectionItem;
      const error = () => {
        // Keeping the address and not just a flag gives a file another try once its thumbnail
        // address changes. The redrawing then falls back to the type icon.
        this._sFailedThumbnail = item.getThumbnailUrl();
        this.invalidate();
      };
      const create = (id: string) => new Image(id, { decorative: false, densityAware: false, error });
      return this._getPart("ia_imageHL", create, "vekMUCItemImage").setSrc(item.getThumbnailUrl()).setAlt(altOf(item));
    },

    _getTypeIcon(): Control {
      const item = this._oUploadCollectionItem;
      const src = fileNames.iconOf(item.getFileName());
      const create = (id: string) => new Icon(id, { decorative: false, useIconTooltip: false, noTabStop: true });
      const icon = this._getPart("ia_iconHL", create, "vekMUCItemIcon").setSrc(src).setAlt(altOf(item));
      // Each kind that applies sets either its plain class or the "Inactive" one, and removes the
      // other from an icon that is used again. A placeholder that cannot be opened ends with
      // `vekMUCItemIconInactive` and `vekMUCItemPlaceholderInactive`; any other icon has neither
      // placeholder class.
      const kinds = { vekMUCItemIcon: true, vekMUCItemPlaceholder: src === fileNames.PLACEHOLDER_ICON };
      for (const [name, applies] of Object.entries(kinds)) {
        icon.toggleStyleClass(name, applies && this._canOpen());
        icon.toggleStyleClass(`${name}Inactive`, applies && !this._canOpen());
      }
      return icon;
    },

    _getFileNameControl(): Control {
      if (this._status === "Edit") return this._getRenameInput();
      const create = (id: string) => new FileLink(id, { press: () => this._open() });
      const link = this._getPart("ta_filenameHL", create, "vekMUCFileName");
      return link.setText(this._oUploadCollectionItem.getFileName()).setEnabled(this._canOpen());
    },

    /** It keeps what the user has typed through every drawing. */
    _getRenameInput(): Input {
      const item = this._oUploadCollectionItem;
      const { name, extension } = fileNames.split(item.getFileName());
      const create = (id: string) =>
        new Input(id, { fieldWidth: "75%" })
          .setValue(item.changedFileName ?? name)
          .setPlaceholder(getText("UPLOADCOLLECTION_FILENAME"));
      // An error with a typed name is told as a name that exists, one with an empty name as a name
      // that is missing.
      const problem = item.changedFileName ? "UPLOADCOLLECTION_EXISTS" : "UPLOADCOLLECTION_TYPE_FILENAME";
      return this._getPart("ta_editFileName", create, "vekMUCEditBox")
        .setDescription(extension)
        .setMaxLength(Math.max(this._oCollection.getMaximumFilenameLength() - extension.length, 0))
        .setShowValueStateMessage(Boolean(item.errorState))
        .setValueStateText(item.errorState ? getText(problem) : "")
        .setValueState(item.errorState ?? "None");
    },

    // The order of the tests matters. Without instant upload a file has at most the delete button,
    // whatever its status; a failed upload comes before "Edit" and offers retry in place of edit.
    _getButtons(): Button[] {
      const [collection, item] = [this._oCollection, this._oUploadCollectionItem];
      if (!collection.getInstantUpload()) return this._createDeleteButton("deleteButton");
      if (this._status === "uploading") return this._createDeleteButton("terminateButton");
      if (this._hasFailed()) return [this._getRetryButton(), ...this._createDeleteButton("deleteButton")];
      if (this._status === "Edit") {
        // Their clicks reach the list.
        const create = (key: string) => (id: string) => new Button(id, { type: "Transparent" }).setText(getText(key));
        return [
          this._getPart("okButton", create("UPLOADCOLLECTION_OKBUTTON_TEXT"), "vekMUCOkBtn"),
          this._getPart("cancelButton", create("UPLOADCOLLECTION_CANCELBUTTON_TEXT"), "vekMUCCancelBtn"),
        ];
      }
      const create = (id: string) =>
        iconButton(id, "edit", "EDIT").attachPress((event) => collection._handleEdit(event, item));
      const edit = item.getVisibleEdit() ? [this._getPart("editButton", create, "vekMUCEditBtn")] : [];
      // Set at each drawing, because a refused renaming locks the buttons of the other rows too.
      edit[0]?.setEnabled(item.getEnableEdit() && !collection._oRenaming.isRefused);
      return [...edit, ...this._createDeleteButton("deleteButton")];
    },

    _getRetryButton(): Button {
      const [collection, item] = [this._oCollection, this._oUploadCollectionItem];
      const create = (id: string) =>
        new Button(id, { icon: "vek-icon://refresh" }).setTooltip(getText("MSGBOX_RETRY")).attachPress(() => {
          // The button goes, its row stays.
          collection.sFocusId = this.getId();
          // `send` takes only items that are "pending", the status to which a failed upload
          // returns.
          collection._oUploads.send([item]);
        });
      return this._getPart("retryButton", create, "vekMUCEditBtn").setEnabled(collection.getUploadEnabled());
    },

    /** @returns None where the file shows no such button. */
    _createDeleteButton(kind: "deleteButton" | "terminateButton"): Button[] {
      const [collection, item] = [this._oCollection, this._oUploadCollectionItem];
      const deletes = kind === "deleteButton";
      // `getVisibleDelete` governs both kinds, and stopping an upload needs the collection's
      // consent as well. An instant upload that has arrived has it turned off, so its row shows no
      // delete button.
      if (!item.getVisibleDelete() || !(deletes || collection.getTerminationEnabled())) return [];
      const create = (id: string) =>
        iconButton(id, "sys-cancel", deletes ? "DELETE" : "TERMINATE").attachPress((event) =>
          deletes ? collection._handleDelete(event, item) : collection._handleTerminate(event, item),
        );
      // Each kind is a part of its own, so the press handler fixed at creation keeps matching the
      // button's purpose.
      const button = this._getPart(kind, create, "vekMUCDeleteBtn");
      return [button.setEnabled(item.getEnableDelete() && !collection._oRenaming.isRefused)];
    },
  },
);

const altOf = (item: UploadCollectionItem) => item.getFileName() || getText("UPLOADCOLLECTION_FILENAME");

const iconButton = (id: string, icon: string, action: string) =>
  new Button(id, { icon: `vek-icon://${icon}` }).setTooltip(getText(`UPLOADCOLLECTION_${action}BUTTON_TEXT`));

declare global {
  interface VekTypes {
    "vek.m.upload.FileRow": FileRow;
  }
}

export default FileRow;
