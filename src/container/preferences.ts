import { Table } from "./database";

type Failure = ((error: unknown) => void) | null;
type Done = (() => void) | null;

const preferenceTable = new Table<unknown>("preferences");

/** Named values that outlive the app's run. */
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
};
