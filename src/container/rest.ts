// What no first screen needs of the container. The services of an adapter, which may have come before, stay.
import { atPageEnd } from "./departure";
import { addServices } from "./exec";
import { files } from "./files";
import { sealAtOnce } from "./logon/sealAtOnce";
import { canKeepUnfinished, keepUnfinished } from "./logon/unfinishedWrites";
import { AppUpdate } from "./platform/AppUpdate";
import { barcodeScanner } from "./platform/barcodeScanner";
import { Contact, contacts } from "./platform/contacts";
import { orientation, printer } from "./platform/display";
import { preferencesScreen } from "./preferencesScreen";
import { attachmentHandler } from "./services/attachmentHandler";
import { authProxy } from "./services/authProxy";
import { cacheManager } from "./services/cacheManager";
import { calendar } from "./services/calendar";
import { encryptedStorage } from "./services/encryptedStorage";
import { online } from "./services/online";
import { push } from "./services/push";
import { settingsExchange } from "./services/settingsExchange";
import { toolbar } from "./services/toolbar";
import { usage } from "./services/usage";
import { voiceRecording } from "./services/voiceRecording";

addServices({
  AttachmentHandler: attachmentHandler,
  AuthProxy: authProxy,
  CacheManager: cacheManager,
  Calendar: calendar,
  EncryptedStorage: encryptedStorage,
  KorvPushPlugin: push,
  KorvSettingsExchangePlugin: settingsExchange,
  Online: online,
  toolbar,
  Usage: usage,
  VoiceRecording: voiceRecording,
});

atPageEnd(() => keepUnfinished(sealAtOnce));
addEventListener("beforeunload", (event) => {
  // The browser asks the user, and meanwhile the writes go on.
  if (!canKeepUnfinished()) event.preventDefault();
});

const deviceServices = { barcodeScanner, files, orientation, printer };

export type DeviceServices = typeof deviceServices;

Object.assign(container, { ...deviceServices, ...container });
Object.assign(vek.AppPreferences, { ...preferencesScreen, ...vek.AppPreferences });
vek.AppUpdate ??= new AppUpdate();
Object.defineProperty(navigator, "contacts", { value: contacts, configurable: true, writable: true });
Object.assign(globalThis, { Contact });
