import { onSubmitScreen } from "./configuration/entry";
import { onGetAppConfig } from "./configuration/sources";
import { handleOpenURL } from "./deepLinks";
import { guardConfiguration, onRegistrationSuccess } from "./logon/completion";
import { logonErrorCallback, onUnlockFailed } from "./logon/failure";
import { guardPage, onVaultOpen } from "./logon/lockedPage";
import { showLogFile } from "./menu/logViewer";
import { goToNuvraURL, setNuvraURL } from "./navigation";
import { getIdpLogonURL, getNuvraURL, retrieveAppID, retrieveNuvraURLIsKorv } from "./preferences";
import { clearBrowserCache, clearLog, resetSettings } from "./reset";
import { onDeviceReady, prepareFirstScreen } from "./startUp";

/** The application itself, and the logon controller's delegate. It starts in every page that loads the bridge. */
const nuvraClient = {
  onSubmitScreen,
  onGetAppConfig,
  onRegistrationSuccess,
  onVaultOpen,
  onUnlockFailed,
  onRegistrationError: logonErrorCallback,
  retrieveAppID,
  retrieveNuvraURLIsKorv,
  goToNuvraURL,
  setNuvraURL,
  getNuvraURL,
  getIdpLogonURL,
  clearBrowserCache,
  clearLog,
  handleOpenURL,
  showLogFile,
  resetSettings,
};

declare global {
  interface Vek {
    /** `loadByIndexPage` is the start page's mark. */
    NuvraClient: typeof nuvraClient & { loadByIndexPage?: boolean };
  }
}

vek.NuvraClient = nuvraClient;
guardPage();
guardConfiguration();
prepareFirstScreen();
document.addEventListener("deviceready", onDeviceReady);

export default nuvraClient;
