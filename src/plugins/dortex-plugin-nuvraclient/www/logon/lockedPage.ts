// While the vault is locked the page lies behind the curtain, and only the user who has left it gets it back.
import type { DeviceUser, LogonState, MultiUserInfo } from "../../../../container/logon/records";
import { listen } from "../../../common/notices";
import { client } from "../client";
import log, { describe } from "../log";
import { isLocalPage } from "../platform";

/** The device's users as they were when the logon first asked who is there. */
let usersAtLock: Partial<MultiUserInfo> | undefined;
let hasChangedHands = false;

/** The page holds what another user has left in it, and stays covered to its end. */
export const isPageOfOtherUser = (): boolean => hasChangedHands;

/** Of several users, the one who has left the page locked. */
export const formerUser = (): DeviceUser | undefined =>
  usersAtLock?.userList?.find(({ deviceUserId }) => String(deviceUserId) === String(usersAtLock?.currentUser));

/** Runs before the page's first paint, long before the logon does. */
export function guardPage(): void {
  if (!isLocalPage()) container.curtain.draw();
  listen("resume", onResume);
}

export function coverForLogon(users: MultiUserInfo | undefined): void {
  usersAtLock ??= { ...users };
  container.curtain.draw();
}

/** Answers true when the page is left instead: what it has asked of one user's vault must not reach the next one's. */
export function onVaultOpen({ multiUser }: LogonState): boolean {
  const user = String(multiUser?.currentUser ?? "");
  const before = usersAtLock;
  usersAtLock = undefined;
  if (before && String(before.currentUser ?? "") !== user && !container.isStartPage()) {
    hasChangedHands = true;
    // A new user's registration has to end in this page first.
    if (before.userList?.some(({ deviceUserId }) => String(deviceUserId) === user)) {
      loadStartPage();
      return true;
    }
  }
  if (!hasChangedHands) container.curtain.lift();
  return false;
}

export function loadStartPage(): void {
  vek.logon.Core.loadStartPage(null, (error) => log.error(`Failed to load the start page: ${describe(error)}`));
}

function onResume(): void {
  if (!client.context.korvRegContext || usersAtLock) return;
  container.curtain.draw();
  // No logon follows a resume where the vault is gone.
  vek.logon.Core.getState(({ hasSecureStore }) => hasSecureStore || loadStartPage(), loadStartPage);
}
