import { Table } from "./database";
import { type ScreenDefinition, SettingsScreen } from "./ui/SettingsScreen";

type Failure = ((error: unknown) => void) | null;
type Done = (() => void) | null;

export const preferenceTable = new Table<unknown>("preferences");

let configured: ScreenDefinition | undefined;

/** Named values that outlive the app's run, and the settings screen that edits them. */
export const preferences = {
  /** Answers null for a key without value. */
  getPreferenceValue<Value = unknown>(key: string, success: (value: Value | null) => void, failure?: Failure): void {
    preferenceTable.get(key).then((value) => success((value ?? null) as Value | null), failure ?? reportError);
  },

  /** Leaves out the keys without value, and fails when none has one. */
  getPreferenceValues(keys: string[], success: (values: Record<string, unknown>) => void, failure?: Failure): void {
    preferenceTable.entries().then((entries) => {
      const found = entries.filter(([key, value]) => value != null && keys.includes(key));
      if (found.length) success(Object.fromEntries(found));
      else failure?.("None of the keys has a value");
    }, failure ?? reportError);
  },

  setPreferenceValue(key: string, value: unknown, success?: Done, failure?: Failure): void {
    preferences.setPreferenceValues({ [key]: value }, success, failure);
  },

  setPreferenceValues(values: object, success?: Done, failure?: Failure): void {
    const entries = Object.entries(JSON.parse(JSON.stringify(values)));
    preferenceTable.putAll(entries).then(() => success?.(), failure ?? reportError);
  },

  configurePreferencesScreen(definition: ScreenDefinition, success?: Done, _failure?: Failure): void {
    configured = structuredClone(definition);
    queueMicrotask(() => success?.());
  },

  /** `report` is called for every stored change, for every button that asks for it, and when the screen closes. */
  showPreferencesScreen(report: (result: string) => void, failure?: Failure, definition = configured): void {
    if (definition) new SettingsScreen(definition, preferenceTable, report).open().catch(failure ?? reportError);
    else queueMicrotask(() => failure?.("No screen has been configured"));
  },
};

declare global {
  interface Vek {
    AppPreferences: typeof preferences;
  }
}
