// The operations of `vek.Logon` that run a flow or need an open vault.

import type { OnContext, OnValue } from "../callbacks";
import ChangePasswordFlow from "../flows/ChangePasswordFlow";
import FlowRunner, { type FlowClass, type FlowContext, type RunnerCallbacks } from "../flows/FlowRunner";
import ManagePasscodeFlow from "../flows/ManagePasscodeFlow";
import RegistrationFlow from "../flows/RegistrationFlow";
import ShowRegistrationFlow from "../flows/ShowRegistrationFlow";
import WebRegistrationFlow from "../flows/WebRegistrationFlow";
import utils from "../LogonUtils";
import type { ScreenData } from "../screens/types";
import { announceObject, toJson } from "../vaultActions";
import app from "./app";
import { getSAMLConfig } from "./authEntries";
import defaults from "./defaults";
import { logonError } from "./errors";
import pingServer, { type OnPing, type OnPingFailure } from "./pingServer";
import Setup from "./Setup";
import type { OnFailure } from "./types";

const IDLE_POLL_INTERVAL = 10;

/** Succeeds with the connection information once the device is registered and the vault is open. */
export function registerOrUnlock(success: OnContext, error?: OnFailure | null, flowContext?: FlowContext): void {
  const mark = utils.logPerformanceMessage("registerOrUnlock");
  const setup = requireSetup(error);
  if (!setup) return;
  const onsuccess: OnContext = (...results) => {
    utils.logPerformanceMessageSince("registerOrUnlock finished", mark);
    success?.(...results);
  };
  const onerror: OnFailure = (...reasons) => {
    try {
      error?.(...reasons);
    } finally {
      app.delegate?.onUnlockFailed?.(reasons[0]);
    }
  };
  const flow = setup.isVaultOnly ? WebRegistrationFlow : RegistrationFlow;
  enqueue(setup, flow, { onsuccess, onerror }, flowContext);
}

/** Reads a value of the vault: null when there is none. */
export function get<T = unknown>(success: OnValue<T | null>, error: OnFailure, key: string): void {
  registerOrUnlock(() => vek.logon.Core.getSecureStoreObject(success, error, key), error);
}

/** Stores anything that JSON can hold, as it is at the moment of the call. */
export function set(success: (result?: unknown) => void, error: OnFailure, key: string, value: unknown): void {
  const json = toJson(value, error);
  if (json === undefined) return;
  // The page may go before the flow has ended.
  const end = announceObject(key, json);
  const store = () => end(() => vek.logon.Core.setSecureStoreObject(success, error, key, JSON.parse(json)));
  registerOrUnlock(store, (...reasons) => {
    end();
    error(...reasons);
  });
}

export function deletePasscodeManager(success: OnContext, error: OnFailure): void {
  if (!requireSetup(error, "deletePasscodeManager")) return;
  registerOrUnlock(() => vek.logon.Core.deleteRegistration(success, error), error);
}

export function lock(success: OnValue<boolean>, error: OnFailure): void {
  requireSetup(error)?.core.lockSecureStore(success, error);
}

/** Lets the user change the passcode, or switch it off or on. */
export function managePasscode(success: OnContext, error: OnFailure): void {
  runAfterUnlock(ManagePasscodeFlow, success, error);
}

/** Lets the user replace the back-end password that the vault keeps. */
export function changePassword(success: OnContext, error: OnFailure): void {
  if (requireServer("ChangePassword", error)) runAfterUnlock(ChangePasswordFlow, success, error);
}

export function showRegistrationData(success: (data?: ScreenData) => void, error: OnFailure): void {
  if (requireServer("ShowRegistrationData", error)) runAfterUnlock(ShowRegistrationFlow, success, error);
}

/** Succeeds with the JSON text of the request proxy's authentication configuration. */
export function getConfiguration(success: OnValue<string>, error: OnFailure, type: "authentication"): void {
  if (!requireSetup(error, "getConfiguration")) return;
  if (type !== "authentication") {
    utils.log("getConfiguration: the type parameter is invalid");
    error(logonError("2", "configType parameter is not specified"));
    return;
  }
  const logon = [{ type: "logon" }];
  const saml = getSAMLConfig(defaults.context);
  success(JSON.stringify({ basic: logon, clientCert: logon, saml: saml && [{ type: "user", data: saml.config }] }));
}

/** Pings the server, which has the user sign on again where the session has run out. */
export function refreshSession(success?: OnPing | null, error?: OnPingFailure | null): void {
  vek.AuthProxy.retrySignOn();
  if (defaults.context) pingServer(defaults.context, success, error);
  else {
    vek.logon.Core.getContext(
      ({ registrationContext }) => pingServer(registrationContext ?? {}, success, error),
      (failure) => error?.({ message: "Failed to get registration context to ping server.", error: failure }),
    );
  }
}

export const isInitialized = (): boolean => Setup.current?.core.isInitialized() ?? false;

/** Reports to the caller when the controller is not initialised. */
function requireSetup(error: OnFailure | null | undefined, operation = "FlowRunner.run"): Setup | undefined {
  if (isInitialized()) return Setup.current;
  utils.log(`${operation} ZundLogon is not initialized`);
  error?.(logonError("2", "ZundLogon is not initialized"));
}

/** As `requireSetup`, for what needs a server. */
export function requireServer(operation: string, error: OnFailure): Setup | undefined {
  const setup = requireSetup(error);
  if (!setup?.isVaultOnly) return setup;
  utils.log(`${operation} is not supported for passcode manager only initialization`);
  error(logonError("6", `${operation} is not supported for PasscodeManager only initialization`));
}

/** The flow holds the queue for as long as the user likes, so it lets all others go first. */
function runAfterUnlock(flow: FlowClass, onsuccess: RunnerCallbacks["onsuccess"], onerror: OnFailure): void {
  registerOrUnlock(() => {
    const poll = setInterval(() => {
      const setup = Setup.current;
      if (!setup || setup.flowqueue.isRunning) return;
      clearInterval(poll);
      enqueue(setup, flow, { onsuccess, onerror });
    }, IDLE_POLL_INTERVAL);
  }, onerror);
}

function enqueue(setup: Setup, flow: FlowClass, { onsuccess, onerror }: RunnerCallbacks, context?: FlowContext): void {
  const queue = setup.flowqueue;
  const wrapCallbackWithQueueNext =
    (callback: RunnerCallbacks["onsuccess"]) =>
    (...values: never[]) => {
      try {
        callback?.(...values);
      } catch (error) {
        // An error's own JSON text says nothing.
        utils.log(`Appliction callback exception: ${JSON.stringify(error instanceof Error ? `${error}` : error)}`);
      }
      // A later `init` has put a queue with flows of its own in this one's place.
      if (setup === Setup.current) queue.runNextFlow();
    };
  const callbacks = { onsuccess: wrapCallbackWithQueueNext(onsuccess), onerror: wrapCallbackWithQueueNext(onerror) };
  queue.add(new FlowRunner(callbacks, setup.view, setup.core, flow, context));
}
