import type { PasscodePolicy } from "../../../../../../container/logon/records";
import type FlowRunnerQueue from "../flows/FlowRunnerQueue";
import type { LogonCore } from "../LogonCore";
import type { LogonView, ScreenEvents } from "../screens/types";
import type { AppDelegate, OnFailure, ProvidedContext, StartContext } from "./types";

/** What `init` and `initPasscodeManager` set up together. */
export interface Setup {
  _oLogonCore: LogonCore;
  _oLogonView: LogonView;
  flowqueue: FlowRunnerQueue;
}

interface State extends Partial<Setup> {
  /** The presenter draws the classic forms, which know nothing of fingerprints. */
  classicStyle: boolean;
  /** Shared by reference. An unlock replaces it by the one that was saved at the registration. */
  _providedContext?: ProvidedContext;
  _providedPasscodePolicyContext?: PasscodePolicy;
  _hasLogonSuccessEventFired: boolean;
  /** OAuth2 or SAML2 is switched on in the request proxy. */
  _authenticationConfigured: boolean;
  _credentialProviderID?: string | null;
  /** Also true after the user has turned the provider's request down: it is not asked again. */
  _credentialProviderCertificateAvailable: boolean;
  /** The events for the provider's screen, should the native side ask for it. */
  _registrationEventsForCredentialProvider: ScreenEvents | null;
  /** Vault-only mode: there is no server. */
  _bIsWebRegistration: boolean;
  appDelegate?: AppDelegate | null;
  appContext?: StartContext;
  /** A further user of the device is being registered. */
  _regNewUserInProgress: boolean;
  _resumeListenerErrorCallback?: OnFailure;
}

/** All that the logon controller remembers. It lasts as long as the page. */
const state: State = {
  classicStyle: true,
  _hasLogonSuccessEventFired: false,
  _authenticationConfigured: false,
  _credentialProviderCertificateAvailable: false,
  _registrationEventsForCredentialProvider: null,
  _bIsWebRegistration: false,
  _regNewUserInProgress: false,
};

export default state;
