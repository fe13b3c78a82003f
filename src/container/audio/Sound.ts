const RATE = 16_000;
const HEADER_LENGTH = 44;

/** Speech as 16-bit mono samples. Unlike what a MediaRecorder gives, it can be continued, cut and sought in. */
export class Sound {
  constructor(private readonly samples: Int16Array<ArrayBuffer> = new Int16Array()) {}

  /** Reads any format that the browser plays. */
  static async decode(content: Blob): Promise<Sound> {
    if (content.size <= HEADER_LENGTH) return new Sound();
    const audio = await new OfflineAudioContext(1, 1, RATE).decodeAudioData(await content.arrayBuffer());
    return new Sound(
      Int16Array.from(audio.getChannelData(0), (value) => Math.round(Math.max(-1, Math.min(1, value)) * 0x7fff)),
    );
  }

  /** Reads what a microphone has given. A stretch of a few milliseconds has a header and no sound. */
  static ofStretch(content: Blob): Promise<Sound> {
    return Sound.decode(content).catch((error: Error) => {
      if (error.name === "EncodingError") return new Sound();
      throw error;
    });
  }

  /** Milliseconds. */
  get duration(): number {
    return Math.round((this.samples.length * 1000) / RATE);
  }

  followedBy(next: Sound): Sound {
    const joined = new Int16Array(this.samples.length + next.samples.length);
    joined.set(this.samples);
    joined.set(next.samples, this.samples.length);
    return new Sound(joined);
  }

  /** Cut off or filled up with silence. */
  withDuration(duration: number): Sound {
    const samples = new Int16Array(Math.round((duration * RATE) / 1000));
    samples.set(this.samples.subarray(0, samples.length));
    return new Sound(samples);
  }

  toWav(): Blob {
    const size = this.samples.byteLength;
    const words = (...values: number[]) => new Uint32Array(values);
    const halves = (...values: number[]) => new Uint16Array(values);
    const format = ["fmt ", words(16), halves(1, 1), words(RATE, RATE * 2), halves(2, 16)];
    const parts = ["RIFF", words(HEADER_LENGTH - 8 + size), "WAVE", ...format, "data", words(size), this.samples];
    return new Blob(parts, { type: "audio/wav" });
  }
}
