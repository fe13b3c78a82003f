import type { RequestError, RequestResult } from "../../../../../../container/calls";
import type { RegistrationContext } from "../../../../../../container/logon/records";
import type { FlowError } from "../../../../../common/signOn";
import utils from "../LogonUtils";
import { getSAMLConfig } from "./authEntries";
import loadTexts from "./texts";
import type { PingFailure } from "./types";

export type OnPing = (result: { response: RequestResult }) => void;
export type OnPingFailure = (failure: PingFailure) => void;

const REDIRECT_BINDING =
  "WARNING: Unexpected SAML2 challenge detected.  If using Redirect Binding please consider using Post Binding instead.";

/**
 * Sends one request to the app's resource, so that the server can have the user sign on. With `retry` the user is
 * offered another try whenever the request cannot be sent.
 */
export default function pingServer(
  context: RegistrationContext,
  success?: OnPing | null,
  error?: OnPingFailure | null,
  retry?: boolean,
): void {
  const onSignOnFailure = (failure: FlowError) => {
    console.log(failure.message);
    error?.({ message: failure.message, error: failure });
  };
  const onAnswer = (response: RequestResult) => {
    const { status } = response;
    const { OAuth2, SAML2 } = vek.AuthProxy;
    const usesSaml = Boolean(getSAMLConfig(context));
    const isChallenge = usesSaml && SAML2.isChallenge(response);
    const signOnFailure = isChallenge
      ? SAML2.getLastFailure()
      : OAuth2.isChallenge(response) && OAuth2.getLastFailure();
    if (signOnFailure) onSignOnFailure(signOnFailure);
    else if (usesSaml && !isChallenge && isSignOnPage(response)) {
      console.warn(REDIRECT_BINDING);
      SAML2.passChallenge(() => success?.({ response }), onSignOnFailure);
    } else if (status >= 200 && status < 300) success?.({ response });
    else {
      utils.log(`Unexpected status from pingServer response: ${status}`);
      error?.({ message: `Ping request was not successful.  Status code: ${status}` });
    }
  };
  const onNotSent = (failure: RequestError) => {
    utils.log(`error sending ping request${JSON.stringify(failure)}`);
    const decide = (button: number) =>
      button === 1
        ? pingServer(context, success, error, retry)
        : error?.({ message: "Canceled retry attempt", error: failure });
    if (retry) askToRetry(decide);
    else error?.({ message: "Request error.", error: failure });
  };

  const appid = vek.Logon.applicationId;
  const url = `${utils.getBaseServerURL(context)}/odata/applications/v1/${appid}`;
  vek.AuthProxy.sendRequest2("GET", url, null, null, onAnswer, onNotSent, null, {
    clientcert: [{ type: "logon", data: { appid } }],
  });
}

/** An identity provider that is reached by a redirect answers with its page, and without the challenge header. */
function isSignOnPage(response: RequestResult): boolean {
  if (response.status !== 200) return false;
  const mediaType = container.require("dortex-plugin-authproxy.utils").getMediaTypeFromResponse(response);
  return mediaType?.toLowerCase() === "text/html";
}

function askToRetry(answered: (button: number) => void): void {
  loadTexts((text) =>
    container.dialogs.confirm(text("FAILED_TO_CONNECT"), answered, null, [text("BUTTON_OK"), text("BUTTON_CANCEL")]),
  );
}
