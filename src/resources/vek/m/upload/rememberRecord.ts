import shownRecords from "vek/ui/base/shownRecords";
import script from "vek.util.script";
import type UploadCollection from "../UploadCollection";

interface Memory {
  /** Whether the collection still lists the files of the record that it listed them of. */
  isShown(): boolean;
  /** Whether nothing speaks for another record. */
  isCertain(): boolean;
}

export default function rememberRecord(collection: UploadCollection): Memory {
  const listOf = () => {
    const { path, filters } = collection.getBindingInfo("items") ?? {};
    return { path, filters };
  };
  const list = listOf();
  const isSameList = () => script.equal(listOf(), list);
  // Where the app fills the list by itself, it also says whose the waiting files are.
  const isApps = !collection.isBound("items") && !collection.getInstantUpload();
  const isAbsolute = list.path?.[0] === "/";
  const url = collection.getUploadUrl();
  const isSameUrl = () => !isAbsolute || collection.getUploadUrl() === url;
  const isOnContexts = shownRecords.rememberContexts(collection);
  return {
    // The app may fill one list for whichever record its page shows. Then that has changed, and so has where its files go: each
    // by itself may do so for the same record, such as when its draft is saved.
    isShown: () => isSameList() && (isApps || (isAbsolute && isSameUrl()) || isOnContexts()),
    isCertain: () => isSameList() && (isApps || (isSameUrl() && isOnContexts())),
  };
}
