import BusyDialog from "vek/m/BusyDialog";
import type Page from "vek/m/Page";
import type { ScreenData } from "../../../plugins/dortex-plugin-logon/www/common/modules/screens/types";
import { triggerEventForJsView } from "./events";

/** What the page's parts share with each other, and with the scripts and views of an app. */
interface PageObject {
  triggerEventForJsView: typeof triggerEventForJsView;
  log(message: string): void;
  /** Made when it is first read: a start's first screen would have to wait for all that a dialog needs. */
  busy: BusyDialog;
  page: Page;
  /** The record of the view on show. */
  context: ScreenData;
  heightWithoutKeyboard?: number | null;
  /** Installed by the screens that ask for the passcode, to show at its field that it is wrong. */
  setErrorText?(key: string, complaint: string): void;
}

const shared = globalThis as { iab?: Partial<PageObject>; idIterator?: number };

shared.iab ??= { triggerEventForJsView };
shared.iab.log ??= () => {};

export const iab = shared.iab as PageObject;

if (!iab.busy) {
  const define = (property: PropertyDescriptor) =>
    Object.defineProperty(iab, "busy", { ...property, configurable: true, enumerable: true });
  const set = (value: BusyDialog) => define({ value, writable: true });
  define({ get: () => set(new BusyDialog("busy_indicator")).busy, set });
}

/** The dialog `busy`, if there was a need for it yet. */
export const busyDialog = (): BusyDialog | undefined => Object.getOwnPropertyDescriptor(iab, "busy")?.value;

/** For controls of which the page can hold more than one in its life. */
export function nextId(prefix: string): string {
  shared.idIterator ??= 1;
  return `${prefix}${shared.idIterator++}`;
}
