// Runs the challenge flows for the requests that the native side makes by itself, and reports how they ended.
import type { StrategyRequest } from "../../../container/calls";
import { listen } from "../../common/notices";
import type { FlowError } from "../../common/signOn";
import { callNative } from "./native";
import oauth2 from "./oauth2";
import otp from "./otp";
import saml2 from "./saml2";

function runFlow(request?: StrategyRequest | null): void {
  switch (request?.type) {
    case "saml2":
      saml2.passChallenge(...reporters("SAML2"));
      break;
    case "otp":
      otp.authenticate(...reporters("OTP"), request.url);
      break;
    case "oauth2":
      // The flow itself hands the native side the new token, or null.
      oauth2.passChallenge(undefined, (error) => logFailure("OAuth2", error));
      break;
  }
}

function reporters(flow: "SAML2" | "OTP"): [succeeded: () => void, failed: (error: FlowError) => void] {
  const ignore = () => {};
  const report = (hasPassed: boolean) => callNative(ignore, ignore, `strategies${flow}Complete`, [hasPassed]);
  return [
    () => report(true),
    (error) => {
      logFailure(flow, error);
      report(false);
    },
  ];
}

function logFailure(flow: string, error?: FlowError): void {
  console.log(`Failed to authenticate with ${flow}. ${error?.message}`);
}

listen(
  "deviceready",
  () => callNative(runFlow, (error) => console.log(`Error initializing web strategies: ${error}`), "initWebStrategies"),
  { once: true },
);
