import BusyDialog from "vek/m/BusyDialog";
import Button from "vek/m/Button";
import Dialog from "vek/m/Dialog";
import HBox from "vek/m/HBox";
import MessageBox from "vek/m/MessageBox";
import Slider from "vek/m/Slider";
import Text from "vek/m/Text";
import VBox from "vek/m/VBox";
import Core from "vek/ui/core/Core";
import Device from "vek/ui/Device";
import { isWindows } from "../../common/platform";
import CanvasButton from "./CanvasButton";
import {
  SCREEN,
  SCREEN_MODE,
  type ScreenListeners,
  type ScreenOptions,
  type ScreenProperties,
  STATE,
  type State,
} from "./states";

/** Milliseconds for each step of the slider. */
const SLIDER_UNIT = 100;
/** Shorter actions show no busy indicator. */
const BUSY_DELAY = 300;

/** By screen: the title, then the status of each state. */
const TEXT_KEYS = {
  [SCREEN.RECORD]: [
    "TLT_RECORDING_SCREEN_TITLE",
    "FLD_STATUS_START_RECORDING_LABEL",
    "FLD_STATUS_RECORDING_LABEL",
    "FLD_STATUS_CONTINUE_RECORDING_LABEL",
    "FLD_STATUS_RECORDING_MAX_LENGTH_EXCEEDED_LABEL",
  ],
  [SCREEN.PLAY]: [
    "TLT_PLAYING_SCREEN_TITLE",
    "FLD_STATUS_START_PLAYING_LABEL",
    "FLD_STATUS_PLAYING_LABEL",
    "FLD_STATUS_PAUSED_LABEL",
    "FLD_STATUS_START_PLAYING_LABEL",
  ],
};

const toSeconds = (time: number) => Math.round(time / 1000);
const format = (seconds: number) => new Date(seconds * 1000).toISOString().slice(11, 19);

/** The controls of the dialog, built once for recording and playing. It knows nothing of the recorder. */
export default class RecordingDialog {
  readonly #text: (key: string) => string;
  readonly #status = new Text({ textAlign: "Center" }).addStyleClass("vrStatus");
  readonly #caption = new Text({ textAlign: "Center" }).addStyleClass("vrCaption");
  readonly #button = new CanvasButton("actionButton", { ariaLabelledBy: this.#status });
  readonly #elapsedLabel = new Text({ maxLines: 1 }).addStyleClass("vrLabel");
  readonly #elapsed = new Text({ textDirection: "LTR" }).addStyleClass("vrTime");
  readonly #elapsedBlock = new VBox({ items: [this.#elapsedLabel, this.#elapsed] });
  readonly #remaining = new Text().addStyleClass("vrTime");
  readonly #remainingBlock = new VBox({ alignItems: "End" });
  readonly #timers = new HBox({ items: [this.#elapsedBlock, this.#remainingBlock] });
  readonly #slider = new Slider("vrSlider", { ariaLabelledBy: this.#elapsed });
  readonly #save = new Button({ type: "Emphasized" });
  readonly #cancel = new Button();
  readonly #busy = new BusyDialog();
  readonly #dialog: Dialog;
  #options?: ScreenOptions;
  #duration = 0;
  #isSeeking = false;
  #busyTimer?: number;
  /** Of the last message box, which must not outlast the dialog. */
  #messageId = "";

  constructor(text: (key: string) => string, listeners: ScreenListeners) {
    this.#text = text;
    this.#elapsedLabel.setText(text("FLD_RECORDED_TIME_LABEL"));
    const remainingLabel = new Text({ maxLines: 1 }).setText(text("FLD_REMAINING_TIME_LABEL")).addStyleClass("vrLabel");
    this.#remainingBlock.addItem(remainingLabel).addItem(this.#remaining);
    this.#save.setText(text("BTN_SAVE")).attachPress(() => listeners.save?.());
    this.#cancel.setText(text("BTN_CANCEL")).attachPress(() => listeners.cancel?.());

    const positionOf = () => Math.min(this.#slider.getValue() * SLIDER_UNIT, this.#duration);
    const endSeeking = () => {
      this.#isSeeking = false;
    };
    this.#slider.attachLiveChange(() => {
      this.#isSeeking = true;
      this.showTime(positionOf(), true);
    });
    this.#slider.attachChange(() => {
      endSeeking();
      listeners.seek?.(positionOf());
    });
    // A drag that ends where it began is no change.
    this.#slider.addEventDelegate({ ontouchend: endSeeking, ontouchcancel: endSeeking });

    const buttonBox = new HBox("actionButtonContainer", { justifyContent: "Center", items: [this.#button] });
    buttonBox.attachBrowserEvent("click", () => {
      console.log("ActionButton clicked!");
      listeners.action?.();
    });

    const { phone } = Device.system;
    const content = [this.#status, this.#caption, buttonBox, this.#timers, this.#slider];
    this.#dialog = new Dialog("vrDialogId", {
      contentWidth: "320px",
      stretch: phone,
      initialFocus: this.#button,
      content: [new VBox({ renderType: "Bare", items: content }).addStyleClass("vrContent")],
      beforeOpen: () => phone && container.orientation?.lock("portrait"),
      afterOpen: () => phone && this.#clearAppBar(),
      afterClose: () => phone && container.orientation?.unlock(),
    }).toggleStyleClass("vrCompact", screen.height <= 480);
    // Only the controller closes the dialog: the recorder has to end first.
    this.#dialog._onEscape = (event) => {
      event.setMarked();
      listeners.cancel?.();
    };
  }

  open(options: ScreenOptions, { time = 0, duration = 0, fileNameAndTime }: ScreenProperties): void {
    const isPlaying = options.screen === SCREEN.PLAY;
    const hasTwoTimers = options.screenMode === SCREEN_MODE.TWO_TIMER;
    this.#options = { ...options };
    this.#duration = duration;
    this.#isSeeking = false;
    this.#caption.setText(fileNameAndTime).setVisible(Boolean(fileNameAndTime));
    this.#elapsedLabel.setVisible(!isPlaying);
    this.#elapsedBlock.setAlignItems(hasTwoTimers ? "Start" : "Center");
    this.#remainingBlock.setVisible(hasTwoTimers);
    this.#timers.setJustifyContent(hasTwoTimers ? "SpaceBetween" : "Center");
    this.#slider.setVisible(isPlaying).setMax(Math.max(Math.ceil(duration / SLIDER_UNIT), 1));
    this.#dialog.setTitle(this.#text(TEXT_KEYS[options.screen][0])).removeAllButtons();
    for (const button of isPlaying ? [this.#cancel] : [this.#save, this.#cancel]) this.#dialog.addButton(button);
    this.showState(options.state, time);
    this.#dialog.open();
  }

  close(): void {
    this.#options = undefined;
    (Core.byId(this.#messageId) as Dialog | undefined)?.close();
    this.#dialog.close();
  }

  setBusy(isBusy: boolean): void {
    clearTimeout(this.#busyTimer);
    if (isBusy) this.#busyTimer = setTimeout(() => this.#busy.open(), BUSY_DELAY);
    else this.#busy.close();
  }

  showState(state: State, time?: number): void {
    if (!this.#options) return;
    this.#options.state = state;
    this.#status.setText(this.#text(TEXT_KEYS[this.#options.screen][state]));
    this.#save.setEnabled(state === STATE.PAUSE || state === STATE.OVERFLOW);
    this.#button.show(this.#options, 0);
    if (time !== undefined) this.showTime(time, true);
  }

  showTime(time: number, inline?: boolean): void {
    if (!this.#options || (this.#isSeeking && !inline)) return;
    const shown = this.#duration ? Math.min(time, this.#duration) : time;
    const [elapsed, whole] = [toSeconds(shown), toSeconds(this.#duration)];
    this.#elapsed.setText(
      this.#options.screen === SCREEN.PLAY ? `${format(elapsed)} | ${format(whole)}` : format(elapsed),
    );
    this.#remaining.setText(format(Math.max(whole - elapsed, 0)));
    this.showProgress(shown, inline);
  }

  showProgress(time: number, inline?: boolean): void {
    if (!this.#options || (this.#isSeeking && !inline)) return;
    if (!this.#isSeeking) this.#slider.setValue(time / SLIDER_UNIT);
    this.#button.show(this.#options, this.#duration && time / this.#duration);
  }

  confirmCancel(onConfirm: () => void): void {
    this.#messageId = vek.util.uid();
    MessageBox.confirm(this.#text("CNF_CANCEL"), {
      id: this.#messageId,
      title: this.#text("CNF_CANCEL_TITLE"),
      initialFocus: MessageBox.Action.CANCEL,
      onClose: (action) => action === MessageBox.Action.OK && onConfirm(),
    });
  }

  tellMuted(onClose: () => void): void {
    this.#tell("ERR_MICROPHONE_MUTED", "ERR_TITLE", onClose);
  }

  tellNotSaved(): void {
    this.#tell("ERR_NOT_SAVED", "ERR_NOT_SAVED_TITLE");
  }

  #tell(text: string, title: string, onClose?: () => void): void {
    this.#messageId = vek.util.uid();
    MessageBox.alert(this.#text(text), { id: this.#messageId, title: this.#text(title), onClose });
  }

  /** On a Windows phone the host's bar lies over the bottom of the page. */
  #clearAppBar(): void {
    const height = isWindows() && document.getElementById("appBar-bottom")?.offsetHeight;
    if (height) this.#dialog.$().css({ marginBottom: height, marginTop: -height / 3 });
  }
}
