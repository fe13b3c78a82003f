import { answer, ask, type Failure, type Success } from "../../common/callbacks";
import { listen } from "../../common/notices";
import { isWindows } from "../../common/platform";
import type EncryptedStorage from "../../dortex-plugin-encryptedstorage/www/Encrypted";
import type { OnError } from "./operation";

export const ENCRYPTED_ENDING = ".encr";

type Coded = { code?: unknown; message?: string };

const KEY_NAME = "VoiceRecordingEncryptionKey";
const WINDOWS_PREFIX = "ms-appdata:///local/";

/** By code, from 1 on. */
const FILE_ERRORS = [
  "NOT_FOUND",
  "SECURITY",
  "ABORT",
  "NOT_READABLE",
  "ENCODING",
  "NO_MODIFICATION_ALLOWED",
  "INVALID_STATE",
  "SYNTAX",
  "INVALID_MODIFICATION",
  "QUOTA_EXCEEDED",
  "TYPE_MISMATCH",
  "PATH_EXISTS",
].map((name) => `${name}_ERR`);
const STORE_ERRORS = [
  "JSON error",
  "Bad password error",
  "Greater than maxium size error",
  "Datavault locked error",
  "Database error",
  "Datavault access error",
  "File does not exists at path error",
  "Write to file failed error",
];
const CAPTURE_ERRORS: Record<number, string> = {
  0: "The camera or microphone failed to capture image or sound.",
  1: "The camera or audio capture application is currently serving another capture request.",
  2: "Invalid use of the API (e.g., the value of limit is less than one).",
  3: "The user exits the camera or audio capture application before capturing anything.",
  20: "The requested capture operation is not supported.",
};

let store: EncryptedStorage | undefined;

const say = (text: string) => console.log(`[VoiceRecording][utils] ${text}`);
const localFolder = () => container.files.dataFolder.slice(0, -1);

export const baseName = (path: string): string => path.split(/[/\\]/).at(-1) ?? "";

/** The store, the key and the files of the recordings. */
const utils = {
  /** It has no password of its own: the vault protects it. */
  getEncryptedStorage(): EncryptedStorage {
    store ??= new vek.EncryptedStorage("VoiceRecordingStorage");
    return store;
  },

  getEncryptionKey(success: Success<string | null>, error: Failure): void {
    utils.getEncryptedStorage().getItem(KEY_NAME, success, error);
  },

  /** The key of all recording files is made for the first of them. */
  prepareEncryptionKey(success: Success<string>, error: Failure): void {
    utils.getEncryptionKey((key) => (key === null ? utils.setEncryptionKey(success, error) : success(key)), error);
  },

  setEncryptionKey(success: Success<string>, error: Failure): void {
    const keep = (key: string) =>
      utils.getEncryptedStorage().setItem(
        KEY_NAME,
        key,
        () => {
          say("Key has been set.");
          success(key);
        },
        (code) => error(utils.encryptedStorageError(code)),
      );
    container.exec(keep, error, "VoiceRecording", "getEncryptionKeyAsString", []);
  },

  pathForNative(path: string): string {
    const isElsewhere = isWindows() && !path.includes(localFolder());
    return isElsewhere ? container.files.dataFolder + baseName(path) : path.replace(/^file:\/\//, "");
  },

  pathForBridge(path: string): string {
    if (!isWindows()) return path.includes(":") ? path : `file://${path}`;
    return path.includes(WINDOWS_PREFIX)
      ? path
      : WINDOWS_PREFIX + path.slice(localFolder().length + 1).replaceAll("\\", "/");
  },

  findBridgePath: (): string | null => container.webRoot,

  /** `path` is relative to the app's data folder. */
  getFilePathForFile(success: Success<string>, error: Failure, path: string): void {
    const whole = container.files.dataFolder + path;
    answer(container.files.read(whole), () => success(utils.pathForBridge(whole)), error);
  },

  deleteFile(path: string, success?: (() => void) | null, error?: OnError | null): void {
    answer(
      deleteFile(path),
      () => success?.(),
      (failure) => error?.("file_error", failure),
    );
  },

  renameFile(path: string, newName: string, success: Success<string>, error?: Failure): void {
    answer(renameFile(path, newName), success, error);
  },

  fileError(error: Coded): void {
    error.message = FILE_ERRORS[Number(error.code) - 1] ?? "Unknown error";
  },

  encryptedStorageError: (code: unknown): Coded => ({
    code,
    message: STORE_ERRORS[Number(code) - 1] ?? "Unknown error",
  }),

  mediaCaptureError(error: Coded): void {
    error.message = CAPTURE_ERRORS[Number(error.code)] ?? "Unknown error";
  },
};

/** A missing file is a failure. */
export async function deleteFile(path: string): Promise<void> {
  const native = utils.pathForNative(path);
  await container.files
    .read(native)
    .then(() => container.files.remove(native))
    .catch(rethrowAsFileError);
  say("Delete file was successful");
}

export const deleteFiles = (paths: string[]): Promise<unknown> => Promise.all(paths.map(deleteFile));

/** Gives the new path. The file stays in its folder, and gets a number where another file has its name. */
export async function renameFile(path: string, newName: string): Promise<string> {
  if (baseName(newName) !== newName || /^\.*$/.test(newName) || newName.endsWith(ENCRYPTED_ENDING))
    rethrowAsFileError({ code: 5 });
  const from = utils.pathForNative(path);
  const folder = from.slice(0, -baseName(from).length);
  const to = freePath(folder, newName, await container.files.list(folder));
  await container.files.move(from, to).catch(rethrowAsFileError);
  return to;
}

/** What bears the name of a recording's working file would be taken for it. */
function freePath(folder: string, name: string, taken: string[]): string {
  const [, stem, ending] = /^(.+?)(\.[^.]*)?$/s.exec(name) as RegExpExecArray;
  for (let count = 1; ; count++) {
    const path = `${folder}${stem}${count > 1 ? ` (${count})` : ""}${ending ?? ""}`;
    if (!taken.includes(path) && !taken.includes(path + ENCRYPTED_ENDING)) return path;
  }
}

/** An exported copy under the recording's own name looks like a working file; a mark in the store tells them apart. */
const exportMark = (path: string) => `exported-${baseName(path)}`;

export const isExported = (path: string): Promise<unknown> =>
  ask((success, error) => utils.getEncryptedStorage().getItem(exportMark(path), success, error));

export const markExported = (path: string): Promise<unknown> =>
  ask((success, error) => utils.getEncryptedStorage().setItem(exportMark(path), "true", success, error));

export const unmarkExported = (path: string): Promise<unknown> =>
  ask((success, error) => utils.getEncryptedStorage().removeItem(exportMark(path), success, error));

/**
 * Whether a recorder has left its working file, which is newer than the encrypted one: the app has ended in the middle of
 * a recording, Windows has suspended it, or there was no room to encrypt the file.
 */
export async function hasLeftover(encryptedPath: string): Promise<boolean> {
  const path = utils.pathForNative(encryptedPath.slice(0, -ENCRYPTED_ENDING.length));
  const { exists } = container.files;
  if (isWindows() && path.endsWith(".mp4") && (await exists(path.replace(/mp4$/, "wav")))) return true;
  return (await exists(path)) && !(await isExported(encryptedPath));
}

/** The encrypted file, and what recorders have left beside it. An exported copy is no longer the recording's. */
export async function filesOf(encryptedPath: string): Promise<string[]> {
  const path = utils.pathForNative(encryptedPath.slice(0, -ENCRYPTED_ENDING.length));
  const isKept = await isExported(encryptedPath);
  const stem = path.replace(/[^.]*$/, "");
  const present = await container.files.list(path.slice(0, -baseName(path).length));
  const files = present.filter((file) => file.startsWith(stem) && !(isKept && file === path));
  return files.length ? files : [encryptedPath];
}

/** Writes the copy beside the file, and gives its path. */
export const decryptFile = (path: string, key: string): Promise<string> =>
  ask((success, error) => utils.getEncryptedStorage().decryptFile(path, key, success, error));

function rethrowAsFileError({ code }: Coded): never {
  const error = { code };
  utils.fileError(error);
  say(`File error: ${JSON.stringify(error)}`);
  throw error;
}

listen("deviceready", () => vek.EncryptedStorage && utils.getEncryptedStorage());

export default utils;
