import type { RecorderEvent, RecorderReport } from "../../../container/calls";
import { ask, type Failure } from "../../common/callbacks";
import AudioRecorder from "./AudioRecorder";
import utils, { decryptFile, ENCRYPTED_ENDING, hasLeftover, unmarkExported } from "./utils";

export interface RecordingOptions {
  /** Of an existing recording's encrypted file. It is taken out when there is no such file. */
  path?: string;
  maxLength?: number;
  playPosition?: number;
  playStoppedListener?(report: RecorderReport): void;
  maxLengthExceededListener?(report: RecorderReport): void;
  storageFullListener?(report: RecorderReport): void;
}

export interface InitResult extends RecorderReport {
  /** The recording's encrypted path. */
  filePath: string;
  /** Both are there when the wanted file was missing, and a new recording has begun instead. */
  code?: 1;
  oldPath?: string;
}

const say = (text: string) => console.log(`[VoiceRecording][audiorecorder] ${text}`);

/** For `catch`. */
const logAs =
  (prefix: string) =>
  (error: unknown): never => {
    say(prefix + JSON.stringify(error));
    throw error;
  };

/** `error` hears of failures of the living recorder too, above all of an interruption. */
function createAudioRecorder(
  options: RecordingOptions,
  success: (recorder: AudioRecorder, result: InitResult) => void,
  error: Failure,
): void {
  const oldPath = options.path;
  prepareWorkingFile(options).then(({ path, key }) => {
    const onEvent = ({ event, newState: state, duration, filePath = "" }: RecorderEvent) => {
      if (event === "initOK") {
        say("Native initialized.");
        const replaced = oldPath && !path ? ({ code: 1, oldPath } as const) : {};
        success(new AudioRecorder(filePath, key), {
          state,
          duration,
          filePath: filePath + ENCRYPTED_ENDING,
          ...replaced,
        });
      } else if (event === "playStopped") {
        say(`End of audio file reached, new state: ${state}`);
        options.playStoppedListener?.({ state, duration });
      } else if (event === "maxLengthExceeded") {
        say(`Recording limit reached, new state: ${state}`);
        options.maxLengthExceededListener?.({ state, duration });
      } else if (event === "storageFull") {
        say(`No room for the recording, new state: ${state}`);
        options.storageFullListener?.({ state, duration });
      } else {
        say(
          event === "closed"
            ? "Close event happened."
            : `Unknown event through audioRecorder native listener: ${event}, state: ${state}`,
        );
      }
    };
    const playPosition = typeof options.playPosition === "number" ? options.playPosition : -1;
    container.exec(onEvent, error, "VoiceRecording", "initAudioRecorder", [
      { path, maxLength: options.maxLength || -1, playPosition, encryptionKey: key },
    ]);
  }, error);
}

/** An empty path lets the native side choose a new file. */
async function prepareWorkingFile(options: RecordingOptions): Promise<{ path: string; key: string }> {
  if (options.path) {
    const path = options.path.slice(0, -ENCRYPTED_ENDING.length);
    const isNewer = await hasLeftover(options.path).catch(lookupFailed);
    if (isNewer || (await exists(options.path))) {
      const key =
        (await ask<string | null>(utils.getEncryptionKey).catch(logAs("utils.getEncryptionKey error: "))) ?? "";
      if (!isNewer) {
        say("File already exists, decrypting...");
        await unmarkExported(options.path);
        await decryptFile(options.path, key).catch(logAs("store.decryptFile error: "));
      }
      return { path, key };
    }
    delete options.path;
  }
  return {
    path: "",
    key: await ask<string>(utils.prepareEncryptionKey).catch(logAs("Encryption key could not be prepared: ")),
  };
}

const exists = (path: string) => container.files.exists(utils.pathForNative(path)).catch(lookupFailed);

function lookupFailed(error: unknown): never {
  throw `The file lookup failed: ${JSON.stringify(error)}`;
}

export default { createAudioRecorder };
