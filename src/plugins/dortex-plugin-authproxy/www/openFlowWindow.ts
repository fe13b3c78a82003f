import type { InAppBrowser } from "../../../container/browser/InAppBrowser";
import { isIOS, isWindows } from "../../common/platform";
import utils from "./utils";

export interface FlowOutcome {
  /** The address at which the flow has finished, if it got there. */
  finishURL?: string;
  /** The message of a load error, if there was one. */
  loadError?: string;
}

export interface FlowWindow {
  url: string;
  /** Begins the log line for an ignored load error. */
  logName: string;
  isFinish(url: string): boolean;
  /** Called once, when the window has closed. */
  closed(outcome: FlowOutcome): void;
}

/** How iOS reports a load that was cancelled, or interrupted by a redirect to another scheme. */
const SPURIOUS_IOS_CODES: unknown[] = [-999, 102];

/** Shows a server's login page until it begins to load the finish address, fails to load or is closed by the user. */
export default function openFlowWindow({ url, logName, isFinish, closed }: FlowWindow): InAppBrowser {
  const browser = container.curtain.inFront(() =>
    container.openBrowser(url, "_blank", "location=no,toolbar=yes,hardwareback=no"),
  );
  const outcome: FlowOutcome = {};
  let hasExited = false;
  const exit = () => {
    if (hasExited) return;
    hasExited = true;
    closed(outcome);
  };

  browser.addEventListener("loadstart", (event) => {
    if (hasExited || !isFinish(event.url)) return;
    outcome.finishURL = event.url;
    browser.close();
    // There a window closed by the app may never report its exit.
    if (isWindows()) exit();
  });
  browser.addEventListener("loaderror", ({ code, message }) => {
    if (isIOS() && SPURIOUS_IOS_CODES.includes(code)) {
      utils.log(`${logName} ignoring spurious error ${code}`);
    } else if (!hasExited) {
      outcome.loadError = message;
      browser.close();
    }
  });
  browser.addEventListener("exit", exit);
  return browser;
}
