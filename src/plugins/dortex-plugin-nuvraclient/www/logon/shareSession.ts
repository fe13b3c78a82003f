import { ignore } from "../../../common/callbacks";
import { originOf } from "../../../common/server";

/** Gives the launchpad's page the session that the logon has got. What its apps couldn't read without one is read now. */
export default function shareSession(shared: () => void = ignore, fail: () => void = ignore): void {
  const tell = () => {
    dispatchEvent(new Event("vekSignedOn"));
    shared();
  };
  // Apps may ask as soon as they hear of the logon, before the client has taken over its outcome.
  vek.logon.Core.getContext(
    ({ registrationContext = {} }) =>
      vek.AuthProxy.addLogonCookiesToWebview(tell, fail, `${originOf(registrationContext)}/`),
    fail,
  );
}
