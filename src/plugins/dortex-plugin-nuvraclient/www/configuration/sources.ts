// The client's answers to the logon controller's walk over the sources of a configuration.
import { text } from "../client";
import log from "../log";
import {
  type AppConfig,
  builtInConfig,
  type Continuation,
  currentSource,
  findMissingKey,
  SAVED_KEYS,
  type StartContext,
} from "./appConfig";
import { adaptSavedConfig } from "./savedConfig";
import { parseAppConfig, passOver } from "./validation";

export function onGetAppConfig<Failure>(
  context: StartContext,
  nextStep: (context: StartContext, error: Failure) => void,
  error: Failure,
): void {
  const { operation } = context;
  const source = currentSource(context);
  const state = operation.currentConfigState;
  const next = () => nextStep(context, error);
  log.debug(`onGetAppConfig: index ${operation.currentConfigIndex}, source ${source}, state ${state}`);
  if (source === "saved") useSaved(context, next);
  else if (state === "run" && source === "appConfig") useBuiltIn(context, next);
  else if (state === "run" && (source === "mdm" || source === "plazeo")) useDelivered(context, next);
  else {
    if (state === "begin") operation.currentConfigState = "run";
    else if (state === "run") operation.currentConfigState = "done";
    setTimeout(next);
  }
}

function useSaved(context: StartContext, next: Continuation): void {
  const validate = (saved: AppConfig) => {
    try {
      if (adaptSavedConfig(saved)) context.operation.mustWriteToAppPreferences = true;
      parseAppConfig(next, saved, context);
    } catch (error) {
      log.error(String(error));
      log.error("Failed to load the built-in configuration.");
      container.curtain.inFront(() => container.dialogs.alert(String(error), null, "Error"));
    }
  };
  vek.AppPreferences.getPreferenceValues(SAVED_KEYS, validate, () => passOver(context, next));
}

function useBuiltIn(context: StartContext, next: Continuation): void {
  const config = builtInConfig();
  try {
    // An earlier start in this page has attached its result, which must not come to hold itself.
    const { finalConfig: _, ...keys } = config ?? {};
    if (config) parseAppConfig(next, keys, context);
    else passOver(context, next);
  } catch (error) {
    log.error(`Failed to load the built-in configuration: ${error}`);
    container.dialogs.alert((error as Error).message || String(error), null, text("error_title"));
  }
}

/** The record of device management or of the discovery service. */
function useDelivered(context: StartContext, next: Continuation): void {
  const { currentConfigType, data, logonView } = context.operation;
  try {
    const missing = findMissingKey(context.appConfig, Object(data));
    // No other source follows a discovery: the user would be back at the first screen.
    if (currentConfigType === "plazeo" && missing) throw new Error(`There is no '${missing}'`);
    parseAppConfig(next, data as AppConfig, context);
  } catch (error) {
    log.error(`The delivered configuration is invalid: ${error}`);
    // After a discovery the entry screen is still open; device management is asked before any screen.
    if (currentConfigType === "plazeo") logonView.showNotification("ERR_PLAZEO_CONFIG_INVALID");
    else if (logonView.showNotification("ERR_MDM_CONFIG_INVALID")) passOver(context, next);
    else container.dialogs.alert(text("mdm_config_invalid"), () => passOver(context, next), text("error_title"));
  }
}
