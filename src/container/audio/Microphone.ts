import { Refusal } from "../Service";
import { Sound } from "./Sound";

const PIECE_LENGTH = 1000;
/** After this time a microphone that gives no sound counts as muted. */
const LONGEST_START = 10_000;

/** One stretch of recording. The microphone is held for no longer than that. */
export class Microphone {
  private readonly recorder: MediaRecorder;
  private readonly content: Promise<Blob>;
  /** False when no sound will come. */
  private readonly started: Promise<boolean>;

  private constructor(
    private readonly stream: MediaStream,
    keep: (piece: Blob) => void,
  ) {
    this.recorder = new MediaRecorder(stream);
    const pieces: Blob[] = [];
    this.recorder.ondataavailable = ({ data }) => {
      pieces.push(data);
      keep(data);
    };
    this.content = new Promise((resolve) => {
      this.recorder.onstop = () => resolve(new Blob(pieces));
    });
    this.started = new Promise((resolve) => {
      this.recorder.onstart = () => resolve(true);
      stream.getAudioTracks()[0].addEventListener("ended", () => resolve(false));
      setTimeout(() => resolve(false), LONGEST_START);
    });
    this.recorder.start(PIECE_LENGTH);
  }

  /**
   * Opened once the first sound arrives: the device may take its time, and whoever spoke before would not be on the
   * recording. `keep` gets each piece as soon as it is there. `lost` is called when the system takes the microphone
   * away.
   */
  static async open(keep: (piece: Blob) => void, lost: () => void): Promise<Microphone> {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true }).catch(() => {
      throw new Refusal("muted");
    });
    stream.getAudioTracks()[0].onended = lost;
    const microphone = new Microphone(stream, keep);
    if (await microphone.started) return microphone;
    await microphone.close();
    throw new Refusal("muted");
  }

  async close(): Promise<Sound> {
    this.recorder.stop();
    for (const track of this.stream.getTracks()) track.stop();
    return Sound.ofStretch(await this.content);
  }
}
