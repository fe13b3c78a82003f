import { onSubmitScreen } from "./configuration/entry";
import { tellMistakes } from "./configuration/mistakes";
import { handleOpenURL } from "./deepLinks";
import { guardConfiguration, onRegistrationSuccess } from "./logon/completion";
import { logonErrorCallback, onUnlockFailed } from "./logon/failure";
import { showLogFile } from "./menu/logViewer";
import { goToNuvraURL, setNuvraURL } from "./navigation";
import { clearBrowserCache, clearLog, resetSettings } from "./reset";
import { setUp } from "./setUp";

/** What the client does once its first screen has been answered. */
const published = {
  onSubmitScreen,
  onRegistrationSuccess,
  goToNuvraURL,
  setNuvraURL,
  clearBrowserCache,
  clearLog,
  handleOpenURL,
  showLogFile,
  resetSettings,
};

const shell = { ...published, logonErrorCallback, onUnlockFailed, setUp };

declare global {
  interface ContainerModules {
    "dortex-plugin-nuvraclient.Shell": typeof shell;
  }
}

export type Shell = typeof published;

Object.assign(vek.NuvraClient, published);
guardConfiguration();
tellMistakes();

export default shell;
