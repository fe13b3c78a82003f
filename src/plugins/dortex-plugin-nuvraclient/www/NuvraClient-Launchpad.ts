import { isWindowsDevice } from "../../common/platform";
import { getNuvraURL } from "./preferences";

let timer: number | undefined;

export default {
  launchpadTimer: {
    /** A page that is still here when the time is up has waited for the launchpad in vain. */
    startLoadTimer(milliseconds: number): void {
      clearTimeout(timer);
      // There the host loads the launchpad, and the page may stay.
      if (isWindowsDevice()) return;
      timer = window.setTimeout(() => getNuvraURL(showTimeOut), milliseconds);
      addEventListener("pagehide", () => clearTimeout(timer), { once: true });
    },
  },
};

function showTimeOut(url = ""): void {
  const query = `errorType=Err_Type_TimeOut&failingUrl=${encodeURIComponent(url)}&vek-theme=${container.shownTheme() ?? ""}`;
  container.navigate(`${container.webRoot}CannotReachHost.html?${query}`);
}
