import { listen } from "./notices";

const OVER_THE_PAGE = ":is([role=dialog], [role=alertdialog]):not([hidden])";

/** Calls back when the device has a network again, and when somebody has come back to the app and unlocked it. */
export default function onReturn(run: () => void): void {
  listen("onVekResumeSuccess", run);
  listen("online", () => {
    // Somebody may be typing there, such as the passcode or the right address.
    if (!document.querySelector(OVER_THE_PAGE)) run();
  });
}
