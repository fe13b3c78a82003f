import { newId } from "../bytes";
import type { CoreAnswer } from "../calls";
import { type AppRun, run } from "../run";
import { coreError, serviceError, VaultError } from "./errors";
import { lock } from "./lock";
import { type Policy, readPolicy } from "./policy";
import { Registration } from "./Registration";
import type { LogonContext, LogonState, MultiUserInfo } from "./records";
import { Vault } from "./Vault";

/** The user id that stands for the vault of the time before the device had several users. */
const MIGRATION = "migration";

/** Where the app stands between its first start and an open vault, and whose vault that is. */
export class LogonSession {
  wantsCertificate = false;
  hubSkipped = false;
  /** Known to the server, but not yet kept in a vault. */
  private pending?: { registration: Registration; policy: Policy };
  private configuredPolicy = readPolicy(null);

  get app(): NonNullable<AppRun["app"]> {
    if (!run.app) throw serviceError(2, "The logon core is not initialized");
    return run.app;
  }

  start(appId: string, vaultOnly: boolean, policy: unknown, context: unknown): void {
    if (!appId) throw serviceError(3, "The application id is missing");
    const { multiUser, policyContext } = (context ?? {}) as { multiUser?: boolean; policyContext?: object };
    if (run.app?.id !== appId) this.signOut();
    this.configuredPolicy = readPolicy(policy ?? policyContext);
    run.app = { id: appId, vaultOnly, multiUser: Boolean(multiUser) && !vaultOnly };
  }

  signOut(): void {
    lock();
    run.userId = this.pending = undefined;
  }

  setPending(registration: Registration | undefined, serverPolicy?: object): void {
    this.pending = registration && { registration, policy: readPolicy(serverPolicy ?? this.configuredPolicy) };
  }

  async createVault(passcode: string | null, policy: unknown): Promise<void> {
    await this.create(passcode, readPolicy(policy ?? this.configuredPolicy), "", {});
  }

  async persistRegistration(passcode: string | null, displayName?: string): Promise<void> {
    if (!this.pending) throw (await Vault.current()) ? new VaultError("exists") : coreError(11, "Not registered");
    const { registration, policy } = this.pending;
    const { context, connectionId } = registration.data;
    await this.create(passcode, policy, displayName || context.user || connectionId, {
      registration: registration.data,
    });
    this.pending = undefined;
  }

  /** The vault of a device user; without one, that of the active user. */
  async vaultOf(userId?: string | null): Promise<Vault> {
    const { id, multiUser } = this.app;
    const wanted = userId === MIGRATION ? "" : userId;
    const vault =
      multiUser && wanted != null
        ? (await Vault.allOf(id)).find(({ header }) => header.userId === wanted)
        : await Vault.current();
    if (!vault) throw new VaultError("missing");
    return vault;
  }

  /** Makes the owner of a vault that has just been opened the active user. */
  async activate(vault: Vault): Promise<void> {
    if (!this.app.multiUser) return;
    if (!vault.header.userId) await vault.save({ userId: newId() });
    run.userId = vault.header.userId;
  }

  async policy(): Promise<Policy> {
    return (await Vault.current())?.header.policy ?? this.pending?.policy ?? this.configuredPolicy;
  }

  async answer(): Promise<CoreAnswer> {
    return { state: await this.state(), context: await this.context() };
  }

  async state(): Promise<LogonState> {
    const { id, multiUser } = this.app;
    const vault = await Vault.current();
    return {
      status: vault ? "fullRegistered" : this.pending ? "registered" : "new",
      secureStoreOpen: vault?.isOpen ?? false,
      hasSecureStore: Boolean(vault),
      defaultPasscodeUsed: vault?.usesDefaultPasscode ?? false,
      defaultPasscodeAllowed: (await this.policy()).defaultAllowed,
      stateTobrel: this.hubSkipped ? "skipped" : "notAvailable",
      stateBrennic: "initializationNotStarted",
      isBrennicCredentialsProvided: false,
      applicationId: id,
      ...(multiUser && { multiUser: await this.users() }),
    };
  }

  async users(): Promise<MultiUserInfo> {
    const vaults = await Vault.allOf(this.app.id);
    const owned = vaults.filter(({ header }) => header.userId).sort((a, b) => b.header.openedAt - a.header.openedAt);
    return {
      userList: owned.map(({ header, usesDefaultPasscode }) => ({
        deviceUserId: header.userId,
        displayName: header.displayName,
        usingDefaultPasscode: usesDefaultPasscode,
      })),
      currentUser: (await Vault.current())?.header.userId ?? "",
      lastLoginUser: owned[0]?.header.userId ?? "",
      shouldMigrateToMultiUserMode: this.app.multiUser && owned.length < vaults.length,
    };
  }

  private async context(): Promise<LogonContext> {
    const vault = await Vault.current();
    const registration = (await Registration.of(vault)) ?? this.pending?.registration;
    const policyContext = { ...(await this.policy()), alwaysOn: false, alwaysOff: false, defaultOn: false };
    return {
      ...(!this.app.vaultOnly && { registrationContext: { ...registration?.data.context } }),
      ...(registration && {
        applicationEndpointURL: registration.endpointUrl,
        applicationConnectionId: registration.data.connectionId,
      }),
      ...((!vault || vault.isOpen) && { policyContext }),
      brennicRegistration: this.wantsCertificate ? "certificate" : "manual",
      registrationReadOnly: false,
      policyReadOnly: false,
      credentialsByTobrel: false,
    };
  }

  private async create(passcode: string | null, policy: Policy, displayName: string, content: object): Promise<void> {
    const { id, multiUser } = this.app;
    if (await Vault.current()) throw new VaultError("exists");
    const owner = { appId: id, userId: multiUser ? newId() : "", displayName };
    await this.activate(await Vault.create(owner, passcode, policy, content));
  }
}
