import i18n from "../../dortex-plugin-i18n/www/i18n";
import type RecordingDialog from "./RecordingDialog";
import {
  SCREEN,
  SCREEN_MODE,
  type ScreenListeners,
  type ScreenOptions,
  type ScreenProperties,
  STATE,
  type State,
} from "./states";

const FOLDER = "plugins/dortex-plugin-voicerecording/www";

const listeners: ScreenListeners = {};
let loading: Promise<void> | undefined;
let dialog: RecordingDialog | undefined;

/** The dialog as the controller sees it. The framework that draws it is loaded only when it is first needed. */
const screen = {
  /** `error` hears when the controls cannot be fetched. */
  initialize(success: () => void, error: (message: string) => void = console.error): void {
    if (dialog) {
      success();
      return;
    }
    if (!vek.ui?.requireSync) throw new Error("no_vekpelto");
    loading ??= load();
    loading.then(success, (failure) => error(String(failure)));
  },

  setActionButtonListener(listener: () => void): void {
    listeners.action = listener;
  },

  setSeekBarChangedListener(listener: (position: number) => void): void {
    listeners.seek = listener;
  },

  setSaveButtonListener(listener: () => void): void {
    listeners.save = listener;
  },

  setCancelButtonListener(listener: () => void): void {
    listeners.cancel = listener;
  },

  open(options: ScreenOptions, properties: ScreenProperties = {}): void {
    if (!dialog) {
      console.log("Screen is not initialized !");
      return;
    }
    const needsDuration = options.screen === SCREEN.PLAY || options.screenMode === SCREEN_MODE.TWO_TIMER;
    if (needsDuration && !properties.duration) throw new Error("The duration is not defined.");
    dialog.open(options, properties);
  },

  close: (): void => dialog?.close(),

  setActionInProgress: (isBusy: boolean): void => dialog?.setBusy(isBusy),

  /** While the user drags the slider, only an `inline` refresh shows. */
  quickTimeRefresh: (time: number, inline?: boolean): void => dialog?.showProgress(time, inline),

  slowTimeRefresh: (time: number, inline?: boolean): void => dialog?.showTime(time, inline),

  updateUI(state: State, { time }: { time?: number } = {}): void {
    if (Object.values(STATE).includes(state)) dialog?.showState(state, time);
    else console.error(`Unrecognised state: ${state}`);
  },

  showCancelConfirm: (onConfirm: () => void): void => dialog?.confirmCancel(onConfirm),

  showErrorMessage: (onClose: () => void): void => dialog?.tellMuted(onClose),

  showNotSaved: (): void => dialog?.tellNotSaved(),
};

async function load(): Promise<void> {
  const { default: Dialog } = await import("./RecordingDialog");
  vek.util.includeStyleSheet(`${container.webRoot}${FOLDER}/dialogs.css`, "vrDialogStyles");
  const texts = await new Promise<{ get(key: string): string }>((resolve) =>
    i18n.load({ path: `${FOLDER}/i18n` }, resolve),
  );
  dialog = new Dialog((key) => texts.get(key), listeners);
}

export default { screen };
