import type { Success } from "../../common/callbacks";
import audioScreen from "./AudioScreen";
import { type OnError, perform } from "./operation";
import type Recording from "./Recording";
import { type OpenArguments, readArguments } from "./readArguments";
import Session from "./Session";

const { screen } = audioScreen;

let session: Session | undefined;

screen.setActionButtonListener(() => session?.toggle());
screen.setSeekBarChangedListener((position) => session?.seek(position));
screen.setSaveButtonListener(() => session?.save());
screen.setCancelButtonListener(() => session?.cancel());

/** Opens the dialog, and passes on to its session what happens to the app. */
const audioController = {
  /** Ends once: with the saved recording, with nothing after playing, or with an error. */
  open(success?: Success<Recording> | null, error?: OnError | null, args?: OpenArguments | null): void {
    perform<Recording>("open", success, error, () => {
      const task = readArguments(args ?? {});
      let ready = () => {};
      const isReady = new Promise<void>((resolve) => {
        ready = resolve;
      });
      screen.initialize(ready);
      return isReady
        .then(() => {
          session = new Session(task);
          return session.run() as Promise<Recording>;
        })
        .finally(() => {
          session = undefined;
        });
    });
  },

  suspend: (): void => session?.suspend(),

  resume: (): void => session?.resume(),

  /** What was recorded so far is kept; the operation ends as "interrupted". */
  closeDialog: (callback?: () => void): void => session?.interrupt(callback),
};

export default audioController;
