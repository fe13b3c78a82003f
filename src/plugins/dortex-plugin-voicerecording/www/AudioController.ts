import type { Deferral } from "../../../container/events";
import { answer, type Success } from "../../common/callbacks";
import { isWindows } from "../../common/platform";
import audioScreen from "./AudioScreen";
import { createConfigObjects, type OpenArguments } from "./createConfigObjects";
import { faultWithCause, type OnError, perform } from "./operation";
import type Recording from "./Recording";
import Session from "./Session";

const PROGRESS_INTERVAL = 50;

const { screen } = audioScreen;

let session: Session | undefined;
let outcome: Promise<unknown> | undefined;

screen.setActionButtonListener(() => session?.actionButtonListener());
screen.setSeekBarChangedListener((position) => session?.seekBarChangedListener(position));
screen.setSaveButtonListener(() => session?.save());
screen.setCancelButtonListener(() => session?.cancel());
container.beforeLeaving(() => session?.interruptInTurn().then((isEnding) => isEnding && outcome));

/** Opens the dialog, and passes on to its session what happens to the app. */
const AudioController = {
  /** Ends once: with the saved recording, with nothing after playing, or with an error. */
  open(success?: Success<Recording> | null, error?: OnError | null, args?: OpenArguments | null): void {
    perform<Recording>("open", success, error, () => {
      const task = createConfigObjects(args ?? {});
      if (isWindows()) container.appEvents.oncheckpoint = ({ defer }) => defer(AudioController.suspend);
      // Not inside the promise: a page without the framework is told by an exception.
      let ends!: Parameters<typeof screen.initialize>;
      const ready = new Promise<void>((...settle) => {
        ends = settle;
      });
      screen.initialize(...ends);
      return ready
        .catch(faultWithCause("error"))
        .then(() => {
          session = new Session(task);
          outcome = session.run();
          return outcome as Promise<Recording>;
        })
        .finally(() => {
          session = undefined;
        });
    });
  },

  /** The arguments are there on Windows, which waits for one of the first two before it suspends the app. */
  suspend(...[complete, error, progress]: Partial<Parameters<Deferral>>): void {
    let count = 0;
    const timer = progress && setInterval(() => progress(++count), PROGRESS_INTERVAL);
    const suspended = Promise.resolve(session?.suspend()).finally(() => clearInterval(timer));
    answer(suspended, () => complete?.("suspended"), error);
  },

  resume: (): void => session?.resume(),

  /** What was recorded so far is kept; the operation ends as "interrupted". */
  closeDialog: (callback?: () => void): void => session?.interrupt(callback),
};

export default AudioController;
