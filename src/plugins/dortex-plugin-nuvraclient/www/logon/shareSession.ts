import { ignore } from "../../../common/callbacks";
import { originOf } from "../../../common/server";
import { client } from "../client";

/** Gives the launchpad's page the session that the logon has got. What its apps couldn't read without one is read now. */
export default function shareSession(shared: () => void = ignore, fail: () => void = ignore): void {
  const { registrationContext = {} } = client.context.korvRegContext ?? {};
  const tell = () => {
    dispatchEvent(new Event("vekSignedOn"));
    shared();
  };
  vek.AuthProxy.addLogonCookiesToWebview(tell, fail, `${originOf(registrationContext)}/`);
}
