import type { Exec, Listener, NativeCalls, UncheckedExec } from "./calls";
import { type Caller, KEEP_OPEN, Refusal, type Service, UnknownAction } from "./Service";
import { attachmentHandler } from "./services/attachmentHandler";
import { authProxy } from "./services/authProxy";
import { cacheManager } from "./services/cacheManager";
import { calendar } from "./services/calendar";
import { encryptedStorage } from "./services/encryptedStorage";
import { i18n } from "./services/i18n";
import { logging } from "./services/logging";
import { logonCore } from "./services/logonCore";
import { online } from "./services/online";
import { push } from "./services/push";
import { settingsExchange } from "./services/settingsExchange";
import { toolbar } from "./services/toolbar";
import { usage } from "./services/usage";
import { voiceRecording } from "./services/voiceRecording";

const SERVICES: { [Name in keyof NativeCalls]: Service<Name> } = {
  AttachmentHandler: attachmentHandler,
  AuthProxy: authProxy,
  CacheManager: cacheManager,
  Calendar: calendar,
  EncryptedStorage: encryptedStorage,
  i18n,
  KorvPushPlugin: push,
  KorvSettingsExchangePlugin: settingsExchange,
  Logging: logging,
  Online: online,
  toolbar,
  Usage: usage,
  VoiceRecording: voiceRecording,
  ZundLogonCorePluginJS: logonCore,
};

/** The one entry of native calls. The answer never comes before the call has returned. */
export const exec = dispatch as Exec;

function dispatch(...[success, failure, service, action, args]: Parameters<UncheckedExec>): void {
  const caller = { send: later(success), fail: later(failure) };
  const target = own(SERVICES, service) as Service<keyof NativeCalls> | undefined;
  if (!target) {
    caller.fail(`No native service '${service}'`);
    return;
  }
  perform(target.actions, action, args, caller).then(
    (result) => result === KEEP_OPEN || caller.send(result),
    (error) => caller.fail(error instanceof Refusal ? error.reason : (target.describe?.(error) ?? error.message)),
  );
}

async function perform(actions: object, name: string, args: unknown, caller: Caller<unknown>): Promise<unknown> {
  const action = own(actions, name);
  if (typeof action !== "function") throw new UnknownAction(`No action '${name}'`);
  // As over a real bridge, the native side gets copies of the arguments, and only of what JSON can carry.
  return action.apply(caller, JSON.parse(JSON.stringify(args ?? [])));
}

const later = (callback: Listener<unknown>) => (value: unknown) => queueMicrotask(() => callback?.(value));

const own = (record: object, key: string): unknown => Object.getOwnPropertyDescriptor(record, key)?.value;
