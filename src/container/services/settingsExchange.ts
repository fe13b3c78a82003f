import { openVault } from "../logon/lock";
import type { LogonContext } from "../logon/records";
import { run } from "../run";
import { Refusal, type Service } from "../Service";

const PIXELS_PER_INCH = matchMedia("(pointer: coarse)").matches ? 160 : 96;

/** By open vault. It holds a password, so it stays in this page, and goes when the vault is locked. */
const connections = new WeakMap<object, LogonContext>();
const WITHOUT_VAULT = {};
/** Pages of other origins never get this container's bridge, whether they are listed or not. */
const withoutBridge = new Set<string>();
/** How to bring back each global name that the server's feature policy has taken away. */
const disabled = new Map<string, () => void>();

export const settingsExchange: Service<"KorvSettingsExchangePlugin"> = {
  actions: {
    getConnectionInfo() {
      const information = connections.get(openVault() ?? WITHOUT_VAULT);
      if (!information) throw new Refusal("No connection information");
      return information;
    },
    setConnectionInfo(information) {
      connections.set(openVault() ?? WITHOUT_VAULT, information);
    },
    setNuvraURL(url) {
      if (typeof url === "string") run.launchpadUrl = url;
    },
    setWhiteList(url) {
      if (typeof url !== "string") throw new Refusal("The address is missing");
      withoutBridge.add(url);
    },
    getWhiteList: () => [...withoutBridge],
    invalidateModuleList(modules) {
      enable([...disabled.keys()]);
      disable(namesIn(modules));
    },
    invalidatePlugins: (modules) => disable(namesIn(modules)),
    validatePlugins: (modules) => enable(namesIn(modules)),
    getScreenSize: () => Math.hypot(screen.width, screen.height) / PIXELS_PER_INCH,
    enableDataLink: () => detectLinks("yes"),
    disableDataLink: () => detectLinks("no"),
  },
};

/** Reads both forms of a module list: lists of names by plugin, and on Windows the policy's own entries. */
function namesIn(modules: unknown): string[] {
  const list = typeof modules === "string" ? JSON.parse(modules) : modules;
  const texts = Array.isArray(list) ? list.map((entry) => entry.JSModule ?? "") : Object.values(list ?? {}).flat();
  return texts.flatMap((text) => String(text).split(",")).filter(Boolean);
}

/** A module goes by its published name, such as "vek.VoiceRecording" or "navigator.contacts". */
function disable(names: string[]): void {
  for (const name of names) {
    const path = name.split(".");
    const member = path.pop() as string;
    const holder = path.reduce((value, key) => value && Reflect.get(value, key), globalThis as object | undefined);
    if (!holder || disabled.has(name) || !(member in Object(holder))) continue;
    const before = Object.getOwnPropertyDescriptor(holder, member);
    Reflect.defineProperty(holder, member, { value: undefined, configurable: true, writable: true });
    disabled.set(name, () =>
      before ? Reflect.defineProperty(holder, member, before) : Reflect.deleteProperty(holder, member),
    );
  }
}

function enable(names: string[]): void {
  for (const name of names) {
    disabled.get(name)?.();
    disabled.delete(name);
  }
}

function detectLinks(answer: "yes" | "no"): void {
  const name = "format-detection";
  const meta = document.querySelector<HTMLMetaElement>(`meta[name="${name}"]`) ?? document.createElement("meta");
  document.head.append(
    Object.assign(meta, { name, content: `telephone=${answer}, date=${answer}, address=${answer}` }),
  );
}
