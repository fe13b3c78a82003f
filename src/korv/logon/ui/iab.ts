// The logon page. The presenter calls its entry points by injecting scripts.
import Core from "vek/ui/core/Core";
import type {
  ScreenData,
  ScreenDescriptor,
  ViewDescriptor,
} from "../../../plugins/dortex-plugin-logon/www/common/modules/screens/types";
import { announceReady, isDirect, triggerEvent, triggerEventForJsView, triggerEventSecure } from "./events";
import LogonForm from "./LogonForm";
import laterModules from "./laterModules";
import Notification from "./Notification";
import { iab } from "./pageObject";
import styles from "./styles";
import { formatString, getLocalizedString, loadTexts, text } from "./texts";
import "./view/askUsageCollectionPermission.view";
import "./view/changePasscode.view";
import "./view/changePassword.view";
import "./view/chooseDemoMode.view";
import "./view/enterBrennicUsernamePassword.view";
import "./view/enterEmail.view";
import "./view/enterNuvraConfiguration.view";
import "./view/enterPasscode.view";
import "./view/enterProviderParameters.view";
import "./view/enterRegistrationInfo.view";
import "./view/enterSSOPasscode.view";
import "./view/setPasscode.view";
import "./view/showRegistrationInfo.view";

type Text = string | null;

let logonForm: LogonForm | undefined;
let notification: Notification | undefined;

function showScreen(descriptor: ScreenDescriptor, context?: ScreenData | "" | null): void {
  const show = () => {
    if (!logonForm) {
      logonForm = new LogonForm();
      logonForm.init("placeholder", context || undefined);
    }
    logonForm.showScreen(descriptor, triggerEvent, context || undefined);
  };
  if (logonForm || !opensAStart(descriptor, context)) {
    laterModules.use(show);
    return;
  }
  show();
  // Else the browser would first paint the empty page.
  Core.applyChanges();
  // Once it is painted.
  setTimeout(() => requestAnimationFrame(() => setTimeout(() => laterModules.use(() => {}))));
}

/** These screens do with the first of the page's two bundles. */
function opensAStart(descriptor: ScreenDescriptor, context?: ScreenData | "" | null): boolean {
  const { viewID } = descriptor as Partial<ViewDescriptor>;
  return viewID === "chooseDemoMode" || (viewID === "enterPasscode" && !(context || undefined)?.multiUser);
}

/** With nothing to tell, it only ends the busy state. */
function showNotification(key: Text = null, message: Text = null, title: Text = null, extraInfo: Text = null): void {
  laterModules.use(() => {
    resetScreen();
    if (key === "ERR_UNLOCK_FAILED" && iab.setErrorText) {
      // A limit that is near comes as a number.
      const ending = extraInfo ? "ATTEMPTS_LEFT" : "INCORRECT_PASSCODE";
      iab.setErrorText(key, text(`SCR_ENTER_PASSCODE_${ending}`, extraInfo));
    } else if (key || message || title) {
      notification ??= new Notification(triggerEvent);
      notification.show(key, message, title, extraInfo);
    }
  });
}

function resetScreen(): void {
  if (logonForm) laterModules.use(() => logonForm?.reset());
}

Object.assign(vek, { LogonForm, logon: { Notification } });
Object.assign(globalThis, { showScreen, showNotification, resetScreen, getLocalizedString, formatString });
Object.assign(globalThis, { triggerEvent, triggerEventForJsView, triggerEventSecure });
document.body.classList.toggle("korvLogonWindows", isDirect);
styles.includeFirst();
// Screens of an app's own may use any control.
void loadTexts().then(() => {
  if ((globalThis as { showScreen?: unknown }).showScreen === showScreen) announceReady();
  else laterModules.use(announceReady);
});
