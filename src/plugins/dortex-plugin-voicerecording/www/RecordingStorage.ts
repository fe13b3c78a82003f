import { ask } from "../../common/callbacks";
import { isIOSDevice } from "../../common/platform";
import recorders from "./createAudioRecorder";
import openRecordings from "./openRecordings";
import { Fault, faultOf } from "./operation";
import utils, { baseName, deleteFiles, ENCRYPTED_ENDING, filesOf, hasLeftover, unmarkExported } from "./utils";

export interface MetaData {
  /** Milliseconds; 0 until the final length is stored. */
  duration: number;
  creationDate: Date | string;
  fileName: string;
  maxLength?: number;
}

export interface StoredRecording {
  encryptedFilePath: string;
  metaData: MetaData;
}

/** The native side begins every file's name with it. The store's other keys are those of `utils`. */
const ID_PREFIX = "recording-";
const STORE_ERROR = "encrypted_storage_error";

const store = utils.getEncryptedStorage;
const read = (id: string) =>
  ask<string | null>((success, error) => store().getItem(id, success, error)).catch(faultOf(STORE_ERROR));
const exists = (file: string) => container.files.exists(utils.pathForNative(file));

export function idOf(path: string): string {
  const name = baseName(path);
  return name.slice(0, Math.max(name.indexOf(ENCRYPTED_ENDING), 0));
}

/** The entries of the recordings, each under its id. */
const RecordingStorage = {
  add: (entry: StoredRecording): Promise<void> => updateStore(entry, "absent"),

  update: (entry: StoredRecording): Promise<void> => updateStore(entry, "present"),

  async remove(id: string): Promise<void> {
    await ask((success, error) => store().removeItem(id, success, error));
    await unmarkExported(id + ENCRYPTED_ENDING);
  },

  async get(id: string): Promise<StoredRecording> {
    const entry = parse(await read(id));
    if (!entry) throw new Fault("not_found_error");
    return complete(entry);
  },

  /** An entry without a file is passed over, but stays: another tab may still be recording it. */
  async getAll(): Promise<StoredRecording[]> {
    const entries = await readAll(complete);
    const areNotes = await Promise.all(
      entries.map(({ encryptedFilePath, metaData }) => metaData.duration > 0 || exists(encryptedFilePath)),
    );
    return entries.filter((_, index) => areNotes[index]);
  },

  /**
   * An entry goes only after its files. One that never got a file is no obstacle, nor is one whose recording can't be
   * read or encrypted.
   */
  async destroyAll(): Promise<void> {
    const errors: string[] = [];
    for (const { encryptedFilePath: path, metaData } of (await readAll(locate)).reverse()) {
      const isGone = await openRecordings
        .refuse(path)
        .then(() => filesOf(path))
        .then(deleteFiles)
        .then(
          () => true,
          ({ code }) => code === 1 && metaData.duration === 0,
        );
      if (isGone) await RecordingStorage.remove(idOf(path)).catch(() => errors.push(STORE_ERROR));
      else errors.push("file_error");
    }
    if (errors.length) throw new Fault("destroy_error", errors);
  },
};

/** The highest place in the store first. */
async function readAll(
  prepare: (entry: StoredRecording) => StoredRecording | Promise<StoredRecording>,
): Promise<StoredRecording[]> {
  const count = await ask<number>((success, error) => store().length(success, error)).catch(faultOf(STORE_ERROR));
  const entries: StoredRecording[] = [];
  const errors: unknown[] = [];
  // All keys first: completing an entry may take one out of the store.
  const keys = Array.from({ length: count }, (_, index) =>
    ask<string | null>((success, error) => store().key(index, success, error)),
  );
  await Promise.allSettled(keys);
  for (const key of keys.reverse()) {
    try {
      const id = await key.catch(faultOf(STORE_ERROR));
      const entry = id?.startsWith(ID_PREFIX) ? parse(await read(id)) : undefined;
      if (entry) entries.push(await prepare(entry));
    } catch (failure) {
      errors.push(failure instanceof Fault ? failure.args[0] : JSON.stringify({ 0: failure }));
    }
  }
  if (errors.length) throw new Fault("getall_error", errors);
  return entries;
}

async function updateStore(entry: StoredRecording, expected: "absent" | "present"): Promise<void> {
  const id = idOf(entry.encryptedFilePath);
  const isPresent = Boolean(await read(id));
  if (isPresent !== (expected === "present"))
    throw new Fault("unknown_error", `recoridngStorage key ${isPresent ? "already exist" : "does not exist"}.`);
  await ask((success, error) => store().setItem(id, JSON.stringify(entry), success, (code) => error(new Fault(code))));
}

function parse(text: string | null): StoredRecording | undefined {
  try {
    const entry = JSON.parse(text ?? "");
    return typeof entry?.encryptedFilePath === "string" && entry.metaData ? entry : undefined;
  } catch {
    // Not an entry: the key of the files, or nothing at all.
    return undefined;
  }
}

async function complete(stored: StoredRecording): Promise<StoredRecording> {
  const entry = locate(stored);
  const path = entry.encryptedFilePath;
  const isUnfinished = async () => (await hasLeftover(path)) || entry.metaData.duration === 0;
  if ((await openRecordings.includes(path)) || !(await isUnfinished())) return entry;
  // Another window may be at it, too.
  await openRecordings.hold("unfinished", async () => {
    Object.assign(entry, locate(parse(await read(idOf(path))) ?? entry));
    if (await isUnfinished()) await measure(entry);
  });
  return entry;
}

function locate(entry: StoredRecording): StoredRecording {
  if (isIOSDevice()) entry.encryptedFilePath = iOSChangePath(entry.encryptedFilePath);
  return entry;
}

/** iOS gives the app's folder a new name with each update. */
function iOSChangePath(path: string): string {
  const [present, stored] = [container.files.temporaryFolder.split("/").at(-3), path.split("/").at(-4)];
  return present && stored ? path.replace(stored, present) : path;
}

/** The app ended before the length was stored: a recorder is opened just to tell it, and encrypts what was left. */
function measure(entry: StoredRecording): Promise<void> {
  return new Promise((resolve, reject) => {
    let isOpen = false;
    recorders.createAudioRecorder(
      { path: entry.encryptedFilePath },
      async (recorder, { duration }) => {
        isOpen = true;
        entry.metaData.duration = Math.trunc(duration);
        await Promise.allSettled([RecordingStorage.update(entry)]);
        recorder.closeDialog(resolve);
      },
      (failure) => (isOpen && Object(failure).code === "interrupted") || reject(failure),
    );
  });
}

export default RecordingStorage;
