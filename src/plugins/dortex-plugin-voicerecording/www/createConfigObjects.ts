/*
 * Turns the arguments for opening the audio dialog into one checked task, either playing a file or
 * recording. The screen picks the branch, and the checks of that branch run before its options are
 * built. Only a playing task carries a caption.
 */
import type { RecordingOptions } from "./createAudioRecorder";
import Recording from "./Recording";
import { SCREEN, SCREEN_MODE } from "./states";

export interface OpenArguments {
  screen?: number;
  screenMode?: number | string;
  maxLength?: number;
  continueRecording?: Recording;
  path?: string;
  playPosition?: number;
  fileName?: string;
  creationDate?: Date;
}

/** What the dialog is opened for. */
export interface Task {
  isPlaying: boolean;
  options: RecordingOptions;
  continued?: Recording;
  caption?: string;
}

/** Throws where the arguments do not fit the screen. */
export function createConfigObjects(args: OpenArguments): Task {
  const { screenMode, maxLength, path, playPosition = 0, continueRecording: continued } = args;
  // A missing screen and 0 both mean recording.
  const screen = args.screen || SCREEN.RECORD;
  if (screen === SCREEN.PLAY) {
    // The mode must be given here: the string "1" passes, but undefined becomes NaN and throws.
    if (Number(screenMode) !== SCREEN_MODE.DEFAULT)
      throw new Error("Only default screen allowed on playing AudioScreen.");
    if (maxLength) throw new Error("Can't use 'maxLength' property on playing AudioScreen.");
    if (!path) throw new Error("Must define 'path' property for playing.");
    return { isPlaying: true, options: { path, playPosition }, caption: captionOf(args) };
  }
  if (screen !== SCREEN.RECORD) throw new Error("undefined-screen");
  if (playPosition) throw new Error("Can't use 'playPosition' property on recording AudioScreen.");
  if (!continued) return { isPlaying: false, options: { maxLength } };
  if (!(continued instanceof Recording)) throw new Error("Only a Recording can be continued.");
  if (maxLength) throw new Error("Can't define new 'maxLength property for existing recording.");
  // The continued recording brings its own limit; a negative one such as -1 becomes 0.
  const options = { path: continued.getPath(), maxLength: Math.max(continued.getMaxLength(), 0) };
  return { isPlaying: false, options, continued };
}

function captionOf({ fileName, creationDate }: OpenArguments): string {
  if (!fileName) return "Not defined.";
  // A name of 21 characters shrinks to 15 and three dots, while one of 20 stays whole.
  const name = fileName.length > 20 ? `${fileName.slice(0, 15)}...` : fileName;
  return creationDate ? `${name} - ${creationDate.toLocaleString()}` : name;
}
