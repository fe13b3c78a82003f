import getText from "../helpers/getText";
import nameOfRecord from "../input/nameOfRecord";
import MessageBox from "../MessageBox";
import type UploadCollection from "../UploadCollection";
import type UploadCollectionItem from "../UploadCollectionItem";

/** In milliseconds. What a line costs as it breaks is told together. */
const GATHERING = 300;

/** Tells of files that haven't arrived while no row says so: their record isn't on show, or the whole list isn't. */
export default class UnseenFailures {
  private lines: string[] = [];

  constructor(private readonly collection: UploadCollection) {}

  /** What users know the record by for which the collection, or a file in it, stands. */
  nameRecordOf(one: UploadCollection | UploadCollectionItem): string {
    const model = this.collection.getBindingInfo("items")?.model;
    return nameOfRecord(one.getBindingContext(model) ?? one.getBindingContext());
  }

  add(recordName: string, fileName: string): void {
    this.lines.push([recordName, fileName].filter(Boolean).join(": "));
    this.collection.lifetime.start("unseenFailures", GATHERING, () => {
      MessageBox.error(this.lines.splice(0).join("\n"), { title: getText("UPLOADCOLLECTION_NOT_SAVED") });
    });
  }
}
