import { client } from "../client";
import shareSession from "./shareSession";

/**
 * The user signs on in a window over the launchpad, whose page then has the new session too. With a company password that
 * takes no window, unless the server refuses it: then the user is asked for the new one.
 */
export default function signOnAgain(): Promise<boolean> {
  const { registrationContext = {} } = client.context.korvRegContext ?? {};
  return new Promise((resolve) => {
    const fail = () => resolve(false);
    const succeed = () => shareSession(() => resolve(true), fail);
    const usePassword = () => {
      vek.Settings.clearCache();
      vek.Settings.getConfigPropertyMap(succeed, fail);
    };
    // A failure without a cause is the server's own refusal.
    const refused = ({ error }: { error?: unknown }) =>
      registrationContext.user && vek.Settings && !error ? usePassword() : fail();
    vek.Logon.refreshSession(succeed, refused);
  });
}
