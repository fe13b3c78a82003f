// Whether a vault is open. Its secret is in the run's memory only, and leaves it after the time in the background.
import { isOwnPage } from "../addresses";
import { run } from "../run";
import claimTab from "./claimTab";

let timer: number | undefined;
/** The vault that was last open in this page. */
let latest: string | undefined;
/** The vault of whoever has worked in the page, and no longer has the device. The apps go on until the page has gone. */
let forsaken: string | undefined;

export function openVault(): typeof run.openVault {
  const seconds = run.openVault?.lockTimeout;
  const away = run.pausedAt === undefined ? 0 : Date.now() - run.pausedAt;
  // A clock that has been set back hides how long it was.
  if (seconds && (away < 0 || away >= seconds * 1000)) lock();
  return run.openVault;
}

/** For work that has to wait: the answer tells later whether the vault that was open is another user's by now. */
export function watchHands(): () => boolean {
  const before = openVault()?.id ?? latest;
  return () => {
    const now = openVault()?.id;
    return Boolean(forsaken || (before && now && before !== now));
  };
}

/** The one that the page's apps may write to. */
export const vaultOfApps = (): typeof run.openVault => (forsaken ? undefined : openVault());

/** Comes before a user's vault opens: in a launchpad's page that somebody else has left it isn't for the apps. */
export function passTo(id: string): void {
  const before = openVault()?.id ?? latest;
  if (before !== id && !isOwnPage(location.href)) forsaken ??= before;
  // The other one's unlock has failed after all, as on a full device.
  if (forsaken === id) forsaken = undefined;
}

export function keepOpen(id: string, secret: string, lockTimeout: number): void {
  claimTab(id);
  run.openVault = { id, secret, lockTimeout };
  if (document.hidden) run.pausedAt = Date.now();
  else run.pausedAt = undefined;
}

/** Another window may have been told of another time than the one from the unlock. */
export function followTimeout(id: string, lockTimeout: number): void {
  if (run.openVault?.id === id) run.openVault.lockTimeout = lockTimeout;
}

export function lock(): void {
  latest = run.openVault?.id ?? latest;
  run.openVault = undefined;
}

export function enterBackground(): void {
  run.pausedAt ??= Date.now();
  clearTimeout(timer);
  // Timers may sleep with the device, so the clock decides; this one only drops the secret early.
  timer = setTimeout(openVault, (run.openVault?.lockTimeout ?? 0) * 1000);
}

export function leaveBackground(): void {
  openVault();
  // The news of a return comes after the unlock, when the app may have left again.
  if (!document.hidden) run.pausedAt = undefined;
}
