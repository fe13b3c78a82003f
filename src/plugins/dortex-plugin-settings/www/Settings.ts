import { listen } from "../../common/notices";
import { isWindows } from "../../common/platform";
import AppSettings, { LOG_TAG } from "./AppSettings";
import { toConnectionData } from "./connectionData";
import SettingsExchange from "./SettingsExchange";

const Settings = Object.assign(new SettingsExchange(), AppSettings);

const debug = (text: string) => vek.Logger.debug(text, LOG_TAG);

/** `forceUpdate` renews the connection information that the native side keeps. */
function doSettingExchange(forceUpdate = false): void {
  Settings.isInitialized = true;
  Settings.clearCache();
  Settings.getConnectionInfo(
    (information) => {
      const connectionData = toConnectionData(information);
      if (!connectionData) return;
      Settings.start(
        connectionData,
        (message) => {
          Settings.isInitialized = true;
          debug(`Setting Exchange is successful ${message}`);
        },
        (message) => {
          Settings.isInitialized = false;
          debug(`Setting Exchange failed${message}`);
        },
      );
      Settings.initNoLoadPolicy();
    },
    () => debug("unlock failed "),
    forceUpdate,
  );
}

for (const id of ["onVekLogonSuccess", "onVekResumeSuccess"]) {
  listen(id, () => doSettingExchange());
  listen(id, () => Settings.initWhiteList());
}
listen("onKorvPasswordChanged", () => doSettingExchange(true));
if (!isWindows()) {
  listen("deviceready", () =>
    Settings.disableDataLink(
      () => debug("Data Link disabled by default"),
      (message) => vek.Logger.warn(`Disabling Data Link failed: ${message}`, LOG_TAG),
    ),
  );
}

declare global {
  interface Vek {
    Settings: typeof Settings;
  }
}

vek.Settings = Settings;

export default Settings;
