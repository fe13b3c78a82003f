import { isAndroidDevice, isWindowsDevice } from "../../common/platform";
import type { AppConfig } from "./configuration/appConfig";
import log from "./log";

export const systemVersion = (): number => Number.parseFloat(device.version);

export const hasPlugin = (id: string): boolean => Boolean(container.plugins[id]);

/** From version 6 on, Android asks for permissions itself. */
export const needsConsentGate = (): boolean =>
  hasPlugin("dortex-plugin-consent") && isAndroidDevice() && systemVersion() < 6;

export const isLocalPage = (): boolean => container.isOwnPage(location.href);

export function isToolbarSupported(): boolean {
  if (!vek.Toolbar) console.log("Toolbar is not supported");
  return Boolean(vek.Toolbar);
}

export function isUsageSupported(): boolean {
  if (!vek.Usage) console.log("Usage is not supported");
  return Boolean(vek.Usage);
}

interface WindowsHost {
  fireEvent(name: string, data?: object): void;
  VEK: { Logon: { LogonCore: { getContext(success: (json: string) => void, error: (error: unknown) => void): void } } };
}

/** What the host page of the Windows app adds to the global object. */
export const windowsHost = globalThis as unknown as WindowsHost;

/** The host resets the web view's cookies and reloads the app. */
export function resetWindowsApp(): void {
  if (!isWindowsDevice()) return;
  windowsHost.fireEvent("resetSettings");
  log.debug("Reload application", "ResetSettings");
}

export function navigateWindowsHost(target: object, { usebrowserinstead, skipheadrequest }: AppConfig): void {
  windowsHost.fireEvent("nuvraurl_initial_set", {
    ...target,
    ...(usebrowserinstead === true && { usebrowserinstead }),
    ...(skipheadrequest === true && { skipheadrequest }),
  });
}
