import { newId } from "../bytes";
import type { RecorderEvent, RecorderOptions, RecorderReport } from "../calls";
import { platformId } from "../device";
import { files } from "../files";
import { type Caller, Refusal } from "../Service";
import { sealedFiles } from "../sealedFiles";
import { ENCRYPTED_ENDING, encryptFile } from "../services/encryptedStorage";
import { Draft } from "./Draft";
import { Microphone } from "./Microphone";
import { Sound } from "./Sound";

const FULL = "MaxLength Exceeded - Playing Paused";
const FULL_PLAYING = "MaxLength Exceeded - Playing";

/** For each state, the actions that it allows and the state that each leads to. */
const TRANSITIONS: Record<string, Record<string, string | undefined>> = {
  Initialized: { record: "Recording", close: "Closed" },
  Recording: { pause: "Recording Paused" },
  "Recording Paused": { record: "Recording", play: "Playing", close: "Closed" },
  Playing: { pause: "Playing Paused", seek: "Playing" },
  "Playing Paused": { play: "Playing", seek: "Playing Paused", close: "Closed" },
  [FULL_PLAYING]: { pause: FULL, seek: FULL_PLAYING },
  [FULL]: { play: FULL_PLAYING, seek: FULL, close: "Closed" },
};

let queue: Promise<unknown> = Promise.resolve();

/** Actions and events take effect one after the other, although each has to wait for the device. */
export function inTurn<Result>(work: () => Result | Promise<Result>): Promise<Result> {
  const result = queue.then(work);
  queue = Promise.allSettled([result]);
  return result;
}

/** Records into a working file, which is encrypted, and plays it. */
export class Recorder {
  state = "Initialized";
  private readonly path: string;
  private readonly player = new Audio();
  private sound = new Sound();
  /** Whether the working file holds all of the sound. */
  private isStored = false;
  private microphone?: Microphone;
  private limitTimer?: number;
  private startPosition: number;

  constructor(
    private readonly options: RecorderOptions,
    private readonly page: Caller<RecorderEvent>,
  ) {
    const ending = platformId === "windows" ? ".mp4" : ".wav";
    this.path = options.path || `${files.dataFolder}recording-${newId()}${ending}`;
    this.startPosition = Math.max(options.playPosition, 0);
    this.player.onended = () => this.handle(() => this.isPlaying && this.endPlaying());
  }

  get duration(): number {
    return this.sound.duration;
  }

  get position(): number {
    return this.isPlaying ? Math.round(this.player.currentTime * 1000) : this.startPosition;
  }

  async open(): Promise<void> {
    if (platformId === "windows" && (await files.exists(this.suspendedPath)))
      await files.move(this.suspendedPath, this.path);
    if (await files.exists(this.path)) {
      await this.keep(await this.restore());
      this.state = this.timeLeft > 0 ? "Recording Paused" : FULL;
    }
    this.page.send({ event: "initOK", newState: this.state, duration: this.duration, filePath: this.path });
  }

  async record(): Promise<RecorderReport> {
    const next = this.stateAfter("record");
    const draft = this.draftAt(this.duration);
    let isNew = !(await files.exists(this.path));
    const keepPiece = (piece: Blob) => {
      // After the app's sudden end, a recording is found by its working file.
      if (isNew) void Promise.allSettled([files.write(this.path, new Sound().toWav())]);
      isNew = false;
      draft.add(piece).catch(() => this.handle(() => this.microphone && this.endWithoutRoom()));
    };
    const microphone = await Microphone.open(keepPiece, () => this.handle(() => this.interrupt()));
    this.microphone = microphone;
    if (Number.isFinite(this.timeLeft)) {
      const end = () => this.microphone === microphone && this.endAtLimit();
      this.limitTimer = setTimeout(() => this.handle(end), this.timeLeft);
    }
    return this.enter(next, this.duration);
  }

  async play(): Promise<RecorderReport> {
    const next = this.stateAfter("play");
    this.player.src = URL.createObjectURL(this.sound.toWav());
    this.player.currentTime = this.startPosition / 1000;
    await this.player.play();
    return this.enter(next, this.duration);
  }

  async pause(): Promise<RecorderReport> {
    const next = this.stateAfter("pause");
    const playedTo = this.isPlaying ? this.position : undefined;
    await this.halt();
    return this.enter(next, playedTo ?? this.duration);
  }

  seek(position: number): void {
    this.stateAfter("seek");
    this.startPosition = Math.min(Math.max(position, 0), this.duration);
    if (this.isPlaying) this.player.currentTime = this.startPosition / 1000;
  }

  /** A recorder whose sound is wanted and finds no room stays open: nothing else has all of it. */
  async close(isWanted: boolean): Promise<{ newState: string; duration: number }> {
    const next = this.stateAfter("close");
    if (!isWanted) await this.draftAt(0).remove();
    else if (!this.isStored || !(await files.exists(this.path))) await this.keep(this.sound);
    if (isWanted && !this.isStored) throw new Refusal("storageFull");
    this.state = next;
    this.report("closed");
    return { newState: this.state, duration: this.duration };
  }

  /** Ends the recorder and keeps what it has, for another to go on with. */
  async suspend(): Promise<void> {
    if (!(await this.end())) return;
    await (platformId === "windows" ? files.move(this.path, this.suspendedPath) : this.lockAway());
  }

  /** Nobody goes on after this, so on no platform does the sound stay in the clear. */
  async interrupt(): Promise<void> {
    if (this.state === "Closed") return;
    if (await this.end()) await this.lockAway();
    // After the answer to the call that caused it.
    setTimeout(() => this.page.fail({ code: "interrupted", extra: { duration: this.duration } }));
  }

  /** Stops whatever runs. */
  async halt(): Promise<void> {
    clearTimeout(this.limitTimer);
    this.startPosition = this.position;
    this.player.pause();
    URL.revokeObjectURL(this.player.src);
    const { microphone } = this;
    if (!microphone) return;
    this.microphone = undefined;
    await this.keep(this.sound.followedBy(await microphone.close()));
  }

  /** Whether that has left a working file. */
  private async end(): Promise<boolean> {
    if (this.state === "Closed") return false;
    await this.halt();
    this.state = "Closed";
    return files.exists(this.path);
  }

  private async lockAway(): Promise<void> {
    // The rest of the sound is in the draft, and is looked for where a working file has been left.
    if (!this.isStored) return;
    const [encrypted] = await Promise.allSettled([encryptFile(this.path, this.options.encryptionKey)]);
    // Without room for both files, the newer one stays.
    await files.remove(encrypted.status === "fulfilled" ? this.path : this.path + ENCRYPTED_ENDING);
  }

  /** What a full storage does not take stays in memory, and is written when the recorder closes. */
  private async keep(sound: Sound): Promise<void> {
    this.sound = sound;
    const [written] = await Promise.allSettled([
      sealedFiles.write(this.path, sound.toWav(), this.options.encryptionKey),
    ]);
    this.isStored = written.status === "fulfilled";
    if (this.isStored) await this.draftAt(0).remove();
  }

  /** The working file, and the stretches that an earlier run of the app has not written into it. */
  private async restore(): Promise<Sound> {
    let sound = await Sound.decode(await sealedFiles.read(this.path, this.options.encryptionKey));
    for (;;) {
      const next = await this.draftAt(sound.duration).restore();
      if (!next.duration) return sound;
      sound = sound.followedBy(next);
    }
  }

  private async endWithoutRoom(): Promise<void> {
    await this.halt();
    this.state = "Recording Paused";
    this.report("storageFull");
  }

  private async endAtLimit(): Promise<void> {
    await this.halt();
    await this.keep(this.sound.withDuration(this.options.maxLength));
    this.state = FULL;
    this.report("maxLengthExceeded");
  }

  private async endPlaying(): Promise<void> {
    await this.pause();
    this.startPosition = 0;
    this.report("playStopped");
  }

  private handle(event: () => unknown): void {
    inTurn(event).catch(({ message }) => this.page.fail({ code: "failed", extra: message }));
  }

  private report(event: RecorderEvent["event"]): void {
    this.page.send({ event, newState: this.state, duration: this.duration });
  }

  private stateAfter(action: string): string {
    const next = TRANSITIONS[this.state]?.[action];
    if (!next) throw new Refusal(this.state === "Closed" ? "AudioRecorder is closed" : "Invalid state transition");
    return next;
  }

  private enter(state: string, duration: number): RecorderReport {
    this.state = state;
    return { state, duration };
  }

  private get isPlaying(): boolean {
    return this.state.endsWith("Playing");
  }

  /** For the stretch that goes on from a length. */
  private draftAt(duration: number): Draft {
    return new Draft(this.path, this.options.encryptionKey, duration);
  }

  private get timeLeft(): number {
    return this.options.maxLength > 0 ? this.options.maxLength - this.duration : Number.POSITIVE_INFINITY;
  }

  private get suspendedPath(): string {
    return this.path.replace(/\.mp4$/, ".wav");
  }
}
