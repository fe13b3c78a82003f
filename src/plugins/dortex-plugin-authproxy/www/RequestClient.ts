import type { ArgumentsOf, RequestResult } from "../../../container/calls";
import { callNative } from "./native";
import oauth2, { withBearer } from "./oauth2";
import { isTokenRequest } from "./oauth2Grants";
import otp from "./otp";
import type { Abort, HeaderSet, OnRequestError, OnResult } from "./records";
import saml2 from "./saml2";

export interface Request {
  url: string;
  headers: HeaderSet | null | undefined;
  success: OnResult;
  error: OnRequestError;
  /** The native action. The legacy one, "sendRequest", knows no one-time passwords. */
  action: "sendRequest" | "sendRequest2";
  /** The action's arguments, for the headers of one attempt. */
  toArguments(headers: Request["headers"]): ArgumentsOf<"AuthProxy", Request["action"]>;
}

/**
 * Carries one request to its one final answer. It passes one OAuth2 or SAML2 challenge and one for a one-time password,
 * sending again after each. Where a flow fails, the response with the challenge is the answer.
 */
export default class RequestClient {
  private headers: Request["headers"];
  private isAborted = false;
  private mayLogOn: boolean;
  private mayAskForOtp: boolean;

  constructor(private readonly request: Request) {
    this.headers = request.headers;
    this.mayLogOn = !isTokenRequest(request.headers);
    this.mayAskForOtp = this.mayLogOn && request.action === "sendRequest2";
  }

  send(): Abort {
    if (this.mayLogOn && oauth2.isProtectedEndpoint(this.request.url)) {
      oauth2.getToken((token) => {
        this.headers = withBearer(this.headers, token);
      });
    }
    this.attempt();
    return () => {
      this.isAborted = true;
    };
  }

  private attempt(): void {
    const { action, toArguments, error } = this.request;
    callNative(
      (response) => this.isAborted || this.examine(response),
      (failure) => this.isAborted || error(failure),
      action,
      toArguments(this.headers),
    );
  }

  private examine(response: RequestResult): void {
    const { url, success } = this.request;
    const deliver = () => this.isAborted || success(response);
    const sendLoggedOn = () => {
      this.mayLogOn = false;
      this.attempt();
    };

    // Any server can send a challenge, but only the protected one may get the token.
    if (this.mayLogOn && oauth2.isChallenge(response) && oauth2.isProtectedEndpoint(url)) {
      oauth2.passChallenge((token) => {
        if (!token?.access_token) return deliver();
        this.headers = withBearer(this.headers, token);
        sendLoggedOn();
      }, deliver);
    } else if (this.mayLogOn && saml2.isChallenge(response)) {
      saml2.passChallenge(sendLoggedOn, deliver);
    } else if (this.mayAskForOtp && otp.isChallenge(response)) {
      const sendAgain = () => {
        this.mayAskForOtp = false;
        this.attempt();
      };
      otp.authenticate(sendAgain, deliver, response.responseURL ?? url);
    } else {
      deliver();
    }
  }
}
