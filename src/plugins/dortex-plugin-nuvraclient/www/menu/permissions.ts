import type { SettingsEntry } from "../../../../container/ui/SettingsScreen";
import { text } from "../client";
import log, { describe } from "../log";
import { validation } from "./settingsDefinition";

const keyOf = (service: string) => `permissionScreen${service}`;

/** The screen on which the user changes what the consent gate lets through. */
export function showConsents(): void {
  vek.Consent.listConsents((consents) => {
    const services = Object.keys(consents).sort(new Intl.Collator("en").compare);
    if (!services.length) return show([noPermissions()], () => {});
    const allowed = new Map(services.map((service) => [service, consents[service] === "allow"]));
    const boxes = services.map((service) => checkbox(service, allowed.get(service)));
    vek.AppPreferences.setPreferenceValues(
      Object.fromEntries(boxes.map(({ key, defaultvalue }) => [key, defaultvalue])),
      () => show(boxes, () => storeChanges(allowed)),
      (error) => log.error(`Error setting preference values before showing permissions screen: ${describe(error)}`),
    );
  });
}

const noPermissions = (): SettingsEntry => ({
  key: "NoPermissions",
  type: "edittext",
  title: text("manage_permission"),
  summary: "",
  defaultvalue: text("no_permissions_requested"),
  readonly: true,
});

const checkbox = (service: string, isAllowed?: boolean): SettingsEntry => ({
  key: keyOf(service),
  type: "checkbox",
  title: service,
  summary: text("select_to_grant_permission"),
  defaultvalue: isAllowed,
  callbackOnPress: "true",
});

function show(entries: SettingsEntry[], onReport: () => void): void {
  const { AppPreferences } = vek;
  const definition = { ...validation(), displayVersion: false, preferences: [{ [text("permissions")]: entries }] };
  const fail = () => log.error("Error showing permissions screen");
  AppPreferences.configurePreferencesScreen(
    definition,
    () => AppPreferences.showPreferencesScreen(onReport, fail),
    fail,
  );
}

/** A consent that was never asked for stays undecided until its box is touched. */
function storeChanges(allowed: Map<string, boolean>): void {
  vek.AppPreferences.getPreferenceValues([...allowed.keys()].map(keyOf), (boxes) => {
    for (const [service, wasAllowed] of allowed) {
      const isTicked = boxes[keyOf(service)] === true;
      if (isTicked === wasAllowed) continue;
      allowed.set(service, isTicked);
      const fail = (error: unknown) => log.error(`Failed to set the consent for ${service}: ${describe(error)}`);
      vek.Consent.setConsentValue(service, isTicked ? "allow" : "deny", () => {}, fail);
    }
  });
}
