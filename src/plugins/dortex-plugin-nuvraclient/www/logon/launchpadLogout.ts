import { isWindowsDevice } from "../../../common/platform";
import { client } from "../client";
import log, { describe } from "../log";
import { goToNuvraURL } from "../navigation";
import { reset, resetCredentials } from "../reset";
import signOnAgain from "./signOnAgain";
import { unlessWorkIsLost } from "./unlessWorkIsLost";

/** Puts the client's logon and logout in place of the launchpad shell's, which may load before or after the client. */
export function define_brelm_container_logout(): void {
  const services = { logout: () => unlessWorkIsLost(logout) };
  // Other launchpads have sign-on pages of their own.
  const { nuvraURLIsKorv } = client.context.appConfig;
  whenSet(vek, "brelm", (shell) =>
    whenSet(shell, "Container", (own) => Object.assign(own, services, nuvraURLIsKorv && { signOnAgain })),
  );
}

function whenSet(holder: object, name: string, use: (value: object) => void): void {
  let value = Reflect.get(holder, name);
  if (value) {
    use(value);
    return;
  }
  Object.defineProperty(holder, name, {
    configurable: true,
    enumerable: true,
    get: () => value,
    set(given) {
      value = given;
      if (given) use(given);
    },
  });
}

function logout(): void {
  const { nuvraURLIsKorv, multiUser } = client.context.appConfig;
  const fail = (error: unknown) => log.error(`Failed to log out: ${describe(error)}`);
  const letNextUserIn = () => isWindowsDevice() && vek.Logon.unlock(() => goToNuvraURL(), fail);
  if (!nuvraURLIsKorv) resetCredentials();
  else if (multiUser) vek.logon.Core.deactivateCurrentUser(letNextUserIn, fail, false);
  else reset({ keepsViews: true });
}
