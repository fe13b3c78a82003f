// Puts the consent check in front of the operations of the device's services.
import type { Exec, UncheckedExec } from "../../../container/calls";

export interface Refusal {
  code: number;
  message: string;
}

export interface GatedCall {
  service: string;
  /** On a screen whose width or height is less than this, the prompt's first button gets its short label. */
  shortLabelBelow: number;
  proceed(): void;
  /** The error callback of the operation's caller. */
  fail?: ((refusal: Refusal) => void) | null;
}

export type Gate = (call: GatedCall) => void;

type Operations = Record<string, (...args: unknown[]) => unknown>;

const BRIDGE_THRESHOLD = 380;
const SERVICE_THRESHOLD = 740;

/** Every native call passes here; those of a monitored service are checked. */
export function gateBridge(gate: Gate): void {
  const exec = container.exec as UncheckedExec;
  const gated: UncheckedExec = (...args) =>
    gate({ service: args[2], shortLabelBelow: BRIDGE_THRESHOLD, proceed: () => exec(...args), fail: args[1] });
  container.exec = gated as Exec;
}

export function gateContacts(gate: Gate): void {
  const contacts = Reflect.get(navigator, "contacts");
  wrap(gate, "Contacts", contacts, "find", 2);
  wrap(gate, "Contacts", contacts, "pickContact", 1);
  wrap(gate, "Contacts", Reflect.get(globalThis, "Contact").prototype, "save", 1);
}

/** A watch starts only after the check, so its caller gets an id of ours. Clearing a watch needs no consent. */
export function gateGeolocation(gate: Gate): void {
  const { geolocation } = navigator;
  const watchPosition = geolocation.watchPosition.bind(geolocation);
  const clearWatch = geolocation.clearWatch.bind(geolocation);
  /** The service's id for each of ours; null while the check runs. Ours are negative, and so unlike the service's. */
  const watches = new Map<number, number | null>();
  let lastId = 0;

  wrap(gate, "Location", geolocation, "getCurrentPosition", 1);

  geolocation.watchPosition = (...args) => {
    const id = --lastId;
    watches.set(id, null);
    const proceed = () => watches.has(id) && watches.set(id, watchPosition(...args));
    gate({ service: "Location", shortLabelBelow: SERVICE_THRESHOLD, proceed, fail: args[1] as GatedCall["fail"] });
    return id;
  };

  geolocation.clearWatch = (id) => {
    const serviceId = watches.has(id) ? watches.get(id) : id;
    watches.delete(id);
    if (serviceId != null) clearWatch(serviceId);
  };
}

function wrap(gate: Gate, service: string, owner: object, name: string, errorPosition: number): void {
  const operations = owner as Operations;
  const operation = operations[name];
  operations[name] = function (...args) {
    const fail = args[errorPosition] as GatedCall["fail"];
    gate({ service, shortLabelBelow: SERVICE_THRESHOLD, proceed: () => operation.apply(this, args), fail });
  };
}
