import { isAndroidDevice } from "../../../common/platform";
import { text } from "../client";
import log, { describe } from "../log";

let isAsking = false;

/** Where the logon is by SAML, has the user asked what to do when its session has ended. */
export function watchSamlSession(done: () => void): void {
  const finish = (message: string) => {
    log.info(message);
    done();
  };
  const register = (json: string) => {
    const saml = JSON.parse(json).saml?.[0]?.data;
    if (!saml) return done();
    vek.AuthProxy.setSAMLChallengeHandler(
      () => finish("Logon setSAMLChallengeHandler success."),
      (error: unknown) => finish(`Logon setSAMLChallengeHandler failed: ${describe(error)}`),
      onChallenge,
      saml,
    );
  };
  const fail = (error: unknown) => finish(`Logon getConfiguration failed:${describe(error)}`);
  vek.Logon.getConfiguration(register, fail, "authentication");
}

function onChallenge(): void {
  if (isAsking) return;
  isAsking = true;
  const answered = (button: number) => {
    isAsking = false;
    if (button === 1) returnToStartPage();
    else if (button === 2) vek.Logon.performSAMLAuth();
  };
  const buttons = ["reload", "Login", "cancel"].map((name) => text(`request_failed_timeout_${name}`));
  container.dialogs.confirm(text("request_failed_timeout"), answered, text("request_failed_timeout_title"), buttons);
}

/** Reloading the launchpad would not do: the vault is open, so the logon would pass without the identity provider. */
function returnToStartPage(): void {
  const fail = () => log.error("Failed to load start page after SAML session timeout.");
  if (isAndroidDevice()) vek.logon.Core.loadStartPage(null, fail);
  else history.go(1 - history.length);
}
