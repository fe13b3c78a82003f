import { type AppConfig, builtInConfig } from "./appConfig";
import { adoptAddress, adoptChanges } from "./companyChanges";

/** Brings a saved configuration in step with the built-in one. Answers whether it has to be stored again. */
export function adaptSavedConfig(saved: AppConfig): boolean {
  if (saved.copyrightMsg !== undefined) {
    const lines = toList(saved.copyrightMsg);
    if (lines) saved.copyrightMsg = lines;
    else console.log("Property copyrightMsg not a valid JSON string");
  }
  if (saved.auth) saved.auth = toList(saved.auth) as AppConfig["auth"];
  const builtIn = builtInConfig();
  const steps = [adoptCertificate, adoptPolicies, adoptAddress, adoptChanges];
  return builtIn ? steps.map((adopt) => adopt(saved, builtIn)).includes(true) : false;
}

function adoptCertificate(saved: AppConfig, { certificate }: AppConfig): boolean {
  if (!saved.certificate || Object(saved.certificate).id || !Object(certificate).id) return false;
  saved.certificate = certificate;
  console.log("Certificate provider config was updated.");
  return true;
}

function adoptPolicies(saved: AppConfig, { privacyPolicies }: AppConfig): boolean {
  const isList = Array.isArray(privacyPolicies);
  if (privacyPolicies && !isList) console.log("AppConfig privacyPolicies not a valid array");
  const stored = toList(saved.privacyPolicies ?? []);
  if (!stored) console.log("Stored privacyPolicies was neither an Array nor a valid stringified JSON Array");
  const current = isList ? privacyPolicies.map(toPolicy) : [];
  if (outline(current) === outline((stored ?? []).map(toPolicy))) return false;
  saved.privacyPolicies = current;
  console.log("Privacy Policy config was updated.");
  return true;
}

function toPolicy(record: unknown): object {
  const { id, label, url, lastUpdated } = Object(record);
  return { id, label, url, lastUpdated };
}

const outline = (policies: object[]) =>
  JSON.stringify(policies, (_, value) => (typeof value === "number" ? String(value) : value));

/** Android's store gives a list back as JSON text. */
function toList(value: unknown): unknown[] | undefined {
  try {
    const list = typeof value === "string" ? JSON.parse(value) : value;
    return Array.isArray(list) ? list : undefined;
  } catch {
    return undefined;
  }
}
