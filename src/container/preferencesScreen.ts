import { type ScreenDefinition, SettingsScreen } from "./ui/SettingsScreen";

type Failure = ((error: unknown) => void) | null;

let configured: ScreenDefinition | undefined;

/** The settings screen that edits the preferences. */
export const preferencesScreen = {
  configurePreferencesScreen(definition: ScreenDefinition, success?: (() => void) | null, _failure?: Failure): void {
    configured = structuredClone(definition);
    queueMicrotask(() => success?.());
  },

  /** `report` is called for every stored change, for every button that asks for it, and when the screen closes. */
  showPreferencesScreen(report: (result: string) => void, failure?: Failure, definition = configured): void {
    if (definition) new SettingsScreen(definition, report).open().catch(failure ?? reportError);
    else queueMicrotask(() => failure?.("No screen has been configured"));
  },
};

declare global {
  interface Vek {
    AppPreferences: typeof import("./preferences").preferences & typeof preferencesScreen;
  }
}
