import type UploadCollection from "../UploadCollection";
import type UploadCollectionItem from "../UploadCollectionItem";
import rememberRecord from "./rememberRecord";

/** A file as it was when the user meant it. A binding may give its item another entry meanwhile. */
export interface FileNote {
  item: UploadCollectionItem;
  documentId: string;
  fileName: string;
  /** Another record's files may have the same ids. */
  isOfShownRecord: () => boolean;
}

const fileNotes = {
  of: (item: UploadCollectionItem): FileNote => ({
    item,
    documentId: item.getDocumentId(),
    fileName: item.getFileName(),
    isOfShownRecord: rememberRecord(item.getParent() as UploadCollection).isShown,
  }),

  /** Files without an id are not all the same file. */
  means({ item, documentId, fileName, isOfShownRecord }: FileNote, other: UploadCollectionItem): boolean {
    if (!isOfShownRecord()) return false;
    if (documentId) return other.getDocumentId() === documentId;
    return other === item && other.getFileName() === fileName;
  },
};

export default fileNotes;
