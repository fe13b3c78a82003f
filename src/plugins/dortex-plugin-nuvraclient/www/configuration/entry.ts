// What follows when the user has submitted one of the two configuration screens.
import { isIOSDevice, isWindowsDevice } from "../../../common/platform";
import type { ScreenData } from "../../../dortex-plugin-logon/www/common/modules/screens/types";
import { tell, text } from "../client";
import { isEmail, isUrl } from "../formats";
import log, { describe } from "../log";
import { hasPlugin } from "../platform";
import { type AppConfig, type Continuation, demoLaunchpad, findMissingKey, type StartContext } from "./appConfig";
import hasAnswered from "./hasAnswered";
import { handleNuvraUrlWithFakeParameter } from "./link";
import { parseAppConfig } from "./validation";

const PROBE_SECONDS = 15;
const CAMERA_PROHIBITED = "Access to the camera has been prohibited; please enable it in the Settings app to continue";

export interface EntryScreen extends ScreenData {
  demoMode?: boolean;
  nuvraConfiguration?: string;
  barcodescan?: boolean;
  cancelled?: boolean;
  isBarcodescannerPluginAvailable?: boolean;
}

type ShowScreen = (context: StartContext, screen: EntryScreen) => void;

export function onSubmitScreen(
  context: StartContext,
  screen: EntryScreen,
  onGetConfigData: Continuation,
  showScreen: ShowScreen,
): void {
  const { operation } = context;
  vek.AuthProxy.retrySignOn();
  // After a discovery that has failed, the user is the source again.
  operation.currentConfigType = undefined;
  const submission = new Submission(context, screen, onGetConfigData, showScreen);
  if (operation.currentScreenID === "chooseDemoMode") submission.chooseMode();
  else if (operation.currentScreenID === "enterNuvraConfiguration") submission.enterConfiguration();
}

class Submission {
  constructor(
    private readonly context: StartContext,
    private readonly screen: EntryScreen,
    private readonly onGetConfigData: Continuation,
    private readonly showScreen: ShowScreen,
  ) {}

  chooseMode(): void {
    const { context, screen } = this;
    context.operation.mustWriteToAppPreferences = true;
    if (screen.demoMode) {
      const demo = { demoMode: true, appID: "nuvraDemoMode", nuvraURL: demoLaunchpad(), nuvraURLIsKorv: false };
      parseAppConfig(this.onGetConfigData, demo, context);
      return;
    }
    context.appConfig.demoMode = false;
    screen.isBarcodescannerPluginAvailable = !isWindowsDevice() && hasPlugin("dortex-plugin-barcodescanner");
    this.show("enterNuvraConfiguration");
  }

  enterConfiguration(): void {
    const { screen } = this;
    const input = screen.nuvraConfiguration?.trim() ?? "";
    if (screen.barcodescan) this.scanBarcode();
    else if (screen.cancelled) this.show("chooseDemoMode");
    else if (input.startsWith("{")) this.guard(() => this.checkRequiredConfiguration(JSON.parse(input)));
    else if (isEmail(input)) this.discover(input);
    else if (!isUrl(input)) this.displayErrorBox(text("invalid_nuvra_url_message"));
    else this.guard(() => this.probe({ ...handleNuvraUrlWithFakeParameter(input), urlWithFakeParameters: input }));
  }

  private scanBarcode(): void {
    this.screen.barcodescan = false;
    container.barcodeScanner.scan(
      ({ text: scanned, format, cancelled }) => {
        log.info(`Barcode scan: text ${scanned}, format ${format}, cancelled ${cancelled}`);
        if (cancelled) return;
        Object.assign(this.screen, { nuvraConfiguration: scanned, valueStateText: undefined });
        this.show();
      },
      (error) => {
        log.error(`Scanning failed: ${error}`);
        if (!isIOSDevice() || !String(error).includes(CAMERA_PROHIBITED)) return;
        tell("camera_access_denied_launch_settings_message", "camera_access_restricted_title");
      },
    );
  }

  private discover(email: string): void {
    const discovery = { currentConfigType: "plazeo", currentConfigState: "begin", data: email };
    Object.assign(this.context.operation, discovery, { currentScreenState: "done" });
    this.onGetConfigData(this.context);
  }

  private probe(entered: AppConfig & { nuvraURL: string }): void {
    const accept = () => this.guard(() => this.checkRequiredConfiguration(entered));
    vek.AuthProxy.sendRequest2(
      "HEAD",
      entered.nuvraURL,
      { "Accept-Encoding": "identity" },
      null,
      ({ status, responseText }) =>
        isWindowsDevice() && Number(status) === 503 ? this.errorHandling(responseText, accept) : accept(),
      (error) => (hasAnswered(error) ? accept() : this.errorHandling(error, accept)),
      PROBE_SECONDS,
      null,
      true,
    );
  }

  private errorHandling(error: unknown, acceptAnyway: () => void): void {
    log.error(`The launchpad could not be reached: ${describe(error)}`);
    container.dialogs.confirm(
      text("server_could_not_be_reached_continue_anyway"),
      (button) => {
        if (button === 1) return acceptAnyway();
        this.displayErrorBox(text("url_not_reachable_message"));
        if (isWindowsDevice()) this.show();
      },
      text("connectivity_check_failed"),
      [text("continue"), text("request_failed_timeout_cancel")],
    );
  }

  private checkRequiredConfiguration(entered: AppConfig): void {
    // An empty value in the input would otherwise wipe out the one that makes the configuration complete.
    for (const key of ["appID", "nuvraURL", "nuvraURLIsKorv"]) if (entered[key] === "") delete entered[key];
    const missing = findMissingKey(entered, this.context.appConfig);
    if (missing) this.displayErrorBox(`Missing configuration for '${missing}', please try again`);
    else if (isWindowsDevice() && "certificate" in entered) {
      this.displayErrorBox("Certificate parameter is unsupported on Windows");
    } else parseAppConfig(this.onGetConfigData, entered, this.context);
  }

  /** Runs a step that throws for an invalid configuration. */
  private guard(step: () => void): void {
    try {
      step();
    } catch (error) {
      log.error(`The entered configuration is invalid: ${error}`);
      this.displayErrorBox(text("invalid_config_data_message"));
    }
  }

  private displayErrorBox(message: string): void {
    this.screen.valueStateText = message;
    this.show();
  }

  private show(screenId = this.context.operation.currentScreenID): void {
    Object.assign(this.context.operation, { currentScreenID: screenId, currentScreenState: "show" });
    this.showScreen(this.context, this.screen);
  }
}
