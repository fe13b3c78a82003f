import { isWindows } from "../../common/platform";
import type { FlowError } from "../../common/signOn";
import { parseAddress } from "./addresses";
import { configureNative } from "./native";
import OtherWindows from "./OtherWindows";
import openFlowWindow, { type FlowOutcome } from "./openFlowWindow";
import type { AnyResponse, Callback, Done } from "./records";
import SingleFlight from "./SingleFlight";
import signOnFailures from "./signOnFailures";
import utils from "./utils";

export interface SAML2Config {
  /** The address that the login window opens. */
  authorizationEndpointURL: string;
  /** The query parameter, or the part of a path, that marks the address at which the login is done. */
  finishEndpointURLParam: string;
  /** The response header whose presence marks a challenge. */
  challengeHeaderName: string;
}

const runs = new SingleFlight();
let config: SAML2Config | undefined;
/** Those of the same user. */
let otherWindows: OtherWindows | undefined;

/** Passes SAML2 challenges: the user logs on at the identity provider in the in-app browser. */
const saml2 = {
  enable(newConfig: SAML2Config, success?: Done, error?: Callback): void {
    config = newConfig;
    configureNative(success, error, "enableSAML2", [config]);
  },

  disable(success?: Done, error?: Callback): void {
    config = otherWindows = undefined;
    configureNative(success, error, "disableSAML2");
  },

  isChallenge(response?: AnyResponse | null): boolean {
    if (!config || !response) return false;
    const status = response.status || response.statusCode;
    utils.log(`saml2 isChallenge status: ${status}`);
    if (status !== 200 || !response.headers) return false;
    const isRedirected = isWindows() && response.requestUri?.includes("SAMLRequest=");
    return Boolean(utils.findHeader(config.challengeHeaderName, response.headers) || isRedirected);
  },

  /** Starts a login, or waits for the one that is running. */
  authenticate(success?: Done, error?: Callback<FlowError>): void {
    utils.log("saml2 authenticate called");
    runs.join({ success, error }, (succeed, fail) => {
      if (!config) return fail({ message: "No active SAML2 config" });
      signOnFailures.forget("saml2");
      const { authorizationEndpointURL, finishEndpointURLParam: marker } = config;
      const others = otherWindows;
      const openPage = (ended: (outcome: FlowOutcome) => void) => {
        const browser = openFlowWindow({
          url: authorizationEndpointURL,
          logName: "SAML2 errorListener",
          isFinish: (url) => carriesMarker(url, marker),
          closed: ended,
        });
        utils.initializeSaveFormCredentials(browser);
        return browser;
      };
      const onEnd = ({ finishURL, loadError }: FlowOutcome) => {
        if (finishURL) {
          others?.announceSignOn();
          return succeed();
        }
        const failure = {
          message: "SAML2 authentication failed",
          ...(loadError ? { isServerDown: true } : { isCancelled: true }),
        };
        signOnFailures.note("saml2", failure);
        fail(failure);
      };
      if (others) others.unlessSignedOn((unlessOver) => openPage(unlessOver(onEnd)), succeed);
      else openPage(onEnd);
    });
  },

  /** From now on a sign-on serves all windows of this device user. A new user's is for nobody else, and nobody's for them. */
  _share(userId: string): void {
    otherWindows = new OtherWindows(`saml2-${userId}`);
  },

  /** For a request that was challenged. Where the latest login has failed, so has this one. */
  passChallenge(success: Done, error: Callback<FlowError>): void {
    const failure = signOnFailures.of("saml2");
    if (failure) error?.(failure);
    else saml2.authenticate(success, error);
  },

  /** Why the latest login has failed, if it has. The request that started it is only answered with its challenge. */
  getLastFailure: (): FlowError | undefined => signOnFailures.of("saml2"),
};

/** The identity provider's own address often holds the marker inside a value, as the place to return to. */
function carriesMarker(url: string, marker: string): boolean {
  const address = parseAddress(url);
  if (!address || !marker) return false;
  const isParameter = [...address.searchParams].some(([name, value]) => [name, `${name}=${value}`].includes(marker));
  return isParameter || `${address.pathname}/`.includes(`/${marker.replace(/^\/|\/$/g, "")}/`);
}

export default saml2;
