import type { RequestResult } from "../../../container/calls";
import { answer, ask, type Failure, failWith, ignore, type Success } from "../../common/callbacks";
import { announce } from "../../common/notices";
import { isAndroidDevice, isIOSDevice } from "../../common/platform";
import { checkStatus, serverError, unlock } from "../../common/server";
import { _sendRequest, createConnection, isServiceThere } from "./connectionRequest";

/** Names a plugin, and its modules joined by commas, that the server disables. */
export interface Feature {
  PluginName: string;
  JSModule: string;
}

/** The properties of the application connection. */
export interface SettingsData {
  UploadLogs?: boolean;
  ConnectionLogLevel?: string;
  DeviceType?: string | null;
  FeatureVectorPolicyAllEnabled?: boolean;
  FeatureVectorPolicy?: { results: Feature[] };
  [property: string]: unknown;
}

/** Under which the vault keeps the JSON text of the settings data. */
export const VAULT_KEY = "settingsdata";
export const LOG_TAG = "KORV_SETTINGS_JS";

let cached: SettingsData | undefined;
let reading: Promise<SettingsData> | undefined;
let isRefused = false;

const say = (text: string) => console.log(`[AppSettings][appsettings] ${text}`);

/** Servers write flags as true or as 1. */
export const isOn = (flag: unknown): boolean => Number(flag) === 1;

/** Reads and writes the properties of this device's connection on the mobile platform server. */
const AppSettings = {
  /** Readers share one request, and its answer until `clearCache`. */
  getConfigPropertyMap(success: Success<SettingsData>, error?: Failure): void {
    answer(getMap(), success, error);
  },

  getConfigProperty<Value = unknown>(success: Success<Value>, error: Failure, name: string): void {
    AppSettings.getConfigPropertyMap(
      (map) => success((Object.hasOwn(map, name) ? map[name] : undefined) as Value),
      error,
    );
  },

  /** Leaves the cached map as it is. */
  setConfigProperty(nameVals: object, success?: () => void, error?: Failure): void {
    const merged = _sendRequest("POST", { "X-HTTP-METHOD": "MERGE" }, JSON.stringify(nameVals)).then(checkStatus);
    answer(merged, () => success?.(), error);
  },

  /** Whether the server has refused the password that the vault keeps. */
  areCredentialsRefused: (): boolean => isRefused,

  clearCache(): void {
    if (cached) say("Clearing cached property map.");
    cached = reading = undefined;
  },

  getApplicationEndpoint(success: Success<string>, error: Failure): void {
    AppSettings.getConfigProperty(success, error, "ProxyApplicationEndpoint");
  },

  /** The read of an exchange. Answers with the JSON text of `{ data }`, which in turn is the map's JSON text. */
  startSettings(success: Success<string>, error: Failure, _connectionData?: unknown): void {
    AppSettings.getConfigPropertyMap((map) => {
      // Only now: this check gets no answer at all from a server that refuses the credentials.
      vek.logon.Core.checkServerPasscodePolicyUpdate(ignore, ignore);
      applyLogSettings(map);
      if ((map.DeviceType ?? "unknown").toLowerCase() === "unknown") reportDeviceType();
      success(JSON.stringify({ data: JSON.stringify(map) }));
    }, error);
  },

  /** From the vault's copy. Null when nothing is disabled. */
  allFeatures(success: Success<SettingsData["FeatureVectorPolicy"] | null>, error: Failure): void {
    // A policy on which the caller fails is one that cannot be used.
    readPolicy()
      .then(success)
      .catch((failure) => error?.(String(failure)));
  },

  getFeatureForName(success: Success<Feature | null>, error: Failure, name: string): void {
    const found = readPolicy().then(
      (policy) => policy?.results.find(({ JSModule }) => JSModule.split(",").includes(name)) ?? null,
    );
    answer(found, success, () => error("Failed to get feature lists"));
  },

  /** Answers with the properties of the new connection. The logon's own registration stays as it is. */
  createRegistration(success: Success<SettingsData>, error: Failure): void {
    answer(createConnection({ DeviceType: deviceType() }).then(readAnswer), success, error);
  },
};

async function getMap(): Promise<SettingsData> {
  const known = reading ?? cached;
  if (known) {
    return Promise.resolve(known)
      .catch(failWith("Unable to retrieve config property map!"))
      .finally(() => say("Using cached property map."));
  }
  say("Retrieving config property map.");
  const own = _sendRequest("GET").then((result) => {
    // Other containers have only the status to tell by.
    isRefused = result.isPasswordRefused ?? result.status === 401;
    if (isRefused) announce("onKorvPasswordRefused", null);
    if (result.status === 404) void tellIfRemoved();
    return readAnswer(result);
  });
  reading = own;
  try {
    const map = await own;
    if (reading === own) cached = map;
    return map;
  } finally {
    if (reading === own) reading = undefined;
  }
}

async function tellIfRemoved(): Promise<void> {
  const [isThere] = await Promise.allSettled([isServiceThere()]);
  if (isThere.status === "fulfilled" && isThere.value) announce("onKorvRegistrationRemoved", null);
}

function readAnswer(result: RequestResult): SettingsData {
  if (!result.responseText) throw serverError("No property map in response!");
  let envelope: { d?: SettingsData; error?: unknown } | null;
  try {
    envelope = JSON.parse(result.responseText);
  } catch {
    say("Parse error in getConfigPropertyMap");
    throw "parse_error";
  }
  if (!envelope?.d) {
    const { error } = envelope ?? {};
    say(error ? `Error in getConfigPropertyMap: ${JSON.stringify(error)}` : "unknown_error in getConfigPropertyMap");
    throw error ?? "unknown_error";
  }
  checkStatus(result);
  const { __metadata, ...map } = envelope.d;
  return map;
}

function applyLogSettings({ ConnectionLogLevel: level, UploadLogs }: SettingsData): void {
  if (level === "NONE") return;
  if (isOn(UploadLogs)) vek.Logger.upload(ignore, ignore);
  if (level) vek.Logger.setLogLevel(level);
}

const deviceType = () => (isIOSDevice() ? "iOS" : isAndroidDevice() ? "Android" : "Windows8");

function reportDeviceType(): void {
  AppSettings.setConfigProperty(
    { DeviceType: deviceType() },
    () => vek.Logger.debug("Device Type Update Successful", LOG_TAG),
    () => vek.Logger.debug("Device Type Update failed", LOG_TAG),
  );
}

async function readPolicy(): Promise<SettingsData["FeatureVectorPolicy"] | null> {
  await unlock().catch(failWith("Failed to get Settings, make sure that you have done logon register succesfully"));
  const text = await ask<string | null>((success, error) =>
    vek.logon.Core.getSecureStoreObject(success, error, VAULT_KEY),
  ).catch(failWith("Failed to retrive setting information"));
  const stored: SettingsData | null = JSON.parse(text ?? "null");
  return !stored || isOn(stored.FeatureVectorPolicyAllEnabled) ? null : stored.FeatureVectorPolicy;
}

export default AppSettings;
