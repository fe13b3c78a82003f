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
      timer = window.setTimeout(
        () => getNuvraURL((url = "") => container.showFailure(url, { kind: "timeout", message: "" })),
        milliseconds,
      );
      addEventListener("pagehide", () => clearTimeout(timer), { once: true });
    },
  },
};
