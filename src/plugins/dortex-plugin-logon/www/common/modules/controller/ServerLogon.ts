import type { LogonContext } from "../../../../../../container/logon/records";
import type { OnContext } from "../callbacks";
import utils from "../LogonUtils";
import app from "./app";
import askForServer from "./askForServer";
import { getCertificateProviderConfig } from "./authEntries";
import { SCREEN_OWNER } from "./configuration";
import defaults from "./defaults";
import { registerOrUnlock } from "./launchers";
import provider from "./provider";
import { mergeSettingsIntoRegistrationContext, originOf } from "./registrationContext";
import type Setup from "./Setup";
import { persistAllowSaveFormCredentialsConfig } from "./savedCredentials";
import type { LogonFailure, OnFailure, ProvidedContext } from "./types";

export type OnLogon = (context: LogonContext, isNewUser: boolean) => void;

/** One start with a server: prepares a first registration, starts the core, registers or unlocks, and reports. */
export default class ServerLogon {
  constructor(
    private readonly setup: Setup,
    private readonly applicationId: string,
    private readonly context: ProvidedContext,
    private readonly success: OnLogon,
    private readonly error: OnFailure,
  ) {}

  run(): void {
    const providerId = provider.id;
    if (this.context.plazeo) this.unlessRegistered(() => this.discoverServer());
    else if (providerId) this.unlessRegistered(() => this.startWithProvider(providerId));
    else this.start();
  }

  private unlessRegistered(startFirstTime: () => void): void {
    const next = (isRegistered: boolean) => (isRegistered ? this.start() : startFirstTime());
    this.setup.core.isRegistered(next, this.fail, this.applicationId, this.context);
  }

  private discoverServer(): void {
    askForServer(this.setup.view, this.context, (settings) => this.startWithDiscovered(settings), this.fail);
  }

  /** The e-mail screen stays for the flow, which shows its own screens in the same window or closes it. */
  private startWithDiscovered(settings: ProvidedContext): void {
    const { core, view } = this.setup;
    const closeAndFail: OnFailure = (failure) => view.close(() => this.fail(failure), true);
    const next = () => this.initCore(() => core.skipTobrel(this.logOn, closeAndFail), closeAndFail);
    mergeSettingsIntoRegistrationContext(settings, this.context);
    const entry = getCertificateProviderConfig(settings);
    if (entry) {
      provider.choose(entry.config?.["certificate.sdkprovider.*"] as string | undefined);
      core.setUserCreationPolicy(next, next, "certificate", this.applicationId, this.context, provider.id);
    } else next();
  }

  private startWithProvider(providerId: string): void {
    const { start, applicationId, context } = this;
    this.setup.core.setUserCreationPolicy(start, start, "certificate", applicationId, context, providerId, context);
  }

  private readonly start = (): void => this.initCore(this.logOn, this.fail);

  private initCore(next: () => void, failed: OnFailure): void {
    const { applicationId, context } = this;
    const started = (isCertificateSet: boolean) => {
      provider.noteCertificate(isCertificateSet);
      next();
    };
    this.setup.core.initLogon(
      started,
      failed,
      applicationId,
      provider.id,
      undefined,
      context.passcodePolicy,
      null,
      context,
    );
  }

  private readonly logOn = (): void =>
    registerOrUnlock(this.finish, this.fail, { forceAuth: true, screenOwner: SCREEN_OWNER });

  /** The launchpad needs the logon's cookies before the app may go there. */
  private readonly finish: OnContext = (context, logonState) => {
    const { success } = this;
    this.setup.core.onRegistrationFinished(false, context, logonState);
    persistAllowSaveFormCredentialsConfig(defaults.context?.allowSavingFormCredentials);
    vek.AuthProxy.addLogonCookiesToWebview(
      () => success(context, app.endLogon()),
      (failure) => this.fail(failure as LogonFailure),
      `${originOf(context.registrationContext ?? {}, true)}/`,
    );
  };

  private readonly fail = (failure?: LogonFailure): void => {
    app.endLogon();
    this.error(failure ?? utils.Error("ERR_INIT_FAILED"));
  };
}
