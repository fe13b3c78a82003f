import { client } from "./client";
import type { AppConfig } from "./configuration/appConfig";
import log, { describe } from "./log";

/** A failed read counts as a missing value. */
export function readPreference<Value>(key: string, callback: (value: Value | null) => void): void {
  vek.AppPreferences.getPreferenceValue<Value>(key, callback, (error) => {
    log.info(`Failed to read the preference ${key}: ${describe(error)}`);
    callback(null);
  });
}

export function writePreference(key: string, value: unknown): void {
  vek.AppPreferences.setPreferenceValue(key, value);
}

export function getNuvraURL(callback: (url?: string) => void): void {
  readOrConfigured("nuvraURL", callback);
}

export function getIdpLogonURL(callback: (url?: string) => void): void {
  readOrConfigured("idpLogonURL", callback);
}

export function getPreviousNuvraURL(callback: (url: string | null) => void): void {
  vek.AppPreferences.getPreferenceValue("previousNuvraURL", callback);
}

export function retrieveAppID(callback: () => void): void {
  retrieve("appID", callback);
}

export function retrieveNuvraURLIsKorv(callback: () => void): void {
  retrieve("nuvraURLIsKorv", callback);
}

function readOrConfigured(key: "nuvraURL" | "idpLogonURL", callback: (url?: string) => void): void {
  readPreference<string>(key, (url) => callback(url ?? client.context.appConfig[key]));
}

function retrieve<Key extends "appID" | "nuvraURLIsKorv">(key: Key, callback: () => void): void {
  readPreference<AppConfig[Key]>(key, (value) => {
    if (value != null) client.context.appConfig[key] = value;
    callback();
  });
}
