import type { LogonState } from "../../../container/logon/records";
import { ask, type Success } from "../../common/callbacks";
import AudioController from "./AudioController";
import openRecordings from "./openRecordings";
import { Fault, faultWithCause, type OnError, perform } from "./operation";
import RecordingStorage, { idOf, type MetaData, type StoredRecording } from "./RecordingStorage";
import { SCREEN, SCREEN_MODE } from "./states";
import utils, {
  baseName,
  decryptFile,
  deleteFile,
  deleteFiles,
  filesOf,
  hasLeftover,
  markExported,
  renameFile,
} from "./utils";

const VAULT_LOCKED = 4;
const NOT_WRITTEN = 8;

/** One voice note, as an app holds it. Times are milliseconds. */
export default class Recording {
  readonly id: string;
  readonly #path: string;
  #metaData!: MetaData & { creationDate: Date };

  constructor(encryptedFilePath: string, metaData: MetaData) {
    this.#path = encryptedFilePath;
    this.id = idOf(encryptedFilePath);
    this.updateMetaData(metaData);
  }

  updateMetaData({ duration, creationDate, fileName, maxLength }: MetaData): void {
    this.#metaData = { duration, creationDate: new Date(creationDate), fileName, maxLength: maxLength || undefined };
  }

  getPath(): string {
    return this.#path;
  }

  getDuration(): number {
    return this.#metaData.duration;
  }

  getCreationDate(): Date {
    return this.#metaData.creationDate;
  }

  getFileName(): string {
    return this.#metaData.fileName;
  }

  hasMaxLength(): boolean {
    return this.getMaxLength() !== -1;
  }

  getMaxLength(): number {
    return this.#metaData.maxLength ?? -1;
  }

  /** The name that `getAsFile` gives the copy. */
  setFileName(fileName: string, success?: () => void, error?: OnError): void {
    perform("setFileName", success, error, () => {
      this.#metaData.fileName = fileName;
      return RecordingStorage.update(this._toEntry());
    });
  }

  /** Makes a decrypted copy, which the app deletes when it is done with it. */
  getAsFile(success?: Success<string>, error?: OnError): void {
    perform("getAsFile", success, error, async () => {
      const key = await ask<string | null>(utils.getEncryptionKey).catch(faultWithCause("encrypted_storage_error"));
      const state = await ask<LogonState>((done, fail) => vek.logon.Core.getState(done, fail)).catch(
        faultWithCause("logon_error"),
      );
      if (!state.secureStoreOpen) throw new Fault("encrypted_storage_error", VAULT_LOCKED);
      await this.#takeInLeftover();
      const copy = await decryptFile(this.#path, key ?? "").catch(faultWithCause("encrypted_storage_error"));
      const named =
        baseName(copy) === this.getFileName()
          ? markExported(this.#path).then(() => copy, faultWithCause("encrypted_storage_error"))
          : renameFile(copy, this.getFileName()).catch(faultWithCause("file_error"));
      return named.catch(async (fault) => {
        // The app never learns the copy's path, so it could not delete it.
        await Promise.allSettled([deleteFile(copy)]);
        throw fault;
      });
    });
  }

  destroy(success?: () => void, error?: OnError): void {
    perform("destroy", success, error, async () => {
      await openRecordings.refuse(this.#path).catch(faultWithCause("file_error"));
      const files = await filesOf(this.#path).catch(faultWithCause("unknown_error"));
      await RecordingStorage.remove(this.id).catch(faultWithCause("unknown_error"));
      await deleteFiles(files).catch(faultWithCause("file_error"));
    });
  }

  /** Opens the dialog; `success` follows when the user closes it. */
  play(success?: () => void, error?: OnError, args?: { playPosition?: number }): void {
    AudioController.open(success, error, {
      screen: SCREEN.PLAY,
      screenMode: SCREEN_MODE.DEFAULT,
      path: this.#path,
      fileName: this.getFileName(),
      creationDate: this.getCreationDate(),
      playPosition: args?.playPosition,
    });
  }

  /** A decrypted copy would take the place of the newer file. */
  async #takeInLeftover(): Promise<void> {
    if (!(await hasLeftover(this.#path))) return;
    await RecordingStorage.get(this.id);
    if (await hasLeftover(this.#path)) throw new Fault("encrypted_storage_error", NOT_WRITTEN);
  }

  _toEntry(): StoredRecording {
    return { encryptedFilePath: this.#path, metaData: this.#metaData };
  }
}
