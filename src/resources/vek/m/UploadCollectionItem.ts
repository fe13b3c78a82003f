import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import type FileUploader from "vek/ui/unified/FileUploader";
import type ObjectAttribute from "./ObjectAttribute";
import type { FileNote } from "./upload/fileNotes";

interface UploadCollectionItem extends Declared<typeof UploadCollectionItem> {
  _status?: "display" | "pending" | "uploading" | "toBeDeleted" | "Edit";
  _percentUploaded?: number;
  _requestIdName?: string;
  /** Of a file that the user has chosen and that has not reached the server yet. */
  _oUpload?: { file: File; uploader: FileUploader; replaced?: FileNote; isInstant: boolean; hasFailed?: boolean };
  /** While the name that the user has typed is refused. */
  errorState?: "Error" | null;
  /** What the user has typed, where it was refused or has moved here from another item. */
  changedFileName?: string | null;
}

/** A file in an upload collection. */
const UploadCollectionItem = defineClass("vek.m.UploadCollectionItem").extends(
  Element,
  {
    library: "vek.m",
    properties: {
      fileName: { type: "string" },
      /** What the app knows the file by. */
      documentId: { type: "string" },
      /** Where it opens. */
      url: { type: "string" },
      thumbnailUrl: { type: "string" },
      selected: { type: "boolean", defaultValue: false },
      enableEdit: { type: "boolean", defaultValue: true },
      enableDelete: { type: "boolean", defaultValue: true },
      visibleEdit: { type: "boolean", defaultValue: true },
      visibleDelete: { type: "boolean", defaultValue: true },
    },
    defaultAggregation: "attributes",
    aggregations: {
      attributes: { type: "vek.m.ObjectAttribute", singularName: "attribute", bindable: "bindable" },
      statuses: { type: "vek.m.ObjectStatus", singularName: "status", bindable: "bindable" },
      markers: { type: "vek.m.ObjectMarker", singularName: "marker", bindable: "bindable" },
    },
  },
  {
    getAllAttributes(): ObjectAttribute[] {
      return this.getAttributes();
    },

    setSelected<This>(this: This, selected?: boolean | null): This {
      const item = this as UploadCollectionItem;
      const before = item.getSelected();
      if (item.setProperty("selected", selected, true).getSelected() !== before) item.fireEvent("selected");
      return this;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.UploadCollectionItem": UploadCollectionItem;
  }
}

export default UploadCollectionItem;
