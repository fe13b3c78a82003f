import i18n from "../../dortex-plugin-i18n/www/i18n";
import type MessageBundle from "../../dortex-plugin-i18n/www/MessageBundle";
import { type Gate, gateBridge, gateContacts, gateGeolocation } from "./gates";

/** "null" (the text): monitoring was stopped. */
export type ConsentValue = "unset" | "allow" | "deny" | "null";

type Done = (() => void) | null;
type Failure = ((error: unknown) => void) | null;

const GATED_PLUGINS = [
  { plugin: "dortex-plugin-calendar", service: "Calendar", install: gateBridge },
  { plugin: "container-plugin-contacts", service: "Contacts", install: gateContacts },
  { plugin: "container-plugin-geolocation", service: "Location", install: gateGeolocation },
];
const DENY_FOR_GOOD = 1;
const ALLOW = 3;
/** The code by which the device's services report a missing permission. */
const PERMISSION_DENIED = 1;

/** The prompt of each monitored service; empty for the default one. */
const messages = new Map<string, string>();
let bundle: MessageBundle | undefined;
/** Prompts that wait for the bundle. */
const waiting: (() => void)[] = [];
let logBuffer = "";
let isActive = false;

/** Asks the user before calendar, contacts and position are used, on Android versions that don't ask themselves. */
const consent = {
  init(): void {
    if (isActive || device.platform !== "Android" || !(Number.parseInt(device.version, 10) < 6)) return;
    isActive = true;
    i18n.load({ path: "plugins/dortex-plugin-consent/www" }, (loaded) => {
      bundle = loaded;
      for (const prompt of waiting.splice(0)) prompt();
    });
    for (const { plugin, service, install } of GATED_PLUGINS) {
      if (!container.plugins[plugin]) continue;
      install(gate);
      consent.startMonitor(service);
    }
    console.log("consent plugin init complete");
  },

  startMonitor(service: string, success?: Done, error?: Failure): void {
    messages.set(service, "");
    const started = () => {
      console.log(`Consent plugin started monitoring ${service}`);
      success?.();
    };
    consent.getConsentValue(
      service,
      (value) => (!value || value === "null" ? consent.setConsentValue(service, "unset", started, error) : success?.()),
      error,
    );
  },

  stopMonitor(service: string, callback?: Done): void {
    messages.delete(service);
    const stopped = () => {
      console.log(`Consent plugin stopped monitoring ${service}`);
      callback?.();
    };
    consent.removeConsentValue(service, stopped, logError);
  },

  /** Sets a service's prompt, which makes it a monitored one. */
  setMessage(service: string, message: string): void {
    messages.set(service, message);
  },

  getMessage(service: string): string | undefined {
    const message = messages.get(service);
    return message === "" ? `${text("allow_access")}\n`.replaceAll("{0}", () => text(service)) : message;
  },

  getConsentValue(service: string, success: (value: ConsentValue | null) => void, error?: Failure): void {
    vek.AppPreferences.getPreferenceValue(preferenceKey(service), success, error);
  },

  setConsentValue(service: string, status: string, success?: Done, error?: Failure): void {
    console.log(`Consent plugin setConsentValue called for ${service} with status ${status}`);
    const stored = () => {
      consent.recordConsentValues(service, status);
      success?.();
    };
    vek.AppPreferences.setPreferenceValue(preferenceKey(service), status, stored, error);
  },

  removeConsentValue(service: string, success?: Done, error?: Failure): void {
    console.log(`Consent plugin removeConsentValue called for ${service}`);
    vek.AppPreferences.setPreferenceValue(preferenceKey(service), "null", success, error);
  },

  recordConsentValues(service: string, value: string): void {
    // Spelled as in the files that devices already hold.
    logBuffer += `${new Date()} Consents Updated: Serivce--${service}, Value--${value}\n`;
  },

  /** Answers with each monitored service's value; one that can't be read is null. */
  listConsents(callback: (consents: Record<string, ConsentValue | null>) => void): void {
    const services = [...messages.keys()];
    const entries: [string, ConsentValue | null][] = [];
    if (!services.length) callback({});
    for (const service of services) {
      const add = (value: ConsentValue | null) => {
        if (entries.push([service, value]) === services.length) callback(Object.fromEntries(entries));
      };
      consent.getConsentValue(service, add, () => add(null));
    }
  },

  /** Adds the changes of this page's life to the log file and answers with all that it holds. */
  showConsentValues(success: (log: string) => void, error?: (json: string) => void): void {
    flushLog().then(success, (failure) => {
      console.log(failure.code);
      error?.(JSON.stringify({ code: failure.code, ...failure }));
    });
  },
};

const gate: Gate = ({ service, shortLabelBelow, proceed, fail }) => {
  if (!messages.has(service)) return proceed();

  const report = (reason: unknown) => {
    logError(reason);
    fail?.({ code: PERMISSION_DENIED, message: String(reason) });
  };
  const refuse = () => withTexts(() => report(text("permission_not_granted")));
  const answered = (button: number) => {
    if (button === ALLOW || button === DENY_FOR_GOOD) {
      consent.setConsentValue(service, button === ALLOW ? "allow" : "deny", () => {}, logError);
    }
    if (button === ALLOW) proceed();
    else refuse();
  };
  const decide = (value: ConsentValue | null) => {
    if (value === "deny") refuse();
    // Monitoring may have begun without "unset" having been stored yet.
    else if (!value || value === "unset" || value === "null") withTexts(() => ask(service, shortLabelBelow, answered));
    else proceed();
  };
  consent.getConsentValue(service, (value) => (messages.has(service) ? decide(value) : proceed()), report);
};

function ask(service: string, shortLabelBelow: number, answered: (button: number) => void): void {
  const isSmall = Math.min(screen.width, screen.height) < shortLabelBelow;
  const buttons = [isSmall ? "deny_dont_ask_short" : "deny_dont_ask", "deny", "allow"].map(text);
  container.dialogs.confirm(consent.getMessage(service) ?? "", answered, text("permission_access"), buttons);
}

async function flushLog(): Promise<string> {
  const path = `${container.files.dataFolder}consentValues.txt`;
  // Taken out at once, so that a second call can't write the same records again.
  const records = logBuffer;
  logBuffer = "";
  try {
    await container.files.append(path, records);
  } catch (error) {
    logBuffer = records + logBuffer;
    throw error;
  }
  return container.files.readText(path);
}

function withTexts(step: () => void): void {
  if (bundle) step();
  else waiting.push(step);
}

function text(key: string): string {
  return bundle?.get(key) ?? key;
}

function preferenceKey(service: string): string {
  return `${service}PermissionGranted`;
}

function logError(error: unknown): void {
  console.log(`Error during vek.Consent plugin init: ${error}`);
}

declare global {
  interface Vek {
    Consent: typeof consent;
  }
}

vek.Consent = consent;

export default consent;
