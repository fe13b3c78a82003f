import type { Exec, Listener, NativeCalls, UncheckedExec } from "./calls";
import { beforeLeaving } from "./departure";
import { type Caller, KEEP_OPEN, Refusal, type Service, UnknownAction } from "./Service";
import { secondScript } from "./secondScript";
import { i18n } from "./services/i18n";
import { logging } from "./services/logging";
import { logonCore } from "./services/logonCore";

type Services = { [Name in keyof NativeCalls]: Service<Name> };

/** Those that a first screen needs. */
const firstServices = { i18n, Logging: logging, ZundLogonCorePluginJS: logonCore };

const services: Partial<Services> = { ...firstServices };

export function addServices(others: Omit<Services, keyof typeof firstServices>): void {
  Object.assign(services, others);
}

/** What they are still storing would be lost with the page. */
const KEEPERS: string[] = ["EncryptedStorage", "ZundLogonCorePluginJS"];
const PAUSE = 10;

/** How many calls to them have not ended. */
let unfinished = 0;

beforeLeaving(() => (unfinished ? finishKeeping() : undefined));

/** One call often follows from another's answer: a value is stored once the vault has said that it is open. */
async function finishKeeping(): Promise<void> {
  for (let pauses = 0; pauses < 3; pauses++) {
    await new Promise((resolve) => setTimeout(resolve, PAUSE));
    if (unfinished) pauses = 0;
  }
}

/** The one entry of native calls. The answer never comes before the call has returned. */
export const exec = dispatch as Exec;

function dispatch(...[success, failure, service, action, args]: Parameters<UncheckedExec>): void {
  const caller = { send: later(success), fail: later(failure) };
  const target = own(services, service) as Service<keyof NativeCalls> | undefined;
  if (!target && secondScript.isMissing) {
    secondScript.fetch();
    secondScript.follow(() => dispatch(success, failure, service, action, args));
    return;
  }
  if (!target) {
    caller.fail(`No native service '${service}'`);
    return;
  }
  const isKept = KEEPERS.includes(service);
  if (isKept) unfinished++;
  const performed = perform(target.actions, action, args, caller).finally(() => isKept && unfinished--);
  performed.then(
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
