// Usage collection starts by itself after a logon, where the server wants it and the user agrees.

import type { LogonContext, LogonState } from "../../../container/logon/records";
import { ask, type Failure, ignore, type Success } from "../../common/callbacks";
import { announce, type Notice } from "../../common/notices";
import { isWindows } from "../../common/platform";
import { describeSettingFailure, rootOf } from "../../common/server";
import { UNSENT_DECISION_KEY } from "./consentState";
import type Usage from "./Usage";

const SERVER_FLAG_KEY = "usageIsEnabledOnServer";
const DATABASE_KEY = "usageEncryptionKey";
const MOBILE_UPLOAD_DAYS = 3;

/** "undecided": there is nothing to report until the user has answered. */
type Outcome = "running" | "off" | "undecided";

const say = (text: string) => console.log(`[Usage][usage] ${text}`);

/** Ends in the notice "onUsageInitialized", unless the user has not agreed or is yet to be asked. */
export async function checkSendUserPermissionToServer(
  usage: Usage,
  { detail }: Notice<unknown[] | undefined>,
): Promise<void> {
  await ask<boolean | null>((success, error) => vek.Logon.get(success, error, UNSENT_DECISION_KEY)).then((unsent) => {
    usage.sendUserPermissionToServer = unsent;
  }, console.log);
  if (!detail?.args) {
    say("No registration object in onVekLogonSuccess event");
    return;
  }
  await new Promise((resolve) => usage.loadAdditionalPrivacyPolicies(() => resolve(null), resolve));
  await prepareForInit(usage, detail.args[0]).then(report, onInitFailure);
}

function report(outcome: Outcome): void {
  if (outcome === "running") onInitSuccess();
  else if (outcome === "off") onInitFailure(false);
}

function onInitSuccess(): void {
  if (vek.Toolbar) vek.Toolbar.enableUsage("com.vek.sdk.dortex.nuvraclient");
  else console.log("Toolbar is not supported");
  fireUsageReadyEvent(true);
}

function onInitFailure(failure: unknown): void {
  say(`Usage init error: ${JSON.stringify([failure])}`);
  fireUsageReadyEvent(false);
}

const fireUsageReadyEvent = (isReady: boolean) => announce("onUsageInitialized", isReady);

async function prepareForInit(usage: Usage, registration: unknown): Promise<Outcome> {
  if (typeof registration !== "object") throw `Invalid registration object type: ${typeof registration}`;
  const context = (registration as LogonContext | null)?.registrationContext;
  if (!context?.serverHost) throw "Invalid registration object";

  const isWanted = await isWantedByServer(usage);
  vek.Logon.core.setSecureStoreObject(ignore, ignore, SERVER_FLAG_KEY, isWanted);
  if (!isWanted) return "off";
  if (!(await isDecided(usage))) return "undecided";
  const isRunning = (success: Success<boolean>, error: Failure) => usage.isInitialized(success, error);
  if (await step("at vek.Usage.isInitialized", isRunning)) return "running";

  const key = await obtainKey(usage);
  const url = `${rootOf(context)}clientusage`;
  console.log(url);
  await ask((success, error) => usage.init(url, key, MOBILE_UPLOAD_DAYS, success, error));
  // On Windows `init` succeeds without consent too, and starts nothing.
  return isWindows() && !(await ask(isRunning)) ? "off" : "running";
}

async function isWantedByServer(usage: Usage): Promise<boolean> {
  try {
    usage._usageIsEnabledOnServer = await ask((success, error) =>
      vek.Settings.getConfigProperty(success, error, "CollectClientUsageReports"),
    );
    return Boolean(usage._usageIsEnabledOnServer);
  } catch (failure) {
    vek.Logger.error(`${describeSettingFailure(failure)}\nUsing previously stored value.`);
    return Boolean(
      await ask<unknown>((success, error) =>
        vek.Logon.core.getSecureStoreObject(success, () => error(failure), SERVER_FLAG_KEY),
      ),
    );
  }
}

/** The client app asks the user itself, on its way to the launchpad. */
function isDecided(usage: Usage): Promise<boolean> {
  return new Promise((resolve) =>
    usage.getUserConsent(
      (consent) => {
        if (consent !== null || "NuvraClient" in vek) resolve(consent !== null);
        else usage.showConsentDialog(() => resolve(true));
      },
      () => resolve(false),
    ),
  );
}

/** The key of the usage database, which is made once and kept in the vault. Windows needs none. */
async function obtainKey(usage: Usage): Promise<string | null> {
  const { Core } = vek.logon;
  const state = await step<LogonState>("during get state from store", (success, error) =>
    Core.getState(success, error),
  );
  // A guessed passcode would cost the user one of the attempts.
  if (!state.secureStoreOpen) throw "The data vault is locked";
  const stored = await step<string | null>("during getSecureStoreObject", (success, error) =>
    Core.getSecureStoreObject(success, error, DATABASE_KEY),
  );
  if (stored || isWindows()) return stored;

  const key = await ask<string>((success, error) => container.exec(success, error, "Usage", "getRandomBytes", []));
  await step("during setSecureStoreObject", (success, error) =>
    Core.setSecureStoreObject(success, error, DATABASE_KEY, key),
  );
  // Nobody can read a database of an earlier key.
  if (await step("during checkExistence", (success, error) => usage.checkExistence(success, error))) {
    await step("during destroy", (success, error) => usage.destroy(success, error));
  }
  return key;
}

function step<Value = unknown>(place: string, run: (success: Success<Value>, error: Failure) => void): Promise<Value> {
  return ask(run).catch((error) => {
    console.log(`${place.startsWith("at ") ? "Error" : "An error"} occurred ${place}: ${JSON.stringify(error)}`);
    throw error;
  });
}
