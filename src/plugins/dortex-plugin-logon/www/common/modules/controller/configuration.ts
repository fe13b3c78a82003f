// Walks the configuration sources until the app delegate declares the configuration complete.
import { isMobileDevice } from "../../../../../common/platform";
import utils from "../LogonUtils";
import type { ScreenData } from "../screens/types";
import app from "./app";
import { discover, INVALID_CONFIG } from "./discovery";
import loadTexts from "./texts";
import type { AppDelegate, LogonAppConfig, OnStartError, PartialStartContext, StartContext } from "./types";

/** Of the flows, only the logon that follows may close the configuration's screens. Others may still be ending. */
export const SCREEN_OWNER = "configuration";

/** How each source is fetched. The delegate reads the first two itself. */
const SOURCES = new Map([
  ["saved", onGetConfigData],
  ["appConfig", onGetConfigData],
  ["mdm", getConfigFromMDM],
  ["user", getConfigFromUser],
  ["plazeo", getConfigFromPlazeo],
]);

/** Completes the context in place and takes the first step. The outcome reaches the delegate. */
export function loadConfiguration<Config extends LogonAppConfig>(
  appDelegate?: AppDelegate<Config> | null,
  context?: PartialStartContext<Config> | null,
): void {
  app.reportTo(appDelegate as AppDelegate);
  const start: PartialStartContext = context ?? {};
  start.operation ??= {};
  start.operation.configSources ??= ["saved", "appConfig", "mdm", "user"];
  start.operation.logonView ||= vek.logon.LogonJsView;
  start.appConfig ??= {};
  start.korvConfig ??= {};
  getAppConfig(start as StartContext);
}

function getAppConfig(context: StartContext, onError: OnStartError = reportError): void {
  const { operation } = context;
  const { configSources: sources, currentConfigIndex: index, currentConfigState: configState } = operation;
  utils.debug(`getAppConfig: ${index}, ${operation.currentConfigType}, ${configState}`);
  const isAtEnd = index == null ? !sources.length : index === sources.length && configState === "done";
  if (configState === "complete" || isAtEnd) {
    vek.Logon.startLogonInit(context);
    return;
  }
  if ((index == null || configState === "done") && !selectSource(context, (index ?? -1) + 1)) {
    onError("Unable to get valid configuration for nuvra client.");
    return;
  }
  if (operation.currentConfigState === "begin") {
    if (askDelegate(context)) return;
    operation.currentConfigState = "run";
  }
  if (operation.currentConfigState !== "run") return;
  const type = operation.currentConfigType || sources[operation.currentConfigIndex ?? 0];
  const fetchSource = SOURCES.get(type);
  if (fetchSource) fetchSource(context);
  else onError(`Unknown config type: ${type}`);
}

/** False when no source is left. */
function selectSource({ operation }: StartContext, from: number): boolean {
  let index = from;
  while (operation.configSources[index] === "mdm" && !isMobileDevice()) index++;
  operation.currentConfigIndex = index;
  if (index >= operation.configSources.length) return false;
  operation.currentConfigState = "begin";
  return true;
}

/** False when the delegate has no say. */
function askDelegate(context: StartContext): boolean {
  const delegate = app.delegate;
  if (!delegate?.onGetAppConfig) return false;
  delegate.onGetAppConfig(context, getAppConfig, delegate.onRegistrationError);
  return true;
}

function onGetConfigData(context: StartContext): void {
  if (askDelegate(context)) return;
  setTimeout(() => {
    context.operation.currentConfigState = "done";
    getAppConfig(context);
  });
}

const reportError: OnStartError = (error) => {
  if (app.delegate?.onRegistrationError) app.delegate.onRegistrationError(error);
  else utils.logJSON(error);
};

function getConfigFromMDM(context: StartContext): void {
  const handOn = (configuration: object | null) => {
    if (configuration) context.operation.data = configuration;
    else context.operation.currentConfigState = "done";
    onGetConfigData(context);
  };
  vek.logon.Core.getMDMConfiguration(handOn, () =>
    loadTexts((text) => {
      alert(text("FAILED_TO_RETRIEVE_MDM_CONFIG"));
      handOn(null);
    }),
  );
}

/** After a failure the screen with the address is still open, and the user can submit it again. */
function getConfigFromPlazeo(context: StartContext): void {
  const { operation, appConfig } = context;
  const notify = (key: string) => operation.logonView.showNotification(key);
  const handOn = (answer: unknown) => {
    operation.data = answer;
    try {
      onGetConfigData(context);
    } catch (error) {
      // Whatever the delegate throws, it could not use the answer.
      utils.log(String(error));
      notify(INVALID_CONFIG);
    }
  };
  const appConfigID = appConfig.plazeoAppID ?? `${appConfig.appID}:1.0`;
  discover({ email: String(operation.data), appConfigID, host: appConfig.plazeoHost }, handOn, notify);
}

function getConfigFromUser(context: StartContext): void {
  const { operation } = context;
  const isWaiting = () => operation.currentConfigState === "run";
  operation.currentScreenID = "chooseDemoMode";
  operation.currentScreenState = "begin";
  operation.currentScreenEventHander = {
    onsubmit(data) {
      operation.currentScreenState = "done";
      showScreen(context, data);
    },
    // The app has nothing to show without a configuration, so a window that has gone comes back.
    oncancel: () => isWaiting() && operation.logonView.isClosed?.() && getConfigFromUser(context),
    onerror: (report) => isWaiting() && reportError(report),
  };
  showScreen(context, {});
}

function showScreen(context: StartContext, data: ScreenData): void {
  const { operation, appConfig } = context;
  const { logonView } = operation;
  const delegate = app.delegate;
  if (appConfig.appName) data.appName = appConfig.appName;

  if (operation.currentScreenState === "done") {
    if (delegate?.onSubmitScreen) {
      delegate.onSubmitScreen(context, data, onGetConfigData, showScreen, logonView.showNotification.bind(logonView));
    } else {
      operation.data = data;
      onGetConfigData(context);
    }
  } else if (operation.currentScreenState === "begin" && delegate?.onShowScreen) {
    delegate.onShowScreen(context, data, showScreen, delegate.onRegistrationError);
  } else if (operation.currentScreenState && operation.currentScreenID) {
    operation.currentScreenState = "show";
    logonView.showScreen(operation.currentScreenID, operation.currentScreenEventHander ?? {}, data, SCREEN_OWNER);
  }
}
