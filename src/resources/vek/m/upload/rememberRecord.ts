import shownRecords from "vek/ui/base/shownRecords";
import script from "vek.util.script";
import type UploadCollection from "../UploadCollection";

/** @returns Tells whether the collection still lists the files of the record that it lists them of now. */
export default function rememberRecord(collection: UploadCollection): () => boolean {
  const listOf = () => {
    const { path, filters } = collection.getBindingInfo("items") ?? {};
    return { path, filters };
  };
  const list = listOf();
  // Where the app fills the list by itself, it also says whose the waiting files are.
  const isApps = !collection.isBound("items") && !collection.getInstantUpload();
  const isAbsolute = list.path?.[0] === "/";
  const isOnRecord = isApps || isAbsolute ? () => true : shownRecords.rememberContexts(collection);
  return () => script.equal(listOf(), list) && isOnRecord();
}
