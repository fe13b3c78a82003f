import BusyDialog from "vek/m/BusyDialog";
import type Page from "vek/m/Page";
import type { ScreenData } from "../../../plugins/dortex-plugin-logon/www/common/modules/screens/types";
import { triggerEventForJsView } from "./events";

/** What the page's parts share with each other, and with the scripts and views of an app. */
interface PageObject {
  triggerEventForJsView: typeof triggerEventForJsView;
  log(message: string): void;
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
shared.iab.busy ??= new BusyDialog("busy_indicator");

export const iab = shared.iab as PageObject;

/** For controls of which the page can hold more than one in its life. */
export function nextId(prefix: string): string {
  shared.idIterator ??= 1;
  return `${prefix}${shared.idIterator++}`;
}
