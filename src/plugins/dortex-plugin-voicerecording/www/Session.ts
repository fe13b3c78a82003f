import type { RecorderReport } from "../../../container/calls";
import { ask, ignore } from "../../common/callbacks";
import { isWindows } from "../../common/platform";
import type AudioRecorder from "./AudioRecorder";
import audioScreen from "./AudioScreen";
import recorders, { type InitResult } from "./createAudioRecorder";
import type { Task } from "./createConfigObjects";
import openRecordings from "./openRecordings";
import { Fault, faultOf, faultWithCause } from "./operation";
import Recording from "./Recording";
import RecordingStorage, { idOf } from "./RecordingStorage";
import { SCREEN, SCREEN_MODE, STATE, type State } from "./states";
import { baseName, ENCRYPTED_ENDING } from "./utils";

const TIMER_INTERVAL = 50;

const { screen } = audioScreen;
const say = (text: string) => console.log(`[VoiceRecording][recording] ${text}`);

/** One opening of the dialog: turns its buttons into steps of the recorder, one after the other. */
export default class Session {
  readonly #task: Task;
  /** None while the app is suspended. */
  #audioRecorder?: AudioRecorder;
  #screenState: State = STATE.IDLE;
  /** What is shown. The clock guesses it; each pause brings the recorder's own. */
  #actionTime: number;
  #duration?: number;
  #timer?: number;
  /** The running time since the time texts were last written. */
  #secondTimer = 0;
  /** A position that the recorder takes only once it plays. */
  #unsentPosition?: number;
  /** The file of a continued recording as it was: a suspension overwrites it before anything is saved. */
  #original?: Blob;
  #steps: Promise<unknown> = Promise.resolve();
  #waitingSteps = 0;
  #internalActionInProgress = false;
  #hasEnded = false;
  #letGo: () => void = ignore;
  readonly #end = new Promise<void>((resolve) => {
    this.#letGo = resolve;
  });
  #succeed: (recording?: Recording) => void = ignore;
  #fail: (failure: unknown) => void = ignore;

  constructor(task: Task) {
    this.#task = task;
    this.#actionTime = task.options.playPosition ?? 0;
    task.options.playStoppedListener = () => this.#show(STATE.IDLE, 0);
    task.options.maxLengthExceededListener = () => this.#show(STATE.OVERFLOW, task.options.maxLength);
    task.options.storageFullListener = ({ duration }) => {
      this.#show(STATE.PAUSE, Math.trunc(duration));
      screen.showNotSaved();
    };
  }

  async run(): Promise<Recording | undefined> {
    try {
      return await new Promise((resolve, reject) => {
        this.#succeed = resolve;
        this.#fail = reject;
        this.#step(() => this.#open());
      });
    } finally {
      this.#hasEnded = true;
      this.#letGo();
      clearInterval(this.#timer);
      screen.setActionInProgress(false);
      screen.close();
    }
  }

  /** The round button. */
  actionButtonListener(): void {
    if (this.#waitingSteps || this.#screenState === STATE.OVERFLOW) return;
    this.#step(() =>
      this.#screenState === STATE.RUN ? this.#statePause().catch(() => this.cancel()) : this.#stateRun(),
    );
  }

  seekBarChangedListener(position: number): void {
    if (!this.#task.isPlaying) {
      say("warning: seekbar only allowed on playing AudioScreen.");
    } else if (position < 0 || position > (this.#duration ?? 0)) {
      say(`warning: seekplay was called with out of ranged parameter: ${position}`);
    } else {
      say(`seeking to position: ${position}`);
      this.#actionTime = position;
      screen.slowTimeRefresh(position, true);
      this.#audioRecorder?.seekPlay(position, ignore, () => {
        this.#unsentPosition = position;
      });
    }
  }

  save(): void {
    this.#close(async (recorder) => {
      const report = await this.#closeRecorder(recorder, "save_error", "record", true).catch(ignore);
      if (!report) return this.#stayOpen(recorder);
      const recording = this.#describe(report.duration);
      await RecordingStorage.update(recording._toEntry());
      this.#succeed(recording);
    });
  }

  cancel(): void {
    this.#close(async (recorder) => {
      if (this.#task.isPlaying) {
        await this.#closeRecorder(recorder, "cancel_error", "play");
        this.#succeed();
      } else if (this.#actionTime) {
        screen.showCancelConfirm(() => this.#close((current) => this.#discard(current)));
      } else {
        await this.#discard(recorder);
      }
    });
  }

  /** Takes its turn, so that a recorder which is still being made is let go as well. */
  suspend(): Promise<void> {
    return new Promise((resolve, reject) => {
      this.#step(() => this.#release().catch(reject)).then(() => resolve());
    });
  }

  resume(): void {
    this.#step(async () => {
      say("restoring screen.");
      await this.#getRecorder();
      screen.updateUI(this.#screenState, { time: this.#actionTime });
      say("screen restored.");
    });
  }

  /** The recorder's report "interrupted" follows, and ends the session. */
  interrupt(callback?: () => void): void {
    this.#audioRecorder?.closeDialog(() => {
      clearInterval(this.#timer);
      this.#audioRecorder = undefined;
      if (typeof callback === "function") callback();
    });
  }

  /** Interrupts once the steps under way are done. Answers false where no recorder is left to report it. */
  async interruptInTurn(): Promise<boolean> {
    await this.#steps;
    const hasRecorder = Boolean(this.#audioRecorder);
    if (hasRecorder) this.interrupt();
    return hasRecorder;
  }

  /** A step that fails ends the session. */
  #step(work: () => Promise<unknown>): Promise<unknown> {
    this.#waitingSteps++;
    this.#steps = this.#steps.then(async () => {
      if (this.#hasEnded) return;
      screen.setActionInProgress(true);
      await work().catch(this.#fail);
      if (!this.#hasEnded) screen.setActionInProgress(false);
      this.#waitingSteps--;
    });
    return this.#steps;
  }

  async #open(): Promise<void> {
    const { isPlaying, options, continued, caption } = this.#task;
    if (options.path) {
      await openRecordings.refuse(options.path).catch(faultWithCause("file_error"));
      await this.#claim(options.path);
    }
    if (continued) this.#original = await container.files.read(continued.getPath()).catch(() => undefined);
    const recorder = await this.#getRecorder();
    if (isPlaying && !this.#duration) {
      await this.#closeRecorder(recorder, "cancel_error", "play");
      throw new Fault("file_error", { code: 1, message: "NOT_FOUND_ERR" });
    }
    const screenMode = options.maxLength ? SCREEN_MODE.TWO_TIMER : SCREEN_MODE.DEFAULT;
    screen.open(
      { screen: isPlaying ? SCREEN.PLAY : SCREEN.RECORD, screenMode, state: this.#screenState },
      { time: this.#actionTime, duration: this.#duration, fileNameAndTime: caption },
    );
  }

  /** Only on Windows the native side has to be told; elsewhere it pauses and saves by itself. */
  async #release(): Promise<void> {
    const recorder = this.#audioRecorder;
    if (!recorder) return;
    this.#audioRecorder = undefined;
    this.#show(STATE.PAUSE, this.#actionTime);
    if (isWindows()) {
      await ask<void>((success, error) => recorder.onSuspendEvent(success, error)).catch((failure) => {
        say(`Pause failed during suspend: ${JSON.stringify(failure)}`);
        throw failure;
      });
    }
    say("screen suspended");
  }

  /** A recording that could not be written is there all the same, and can be saved once there is room. */
  async #stayOpen(recorder: AudioRecorder): Promise<void> {
    if (!recorder.isClosed) this.#audioRecorder = recorder;
    await this.#getRecorder();
    this.#show(this.#screenState, this.#actionTime);
    screen.showNotSaved();
  }

  /** The living recorder, or a new one that goes on where the last one was. */
  async #getRecorder(): Promise<AudioRecorder> {
    if (this.#audioRecorder) return this.#audioRecorder;
    const { isPlaying, options } = this.#task;
    if (isPlaying) options.playPosition = this.#actionTime;
    const [recorder, result] = await new Promise<[AudioRecorder, InitResult]>((resolve) =>
      recorders.createAudioRecorder(
        options,
        (...made) => resolve(made),
        (failure) => this.#onFailure(failure),
      ),
    );
    this.#duration = isPlaying ? Math.trunc(result.duration) : options.maxLength;
    if (!isPlaying) this.#actionTime = Math.trunc(result.duration);
    if (!isPlaying && !options.path) await this.#beginEntry(result);
    const isFull = options.maxLength && this.#actionTime >= options.maxLength;
    this.#screenState = isFull ? STATE.OVERFLOW : this.#actionTime ? STATE.PAUSE : STATE.IDLE;
    this.#audioRecorder = recorder;
    return recorder;
  }

  /** No other window may take the working file for one that was left. */
  #claim(path: string): Promise<void> {
    return new Promise((resolve) => {
      void openRecordings.hold(path, () => {
        resolve();
        return this.#end;
      });
    });
  }

  /** From now on the recording is listed, even if the app ends before it is saved. */
  async #beginEntry({ filePath, oldPath }: InitResult): Promise<void> {
    this.#task.options.path = filePath;
    this.#task.continued = undefined;
    await this.#claim(filePath);
    if (oldPath) await RecordingStorage.remove(idOf(oldPath)).catch(() => say("The old entry could not be removed."));
    await RecordingStorage.add(this.#describe(0)._toEntry());
  }

  async #onFailure(failure: unknown): Promise<void> {
    if (this.#hasEnded) return;
    say(`Init error: ${JSON.stringify(failure)}`);
    const { code, extra } = Object(failure);
    if (code === "interrupted") {
      const recording = this.#describe(extra?.duration);
      if (!this.#task.isPlaying) await Promise.allSettled([RecordingStorage.update(recording._toEntry())]);
      this.#fail(new Fault(code, recording));
    } else if (typeof failure === "number" || typeof failure === "string") {
      this.#fail(new Fault(typeof failure === "number" ? "encrypted_storage_error" : "file_error", failure));
    } else {
      this.#fail(new Fault(code ?? "error", extra));
    }
  }

  async #stateRun(): Promise<void> {
    const recorder = await this.#getRecorder();
    try {
      await ask((success, error) => recorder[this.#task.isPlaying ? "startPlay" : "startRecord"](success, error));
    } catch (failure) {
      if (failure === "muted") screen.showErrorMessage(ignore);
      else this.cancel();
      return;
    }
    if (this.#unsentPosition !== undefined) recorder.seekPlay(this.#unsentPosition);
    this.#unsentPosition = undefined;
    // The dialog may have been interrupted meanwhile.
    if (recorder === this.#audioRecorder) this.#show(STATE.RUN, this.#actionTime);
  }

  async #statePause(): Promise<void> {
    const recorder = this.#audioRecorder;
    clearInterval(this.#timer);
    this.#screenState = STATE.PAUSE;
    const report = await ask<RecorderReport>((success, error) => recorder?.pause(success, error)).catch((failure) => {
      // The audio or the allowed length has ended a moment before.
      if (this.#screenState === STATE.PAUSE) throw failure;
    });
    if (report && this.#screenState === STATE.PAUSE) this.#show(STATE.PAUSE, Math.trunc(report.duration));
  }

  #show(state: State, time = 0): void {
    if (this.#hasEnded) return;
    [this.#screenState, this.#actionTime] = [state, time];
    screen.updateUI(state, { time });
    clearInterval(this.#timer);
    if (state !== STATE.RUN) return;
    this.#timer = setInterval(() => {
      this.#actionTime += TIMER_INTERVAL;
      this.#secondTimer = (this.#secondTimer + TIMER_INTERVAL) % 1000;
      if (this.#secondTimer) screen.quickTimeRefresh(this.#actionTime);
      else screen.slowTimeRefresh(this.#actionTime);
    }, TIMER_INTERVAL);
  }

  #close(finish: (recorder: AudioRecorder) => Promise<void>): void {
    if (this.#internalActionInProgress) return;
    this.#internalActionInProgress = true;
    this.#step(async () => {
      const recorder = await this.#getRecorder();
      if (this.#screenState === STATE.RUN) await this.#statePause().catch(faultOf("close-pause-error"));
      await finish(recorder);
      this.#internalActionInProgress = false;
    });
  }

  /** A continued recording stays as it was; a new one is deleted. */
  async #discard(recorder: AudioRecorder): Promise<void> {
    const { continued } = this.#task;
    // First: where that fails, the longer one is left.
    if (continued && this.#original) await container.files.write(continued.getPath(), this.#original);
    await this.#closeRecorder(recorder, "cancel_error", continued ? "play" : "record");
    const recording = continued ?? this.#describe(0);
    if (!continued) await Promise.allSettled([RecordingStorage.remove(recording.id)]);
    throw new Fault("recording-cancel", recording);
  }

  #closeRecorder(recorder: AudioRecorder, code: string, kind: "play" | "record", needSave?: boolean) {
    this.#audioRecorder = undefined;
    return ask<RecorderReport | undefined>((success, error) => recorder.close(success, error, kind, needSave)).catch(
      faultOf(code),
    );
  }

  /** The recording with its new length. A continued one keeps the name that it was given. */
  #describe(duration = 0): Recording {
    const {
      options: { path = "", maxLength },
      continued,
    } = this.#task;
    const fileName = continued?.getFileName() ?? baseName(path).slice(0, -ENCRYPTED_ENDING.length);
    const metaData = { duration, creationDate: new Date(), fileName, maxLength };
    continued?.updateMetaData(metaData);
    return continued ?? new Recording(path, metaData);
  }
}
