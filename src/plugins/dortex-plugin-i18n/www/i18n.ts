import loadBundle, { getUserLocale } from "./loadBundle";
import type MessageBundle from "./MessageBundle";
import type { BundleOptions } from "./MessageBundle";

const i18n = {
  /** Loads a bundle. The callback always gets one: texts that can't be had or read are missing from it. */
  load(options: BundleOptions, callback?: (bundle: MessageBundle) => void): void {
    loadBundle(options, getUserLocale(), callback);
  },
};

declare global {
  interface ContainerModules {
    "dortex-plugin-i18n.i18n": typeof i18n;
  }
}

export default i18n;
