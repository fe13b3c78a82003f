// For the type checker only: what the page may ask of the native side, and what a stand-in may answer.
import type { Actions } from "../../src/container/Service";
import { callCore } from "../../src/plugins/dortex-plugin-logon/www/common/modules/nativeCore";

container.exec(
  (level) => level.toLowerCase(),
  (text) => text.trim(),
  "Logging",
  "getLogLevel",
);
container.exec(null, ({ statusCode }) => statusCode.toFixed(), "Logging", "uploadLog", [{}]);
callCore(
  ({ state }) => state.secureStoreOpen,
  ({ errorCode }) => errorCode.trim(),
  "unlockSecureStore",
  [null],
);

// @ts-expect-error: no such service
container.exec(null, null, "Loging", "getLogLevel", []);
// @ts-expect-error: an action of another service
container.exec(null, null, "Logging", "getState", []);
// @ts-expect-error: any text is no action
container.exec(null, null, "Logging", location.hash, []);
// @ts-expect-error: no such action
callCore(null, null, "unlock", [null]);
// @ts-expect-error: wrong arguments
callCore(null, null, "unlockSecureStore", [42, {}, "x"]);
// @ts-expect-error: an argument of the wrong type
container.exec(null, null, "toolbar", "setEnabled", ["true"]);
// @ts-expect-error: the arguments are missing
callCore(null, null, "unlockSecureStore");
// @ts-expect-error: the result is no text
callCore((isRegistered: string) => isRegistered, null, "isRegistered", ["app"]);
// @ts-expect-error: the state has no such member
callCore((state) => state.isOpen, null, "getState");
// @ts-expect-error: nothing may be stored under the key
callCore((json) => json.length, null, "getSecureStoreObject", ["key"]);
// @ts-expect-error: this service fails with a number
container.exec(null, (text: string) => text, "EncryptedStorage", "clear", ["store", null]);

export const standIn: Partial<Actions<"ZundLogonCorePluginJS">> = {
  getTimeout: async () => 300,
  // @ts-expect-error: not a whole state
  getState: () => ({ status: "new" }),
  // @ts-expect-error: a passcode is no number
  unlockSecureStore: (passcode: number) => Promise.reject(passcode),
};
