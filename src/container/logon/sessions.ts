// The sessions that servers keep with this browser. All tabs share them, and of several device users they are one's.
import { Table } from "../database";
import { announceSignOut, clearCookies } from "./removal";

const KEY = "sessionOwner";
/** The id of the user's vault. On a device with one user nobody is named. */
const owners = new Table<string>("app");

export const haveOwner = async (): Promise<boolean> => Boolean(await owners.get(KEY));

/** Ends them, unless they are known to be those of yet another vault. */
export async function endSessionsOf(...vaultIds: (string | undefined)[]): Promise<void> {
  const owner = await owners.get(KEY);
  if (!owner || vaultIds.includes(owner)) await endSessions();
}

export async function endSessions(): Promise<void> {
  const owner = await owners.get(KEY);
  await clearCookies();
  if (!owner) return;
  await owners.delete(KEY);
  // What other tabs still show would go on under the next user's.
  announceSignOut();
}

/** The next user must not inherit those of the one before. */
export async function takeSessions(vaultId: string): Promise<void> {
  if ((await owners.get(KEY)) === vaultId) return;
  await endSessions();
  await owners.put(KEY, vaultId);
}

/** The user has signed on before there was a vault. Since then somebody else may have done so, in another window. */
export async function keepSessions(vaultId: string): Promise<void> {
  if (await haveOwner()) await endSessions();
  await owners.put(KEY, vaultId);
}
