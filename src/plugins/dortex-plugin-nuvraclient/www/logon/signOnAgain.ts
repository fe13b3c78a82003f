import { originOf } from "../../../common/server";
import { client } from "../client";

/** The user signs on in a window over the launchpad, whose page then has the new session too. */
export default function signOnAgain(): Promise<boolean> {
  const { registrationContext = {} } = client.context.korvRegContext ?? {};
  return new Promise((resolve) => {
    const fail = () => resolve(false);
    const shareSession = () =>
      vek.AuthProxy.addLogonCookiesToWebview(() => resolve(true), fail, `${originOf(registrationContext)}/`);
    vek.Logon.refreshSession(shareSession, fail);
  });
}
