import { Refusal } from "../Service";
import { Sound } from "./Sound";

const PIECE_LENGTH = 1000;

/** One stretch of recording. The microphone is held for no longer than that. */
export class Microphone {
  private readonly recorder: MediaRecorder;
  private readonly content: Promise<Blob>;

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
    this.recorder.start(PIECE_LENGTH);
  }

  /** `keep` gets each piece as soon as it is there. `lost` is called when the system takes the microphone away. */
  static async open(keep: (piece: Blob) => void, lost: () => void): Promise<Microphone> {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true }).catch(() => {
      throw new Refusal("muted");
    });
    stream.getAudioTracks()[0].onended = lost;
    return new Microphone(stream, keep);
  }

  async close(): Promise<Sound> {
    this.recorder.stop();
    for (const track of this.stream.getTracks()) track.stop();
    return Sound.ofStretch(await this.content);
  }
}
