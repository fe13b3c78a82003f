import type { RecorderReport } from "../../../container/calls";
import { answer, ask, type Failure, ignore, type Success } from "../../common/callbacks";
import utils, { ENCRYPTED_ENDING } from "./utils";

const SERVICE = "VoiceRecording";

/** The native recorder and player, which works on the decrypted copy of one recording. Times are milliseconds. */
export default class AudioRecorder {
  readonly #workingPath: string;
  #key: string;
  /** A closed one whose recording could not be encrypted has left its working file. */
  isClosed = false;

  constructor(workingPath: string, key: string) {
    this.#workingPath = workingPath;
    this.#key = key;
  }

  /** Appends to what is there. */
  startRecord(success: Success<RecorderReport>, error: Failure): void {
    container.exec(success, error, SERVICE, "startRecord", []);
  }

  startPlay(success: Success<RecorderReport>, error: Failure): void {
    container.exec(success, error, SERVICE, "startPlay", []);
  }

  /** The `duration` of the report is the time at which it stopped. */
  pause(success: Success<RecorderReport>, error: Failure): void {
    container.exec(success, error, SERVICE, "pause", []);
  }

  seekPlay(position: number, success?: () => void, error?: Failure): void {
    container.exec(success, error, SERVICE, "seekPlay", [position]);
  }

  getRecordDuration(success: Success<number>, error: Failure): void {
    container.exec(success, error, SERVICE, "getRecordDuration", []);
  }

  getPlayPosition(success: Success<number>, error: Failure): void {
    container.exec(success, error, SERVICE, "getPlayPosition", []);
  }

  getState(success: Success<string>, error: Failure): void {
    container.exec(success, error, SERVICE, "getState", []);
  }

  /** Windows only: elsewhere the native side notices a suspension by itself. */
  onSuspendEvent(success: () => void, error: Failure): void {
    container.exec(success, error, SERVICE, "onSuspendEvent", []);
  }

  /** The native side keeps what it has and then reports "interrupted". */
  closeDialog(callback?: () => void): void {
    container.exec(callback, ignore, SERVICE, "closeDialog", []);
  }

  /**
   * A recording that is not saved is deleted; the decrypted copy goes in every case but a failed encryption. A recorder
   * that fails to close can be used on.
   */
  close(
    success: Success<RecorderReport | undefined>,
    error: Failure,
    screen: "play" | "record",
    needSave?: boolean,
  ): void {
    answer(this.#close(screen === "play" ? "keep" : needSave ? "save" : "delete"), success, error);
  }

  async #close(fate: "keep" | "save" | "delete"): Promise<RecorderReport | undefined> {
    const path = this.#workingPath;
    const { newState: state, duration } = await ask<{ newState: string; duration: number }>((success, error) =>
      container.exec(success, error, SERVICE, "close", fate === "save" ? [] : ["none"]),
    );
    this.isClosed = true;
    const key = this.#key;
    this.#key = "";
    if (fate === "save") {
      await ask((success, error) => utils.getEncryptedStorage().encryptFile(path, key, success, error)).catch(
        async (error) => {
          console.log(
            `[VoiceRecording][audiorecorder] An error occurred at store.encryptFile: ${JSON.stringify(error)}`,
          );
          // The working file has all of it, and counts only where there is no encrypted one.
          if (await container.files.exists(path)) await container.files.remove(path + ENCRYPTED_ENDING);
          throw error;
        },
      );
    }
    const obsolete = fate === "delete" ? [path, path + ENCRYPTED_ENDING] : [path];
    await Promise.allSettled(obsolete.map((file) => container.files.remove(file)));
    return fate === "delete" ? undefined : { state, duration };
  }
}
