import { Refusal } from "../Service";
import { Sound } from "./Sound";

/** One stretch of recording. The microphone is held for no longer than that. */
export class Microphone {
  private readonly recorder: MediaRecorder;
  private readonly content: Promise<Blob>;

  private constructor(private readonly stream: MediaStream) {
    this.recorder = new MediaRecorder(stream);
    this.content = new Promise((resolve) => {
      this.recorder.ondataavailable = ({ data }) => resolve(data);
    });
    this.recorder.start();
  }

  /** `lost` is called when the system takes the microphone away. */
  static async open(lost: () => void): Promise<Microphone> {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true }).catch(() => {
      throw new Refusal("muted");
    });
    stream.getAudioTracks()[0].onended = lost;
    return new Microphone(stream);
  }

  async close(): Promise<Sound> {
    this.recorder.stop();
    for (const track of this.stream.getTracks()) track.stop();
    try {
      return await Sound.decode(await this.content);
    } catch (error) {
      // A stretch of a few milliseconds has a header and no sound.
      if ((error as Error).name === "EncodingError") return new Sound();
      throw error;
    }
  }
}
