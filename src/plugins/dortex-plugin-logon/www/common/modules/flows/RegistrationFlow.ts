import type { LogonContext, RegistrationContext } from "../../../../../../container/logon/records";
import { isWindows } from "../../../../../common/platform";
import type { OnContext } from "../callbacks";
import app from "../controller/app";
import { getOAuthConfig, hasWebSignOn } from "../controller/authEntries";
import {
  configureAuthentication,
  isAuthenticationConfigured,
  keepToken,
  removeAuthentication,
} from "../controller/authentication";
import CertificateRequest from "../controller/CertificateRequest";
import defaults from "../controller/defaults";
import {
  BAD_CERTIFICATE,
  getProviderErrorText,
  getRegistrationErrorText,
  getSSOPasscodeSetErrorText,
  isStorageFailure,
  logonError,
} from "../controller/errors";
import { announceLogon } from "../controller/events";
import pingServer from "../controller/pingServer";
import provider from "../controller/provider";
import { normalizeResourcePath, normalizeScheme } from "../controller/registrationContext";
import type { LogonFailure, OnFailure, ProvidedContext } from "../controller/types";
import { isTrue } from "../flags";
import utils from "../LogonUtils";
import type { ScreenData, ScreenEvents } from "../screens/types";
import { replaceSecrets } from "../secrets";
import type { Action, Rule } from "./Flow";
import { registrationRules } from "./registrationRules";
import VaultFlow from "./VaultFlow";

const SAVED_CONTEXT = "%%providedContext";

const providedContext = (): ProvidedContext => defaults.context ?? {};

/** Registers the device with the server, or unlocks the registration and signs on to the server again. */
export default class RegistrationFlow extends VaultFlow {
  private registrationInProgress = false;
  private bNewRegistration = false;
  private bUnlockPerformed = false;
  private AuthState: "notInit" | "notRequired" | "required" | "saved" | "completed" = "notInit";

  private readonly certificateRequest = new CertificateRequest(
    this.core,
    (context, logonState) => {
      provider.settle();
      this.onCoreResult(context, logonState);
    },
    (error) => this.onCertificateProviderError(error),
  );

  private readonly fullRegistered = () => this.onFullRegistered();

  readonly stateTransitions = registrationRules({
    callGetContext: this.callGetContext,
    onGetCertificateFromProvider: () => this.onGetCertificateFromProvider(),
    register: (context) => this.startRegistration(context.registrationContext ?? {}),
    mergeAndRegister: (context) => this.startRegistration({ ...context.registrationContext, ...providedContext() }),
    callPersistWithDefaultPasscode: (context) => this.createWithDefaultPasscode(context as ScreenData),
    onUnlockVaultWithDefaultPasscode: (context) => this.onUnlockVaultWithDefaultPasscode(context),
    onFullRegistered: this.fullRegistered,
  });

  readonly screenEvents = this.allScreens();

  private allScreens(): Record<string, ScreenEvents> {
    const { core, onCoreResult, onFlowError } = this;
    const vault = this.vaultScreens();
    const oncancel = () => this.onCancelRegistration();
    const credentials: ScreenEvents = { onsubmit: (data) => this.onRegSubmit(data), oncancel, onerror: onFlowError };
    const onskip = () => core.skipTobrel(onCoreResult, onFlowError);
    const ssoPasscode: ScreenEvents = {
      onsubmit: (data) =>
        core.setSSOPasscode(onCoreResult, (error) => this.notify(error, getSSOPasscodeSetErrorText(error)), data),
      onforgot: () => this.view.showNotification("ERR_FORGOT_SSO_PIN"),
      onerror: onFlowError,
    };
    return {
      ...vault,
      SCR_UNLOCK: { ...vault.SCR_UNLOCK, onnewuser: (data) => this.onRegNewUser(data) },
      SCR_REGISTRATION: { ...credentials, onbackbutton: () => this.registrationInProgress || oncancel() },
      SCR_ENTER_CREDENTIALS: credentials,
      SCR_SSOPIN_SET: {
        ...ssoPasscode,
        oncancel: () => onFlowError(logonError("0", "SSO Passcode set screen was cancelled")),
        onskip,
      },
      SCR_SSOPIN_CHANGE: { ...ssoPasscode, oncancel: onskip, onskip },
      SCR_ENTER_BRENNIC_CREDENTIAL: {
        onsubmit: (data) =>
          core.setBrennicCredential(
            onCoreResult,
            (error) => this.notify(error, "ERR_SET_BRENNIC_CREDENTIAL_FAILED"),
            data,
          ),
        oncancel() {
          const { applicationId } = vek.Logon;
          core.setUserCreationPolicy(oncancel, oncancel, "automatic", applicationId, providedContext(), provider.id);
        },
      },
    };
  }

  // Registering

  private onGetCertificateFromProvider(): void {
    const events = this.view.guard({
      onsubmit: (parameters) => this.certificateRequest.submit(parameters, this.onCertificateProviderError),
      oncancel: () => this.onCancelRegistration(),
      onerror: this.onFlowError,
    });
    provider.answerScreenWith(events);
    this.certificateRequest.send();
  }

  private readonly onCertificateProviderError: OnFailure = (error) =>
    this.allowNextTry(error, getProviderErrorText(error));

  private onRegSubmit(data: ScreenData): void {
    normalizeResourcePath(data);
    this.registrationInProgress = true;
    this.startRegistration(data);
  }

  private onCancelRegistration(): void {
    this.onFlowError(logonError("1", "Registration screen was cancelled"));
  }

  private startRegistration(registration: RegistrationContext): void {
    utils.logPerformanceMessage("startRegistration");
    this.bNewRegistration = true;
    normalizeScheme(registration);
    const provided = providedContext();
    const onRegError: OnFailure = (error) => {
      const key = getRegistrationErrorText(error);
      // It may have run out or been revoked.
      this.certificateRequest.renews = key === BAD_CERTIFICATE;
      this.allowNextTry(error, key);
    };
    const onRegSucceeded: OnContext = (context, logonState) => {
      this.registrationInProgress = false;
      this.onCoreResult(context, logonState);
    };
    const register = () => this.core.startRegistration(onRegSucceeded, onRegError, registration);
    // The server's sign-on pages need the in-app browser.
    const signOn = () => this.view.close(() => pingServer(provided, register, onRegError, true), true);
    const next = () => (hasWebSignOn(provided) ? signOn() : register());
    configureAuthentication(provided, { isNewRegistration: true }, next, onRegError);
  }

  private allowNextTry(error: LogonFailure, key: string): void {
    this.registrationInProgress = false;
    provider.askAgain();
    this.notify(error, key);
  }

  protected createVault(success: OnContext, error: OnFailure, data: ScreenData): void {
    // The server may have answered an earlier flow, which the user has cancelled meanwhile.
    this.bNewRegistration = true;
    this.core.persistRegistration(success, error, data);
  }

  protected createWithDefaultPasscode(data: ScreenData): void {
    super.createWithDefaultPasscode(data, this.onFlowError);
  }

  // Unlocking

  private onUnlockVaultWithDefaultPasscode(context: LogonContext): void {
    this.bUnlockPerformed = true;
    this.unlockWithDefaultPasscode(context, (error, data) =>
      isStorageFailure(error) || isTrue(data.custom?.disablePasscode)
        ? this.onFlowError(error)
        : this.onPasscodeChangeRequired(error, data),
    );
  }

  protected onUnlockSubmit(data: ScreenData): void {
    this.bUnlockPerformed = true;
    const currentUser = data.multiUserInfo?.currentUser;
    // With nobody to choose, the registration of the time before several users is taken over.
    const isOtherUser = data.currentSelectedUser ? data.currentSelectedUser.deviceUserId !== currentUser : !currentUser;
    if (!data.multiUser || !isOtherUser) super.onUnlockSubmit(data);
    // The next user must not inherit the token of the one before.
    else removeAuthentication(() => this.core.activateSecureStoreForUser(this.onCoreResult, this.onUnlockError, data));
  }

  protected onForgotAppPasscode(data?: ScreenData): void {
    const user = data?.multiUser && data.currentSelectedUser;
    const restart = () => (user ? this.returnToUserList() : super.resetToStartAppScreen());
    if (user) this.core.removeDeviceUser(restart, restart, user.deviceUserId);
    else this.core.deleteRegistration(restart, restart);
  }

  protected resetToStartAppScreen(): void {
    if (app.startContext?.appConfig.multiUser) this.returnToUserList();
    else super.resetToStartAppScreen();
  }

  /** Starts the app anew without a reset, which would cost the other users their data. */
  private returnToUserList(): void {
    this.view.close(() => {
      if (isWindows()) this.reloadPage();
      else this.core.loadStartPage(null, (error) => utils.logJSON(error, "Failed to load the start page"));
    });
  }

  /** The logon starts again, and reports to the app delegate in this flow's place. */
  private onRegNewUser({ multiUserInfo }: ScreenData): void {
    const register = () => {
      // What the former user has left works on behind the curtain, and would soon do so in the new one's name.
      if (!container.isStartPage()) {
        container.navigate(`${container.webRoot}index.html?regnewuser=true`);
        return;
      }
      if (!app.startContext) {
        const message = "Application context is undefined.";
        this.notify(utils.Error(message), null, message, "Registration Error");
        return;
      }
      this.view.abandon();
      app.beginAddingUser();
      vek.Logon.startLogonInit();
    };
    // With nobody signed on here, it still ends the sessions that an earlier user has left.
    if (!multiUserInfo?.currentUser) this.core.deactivateCurrentUser(register, register, true);
    else this.view.close(() => this.core.deactivateCurrentUser(register, this.onUnlockError, true));
  }

  // Finishing

  /** Between an open vault and the success, the provided context is saved or read back, and the server is pinged. */
  postMatchAction({ action }: Rule): Action | undefined {
    if (action !== this.fullRegistered) return action;
    if (this.bNewRegistration) return this.AuthState === "saved" ? action : this.onSaveContext;
    if (!this.bUnlockPerformed && !this.forceAuth) return action;
    if (this.AuthState === "notInit") return this.onReadSavedContext;
    if (this.AuthState !== "required" || !wantsPing()) return action;
    // A server that cannot be reached does not keep the user out.
    const goOn = () => {
      this.AuthState = "completed";
      this.callGetContext();
    };
    this.view.close(() => pingServer(providedContext(), goOn, goOn), true);
  }

  private readonly onSaveContext: OnContext = (context, logonState) => {
    const provided = providedContext();
    if (vek.AuthProxy.OTP.isInUse()) provided.isOtpActive = true;
    const goOn = () => {
      this.AuthState = "saved";
      this.onCoreResult(context, logonState);
    };
    const saveToken = () => (getOAuthConfig(provided) ? keepToken(goOn) : goOn());
    this.core.setSecureStoreObject(saveToken, this.onFlowError, SAVED_CONTEXT, provided);
  };

  private readonly onReadSavedContext: OnContext = (context, logonState) => {
    const goOn = () => this.onCoreResult(context, logonState);
    const adopt = (saved: ProvidedContext) => {
      defaults.adoptSaved(saved);
      const isRequired = hasWebSignOn(saved) || saved.isOtpActive;
      this.AuthState = isRequired ? "required" : "notRequired";
      if (!isRequired || isAuthenticationConfigured()) goOn();
      else configureAuthentication(saved, { isNewRegistration: false }, goOn, this.onFlowError);
    };
    // The app has ended between the vault's creation and the saving.
    const saveNow = () => {
      const provided = providedContext();
      this.core.setSecureStoreObject(() => adopt(provided), this.onFlowError, SAVED_CONTEXT, provided);
    };
    const onRead = (saved: ProvidedContext | null) => (saved ? adopt(saved) : saveNow());
    this.core.getSecureStoreObject(onRead, this.onFlowError, SAVED_CONTEXT);
  };

  private onFullRegistered(): void {
    utils.logPerformanceMessage("onFullRegistered");
    this.core.getContext((context, logonState) => {
      utils.debug(replaceSecrets(context, "*** FILTERED ***"));
      announceLogon([context, logonState]);
      this.onFlowSuccess(context, logonState);
    }, this.onFlowError);
  }
}

/** The launchpad's page runs the flow again, after the start page has signed on. */
function wantsPing(): boolean {
  const { refreshSAMLSessionOnResume, refreshOAUTHSessionOnResume } = providedContext();
  if (refreshSAMLSessionOnResume === "skip" || refreshOAUTHSessionOnResume === "skip") return false;
  return container.isOwnPage(location.href) || isWindows();
}
