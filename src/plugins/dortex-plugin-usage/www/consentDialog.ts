import { ask } from "../../common/callbacks";
import { listen } from "../../common/notices";
import { isIOSDevice, isWindows } from "../../common/platform";
import { CONSENT_KEY, getPrivacyPolicyChanges, getUserConsentState } from "./consentState";
import type Usage from "./Usage";

const OWNER = "usagePermission";

const say = (text: string) => console.log(`[Usage][usage] ${text}`);
const close = (onClosed?: () => void) => vek.logon.LogonJsView.close(onClosed, true, OWNER);

/** Shows the question again that has not been answered yet. */
let showOpenQuestion: (() => void) | undefined;

// The unlock screen has taken the question's place, and then closed the window.
listen("onVekResumeSuccess", () => vek.logon?.LogonJsView?.isClosed() && showOpenQuestion?.());

/** Asks the user, stores the answer and calls back; a cancelled dialog changes nothing. */
export async function showConsentDialog(usage: Usage, done?: () => void): Promise<void> {
  const [, stored] = await Promise.all([
    new Promise((resolve) => usage.loadAdditionalPrivacyPolicies(() => resolve(null), resolve)),
    ask((success, error) => vek.Logon.get(success, error, CONSENT_KEY)).catch(() =>
      say("Failed to retrieve consent value."),
    ),
  ]);
  const accepted = Array.isArray(stored) ? stored : [];
  const current = usage.getPrivacyPolicies();
  const changes = getPrivacyPolicyChanges(current, accepted);
  const data = {
    currentUsagePermission: getUserConsentState(current, accepted) === "ACCEPTED",
    privacyPolicies: current.map(({ id }) => changes[id]),
  };

  const show = (): void =>
    vek.logon.LogonJsView.showScreen(
      "SCR_ASK_USAGE_COLLECTION_PERMISSION",
      {
        onsubmit(answer) {
          showOpenQuestion = undefined;
          close();
          usage.setUserConsent(answer.isPermissionGranted === true, done);
          if (isWindows()) (globalThis as { fireEvent?(name: string): void }).fireEvent?.("consentpagefinished");
        },
        oncancel() {
          showOpenQuestion = undefined;
          close(done);
        },
        onlearnmore(position) {
          const chosen = data.privacyPolicies[position ?? -1];
          if (!chosen) say("Learn more came without a policy number.");
          openPolicy((chosen ?? usage.getVekPrivacyPolicy()).url, show);
        },
      },
      data,
      OWNER,
    );
  showOpenQuestion = show;
  show();
}

function openPolicy(url: string, showAgain: () => void): void {
  // The list of policies can come from a configuration link.
  if (!/^https?:\/\//i.test(url)) {
    say("The address of a privacy policy must begin with http or https.");
    return;
  }
  const open = () => container.openBrowser(url, "_system");
  if (isIOSDevice() || isWindows()) {
    open();
    return;
  }
  // On Android the screen cannot stay open behind the browser.
  close(() => {
    // Where the app comes back locked, the question waits for the unlock.
    listen("usageGause", () => container.curtain.isDrawn || showAgain(), { once: true });
    open();
  });
}
