import type { Bytes } from "../bytes";
import { newId } from "../bytes";
import {
  type Derivation,
  deviceKey,
  keyFromPasscode,
  keyFromSecret,
  newDerivation,
  newSecret,
  seal,
  unseal,
  WrongKey,
} from "../cipher";
import { Table } from "../database";
import { removeFromLog } from "../log";
import { run } from "../run";
import { withLock } from "../withLock";
import { VaultError } from "./errors";
import { followTimeout, keepOpen, leaveBackground, lock, openVault, passTo } from "./lock";
import { findViolation, type Policy } from "./policy";
import { announceRemoval } from "./removal";
import { endSessionsOf } from "./sessions";
import { forgetWrites } from "./unfinishedWrites";

const DAY = 24 * 60 * 60 * 1000;

export interface Owner {
  appId: string;
  /** Empty on a device with one user. */
  userId: string;
  displayName: string;
}

/** The vault's secret under the passcode; without a derivation, under the device's key (the "default passcode"). */
interface Protection {
  derivation?: Derivation;
  sealedSecret: Bytes;
  passcodeSetAt: number;
}

/** What can be read while the vault is locked. */
interface Header extends Owner, Protection {
  id: string;
  policy: Policy;
  failedAttempts: number;
  openedAt: number;
  /** Its user has signed out since: the saved login forms go when it is next read. */
  forgetsForms?: boolean;
}

const headers = new Table<Header>("vaults");
const sections = new Table<Bytes>("sections");

/** Runs work on vaults in the order of asking, one at a time across all tabs. */
export const exclusively = <Result>(work: () => Result | Promise<Result>) => withLock("container-vaults", work);

/** Named sections of data, encrypted under a random secret that only the passcode gives away. */
export class Vault {
  private constructor(readonly header: Header) {}

  static async allOf(appId: string): Promise<Vault[]> {
    const own = (await headers.values()).filter((header) => header.appId === appId);
    for (const { id, policy } of own) followTimeout(id, policy.lockTimeout);
    return own.map((header) => new Vault(header));
  }

  static ids(): Promise<string[]> {
    return headers.keys();
  }

  /** The vault of the running app's active user. */
  static async current(): Promise<Vault | undefined> {
    if (!run.app) return;
    const userId = run.app.multiUser ? run.userId : "";
    return (await Vault.allOf(run.app.id)).find(({ header }) => header.userId === userId);
  }

  /** Makes an open vault. It exists from the moment when its first content does. */
  static async create(owner: Owner, passcode: string | null, policy: Policy, content: object): Promise<Vault> {
    const secret = newSecret();
    const protection = await protect(secret, passcode, policy);
    const vault = new Vault({
      ...owner,
      ...protection,
      id: newId(),
      policy,
      failedAttempts: 0,
      openedAt: 0,
    });
    keepOpen(vault.header.id, secret, policy.lockTimeout);
    for (const [section, value] of Object.entries(content)) await vault.write(section, value);
    await vault.save({ openedAt: Date.now() });
    // Else a browser may delete it with all that the app keeps, unasked, when the disk is nearly full.
    void Promise.allSettled([navigator.storage?.persist?.()]);
    return vault;
  }

  /** The app is in the foreground again. Whoever hears of it next finds the vault locked if its time is up. */
  static async comeBack(): Promise<void> {
    openVault();
    // Another window may have been told of a shorter time.
    await Promise.allSettled([Vault.current()]);
    leaveBackground();
  }

  get isOpen(): boolean {
    return openVault()?.id === this.header.id;
  }

  get usesDefaultPasscode(): boolean {
    return !this.header.derivation;
  }

  /** A right passcode that has expired or no longer meets the policy leaves the vault locked until it is changed. */
  async unlock(passcode: string | null): Promise<void> {
    const secret = await this.reveal(passcode);
    const { policy } = this.header;
    const problem = findViolation(passcode, policy) ?? (this.hasExpired() ? "expired" : undefined);
    if (problem)
      throw new VaultError(problem, { defaultPasscodeUsed: this.usesDefaultPasscode, passcodePolicy: policy });
    await this.open(secret);
  }

  async changePasscode(old: string | null, changed: string | null): Promise<void> {
    const secret = await this.reveal(old);
    if (changed === old && this.hasExpired()) throw new VaultError("expired");
    // In one write: a change that was reported as failed must not be in force.
    await this.open(secret, await protect(secret, changed, this.header.policy));
  }

  async setPolicy(policy: Policy): Promise<void> {
    this.requireOpen().lockTimeout = policy.lockTimeout;
    // Those counted in another window may be more than the new limit allows, and would cost even the right passcode its try.
    await this.save({ policy, failedAttempts: 0 });
  }

  async read<Value>(section: string): Promise<Value | undefined> {
    const key = await keyFromSecret(this.requireOpen().secret);
    const sealed = await sections.get(this.keyOf(section));
    return sealed && unseal<Value>(key, sealed);
  }

  /** The names of those that begin like this. */
  async sectionsFrom(start: string): Promise<string[]> {
    return (await sections.keys(this.keyOf(start))).map((key) => key.slice(this.keyOf("").length));
  }

  write(section: string, value: unknown): Promise<void> {
    return this.writeAll([[section, value]]);
  }

  /** All or nothing. */
  async writeAll(entries: [section: string, value: unknown][], removed: string[] = []): Promise<void> {
    const key = await keyFromSecret(this.requireOpen().secret);
    const sealed = entries.map(
      async ([section, value]): Promise<[string, Bytes]> => [this.keyOf(section), await seal(key, value)],
    );
    await sections.putAll(
      await Promise.all(sealed),
      removed.map((section) => this.keyOf(section)),
    );
  }

  async save(changes: Partial<Header>): Promise<void> {
    await headers.put(this.header.id, Object.assign(this.header, changes));
  }

  async remove(): Promise<void> {
    if (this.isOpen) lock();
    await headers.delete(this.header.id);
    await sections.delete(...(await sections.keys(this.keyOf(""))));
    forgetWrites(this.header.id);
    const { userId } = this.header;
    if (userId) await removeFromLog((entry) => entry.userId === userId);
    announceRemoval({ appId: this.header.appId, userId });
  }

  private async open(secret: string, protection?: Protection): Promise<void> {
    await this.save({ ...protection, openedAt: Date.now() });
    passTo(this.header.id);
    keepOpen(this.header.id, secret, this.header.policy.lockTimeout);
  }

  private async reveal(passcode: string | null): Promise<string> {
    const { derivation, sealedSecret, policy, failedAttempts } = this.header;
    if (!derivation) {
      if (passcode !== null) throw new VaultError("wrongPasscode");
      return unseal(await deviceKey(), sealedSecret);
    }
    const limit = policy.retryLimit || Number.POSITIVE_INFINITY;
    // At the limit, the app has ended during the last check, which may have been that of the right one.
    if (failedAttempts > limit) return this.giveUp();
    // No passcode is empty, so this is no guess.
    if (!passcode) throw new VaultError("wrongPasscode");
    // Counted before the check: ending the app as soon as a guess turns out wrong must not win a try.
    await this.save({ failedAttempts: Math.min(failedAttempts + 1, limit) });
    try {
      const secret = await unseal<string>(await keyFromPasscode(passcode, derivation), sealedSecret);
      await this.save({ failedAttempts: 0 });
      return secret;
    } catch (error) {
      if (!(error instanceof WrongKey)) throw error;
      const attemptsLeft = limit - failedAttempts - 1;
      if (attemptsLeft <= 0) {
        await this.save({ failedAttempts: limit + 1 });
        return this.giveUp();
      }
      throw new VaultError("wrongPasscode", Number.isFinite(attemptsLeft) ? { attemptsLeft } : undefined);
    }
  }

  private async giveUp(): Promise<never> {
    // First: once the vault is gone, anyone can set a new passcode.
    await endSessionsOf(this.header.id);
    await this.remove();
    throw new VaultError("deleted");
  }

  private hasExpired(): boolean {
    const { policy, passcodeSetAt } = this.header;
    if (this.usesDefaultPasscode || !policy.expirationDays) return false;
    return Date.now() - passcodeSetAt > policy.expirationDays * DAY;
  }

  private requireOpen() {
    const open = openVault();
    if (open?.id !== this.header.id) throw new VaultError("locked");
    return open;
  }

  private keyOf(section: string): string {
    return `${this.header.id}/${section}`;
  }
}

async function protect(secret: string, passcode: string | null, policy: Policy): Promise<Protection> {
  const violation = findViolation(passcode, policy);
  if (violation) throw new VaultError(violation);
  const derivation = passcode === null ? undefined : newDerivation();
  const key = await (derivation ? keyFromPasscode(passcode as string, derivation) : deviceKey());
  return { derivation, sealedSecret: await seal(key, secret), passcodeSetAt: Date.now() };
}
