import { files } from "../files";
import { sealedFiles } from "../sealedFiles";
import { Sound } from "./Sound";

/** A running stretch of a recording, on the disk piece by piece: the app's sudden end costs no more than the last one. */
export class Draft {
  private readonly folder: string;
  private count = 0;

  /** `start` is the length of the recording before this stretch. */
  constructor(
    private readonly path: string,
    private readonly secret: string,
    start: number,
  ) {
    this.folder = `${path}.draft/${start}/`;
  }

  /** A piece that finds no room is missing only here: the recorder has it too. */
  add(piece: Blob): Promise<void> {
    return sealedFiles.write(this.folder + String(this.count++).padStart(6, "0"), piece, this.secret);
  }

  /** What an earlier run of the app has left. A stretch that the recording has taken in began at an earlier length. */
  async restore(): Promise<Sound> {
    const paths = await files.list(this.folder);
    return Sound.ofStretch(new Blob(await Promise.all(paths.map((path) => sealedFiles.read(path, this.secret)))));
  }

  async remove(): Promise<void> {
    await files.remove(...(await files.list(`${this.path}.draft`)));
  }
}
