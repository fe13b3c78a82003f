import type UploadCollectionItem from "../UploadCollectionItem";

/** A file as it was when the user meant it. A binding may give its item another entry meanwhile. */
export interface FileNote {
  item: UploadCollectionItem;
  documentId: string;
  fileName: string;
}

const fileNotes = {
  of: (item: UploadCollectionItem): FileNote => ({
    item,
    documentId: item.getDocumentId(),
    fileName: item.getFileName(),
  }),

  /** Files without an id are not all the same file. */
  means({ item, documentId, fileName }: FileNote, other: UploadCollectionItem): boolean {
    if (documentId) return other.getDocumentId() === documentId;
    return other === item && other.getFileName() === fileName;
  },
};

export default fileNotes;
