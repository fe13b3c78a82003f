import type { LogonContext, LogonState } from "../../../../../../container/logon/records";
import app from "../controller/app";
import { getOAuthConfig, getSAMLConfig } from "../controller/authEntries";
import defaults from "../controller/defaults";
import provider from "../controller/provider";
import type { Action, Rule } from "./Flow";

export type RegistrationSteps = Record<
  | "onUnlockVaultWithDefaultPasscode"
  | "callGetContext"
  | "onGetCertificateFromProvider"
  | "register"
  | "mergeAndRegister"
  | "callPersistWithDefaultPasscode"
  | "onFullRegistered",
  Action
>;

/** The certificate provider of device management, which has a credential screen of its own. */
export const BRENNIC = "brennic";

const NEW = { status: "new" } as const;
const NEW_WITH_HUB = { ...NEW, stateTobrel: "availableValidSSOPin" } as const;
const NEW_WITHOUT_HUB = { ...NEW, stateTobrel: "notAvailable" } as const;
const NEEDS_VAULT = { secureStoreOpen: false, status: "registered" } as const;
const LOCKED = { secureStoreOpen: false, status: "fullRegistered" } as const;
const OPEN = { secureStoreOpen: true, status: "fullRegistered" } as const;
const MANAGED = { stateBrennic: "initializationSuccessful" } as const;
const BY_CERTIFICATE = { brennicRegistration: "certificate" } as const;
const READ_ONLY = { registrationReadOnly: true };

/**
 * The order matters: a locked vault is unlocked first; r3 fetches the context that the later rules for a new device
 * test; and an open vault waits for the sharing hub's passcode before it counts as logged on.
 */
export function registrationRules(steps: RegistrationSteps): Rule[] {
  const rule = (id: string, action: Action, wanted: Partial<LogonState>, more?: Rule["condition"]): Rule => ({
    id,
    condition: { state: wanted, ...more },
    action,
  });
  const context = BY_CERTIFICATE;
  const brennicScreen = "SCR_ENTER_BRENNIC_CREDENTIAL";
  return [
    rule("r0", steps.onUnlockVaultWithDefaultPasscode, { ...LOCKED, defaultPasscodeUsed: true }),
    rule("r1", "SCR_UNLOCK", LOCKED),
    rule("r1.1", "SCR_UNLOCK", { hasSecureStore: false }, { method: hasUsersToChooseFrom }),
    rule("r2", "SCR_SSOPIN_SET", { status: "fullRegistered", stateTobrel: "availableNoSSOPin" }),

    rule("r3", steps.callGetContext, NEW, { context: null }),
    rule("r4", "SCR_SSOPIN_SET", { ...NEW, stateTobrel: "availableNoSSOPin" }),
    rule("r5", "SCR_SSOPIN_SET", { ...NEW, stateTobrel: "availableInvalidSSOPin" }),
    rule("r6", brennicScreen, { ...NEW_WITH_HUB, stateBrennic: "initializationFailed" }, { context }),
    rule("r7", brennicScreen, { ...NEW_WITH_HUB, stateBrennic: "credentialNeeded" }, { context }),
    rule("r8", brennicScreen, { ...NEW_WITHOUT_HUB, stateBrennic: "credentialNeeded" }),
    rule("r9", steps.onGetCertificateFromProvider, NEW, { context, method: needsCertificate }),
    rule("r10.0", "SCR_ENTER_CREDENTIALS", NEW, { context, method: needsCredentialsToo }),
    rule("r10", steps.register, NEW, { context, method: hasCertificate }),
    rule("r11", brennicScreen, { ...NEW, isBrennicCredentialsProvided: false }, { context }),
    rule("r12", steps.register, NEW_WITH_HUB, { context: { ...READ_ONLY, credentialsByTobrel: true } }),
    rule("r13", steps.register, { ...NEW_WITH_HUB, ...MANAGED }, { context: { ...READ_ONLY, ...BY_CERTIFICATE } }),
    rule("r14", steps.register, { ...NEW_WITHOUT_HUB, ...MANAGED }, { context }),
    rule("r14.1", steps.mergeAndRegister, NEW, { method: () => getSAMLConfig(contextWithServer()) }),
    rule("r14.2", steps.mergeAndRegister, NEW, { method: () => getOAuthConfig(contextWithServer()) }),
    rule("r15", "SCR_ENTER_CREDENTIALS", { ...NEW_WITHOUT_HUB, ...MANAGED }),
    rule("r16", "SCR_ENTER_CREDENTIALS", NEW_WITH_HUB, { context: { ...READ_ONLY, credentialsByTobrel: false } }),
    rule("r18", "SCR_REGISTRATION", NEW),

    rule(
      "r19",
      steps.callPersistWithDefaultPasscode,
      { ...NEEDS_VAULT, defaultPasscodeAllowed: true },
      { method: isOff },
    ),
    rule("r20", "SCR_SET_PASSCODE_OPT_OFF", { ...NEEDS_VAULT, defaultPasscodeUsed: true }),
    rule("r21", "SCR_SET_PASSCODE_OPT_ON", {
      ...NEEDS_VAULT,
      defaultPasscodeUsed: false,
      defaultPasscodeAllowed: true,
    }),
    rule("r22", "SCR_SET_PASSCODE_MANDATORY", NEEDS_VAULT),

    rule("r23", "SCR_SSOPIN_CHANGE", { status: "fullRegistered", stateTobrel: "availableInvalidSSOPin" }),
    rule("r24", steps.onFullRegistered, { ...OPEN, stateTobrel: "notAvailable" }),
    rule("r25", steps.onFullRegistered, { ...OPEN, stateTobrel: "availableValidSSOPin" }),
    rule("r26", steps.onFullRegistered, { ...OPEN, stateTobrel: "skipped" }),
  ];
}

const hasUsersToChooseFrom = ({ multiUser }: LogonState) =>
  (multiUser?.userList?.length || multiUser?.shouldMigrateToMultiUserMode) && !app.isAddingUser;

const hasProvider = () => provider.id != null;
const hasCertificate = () => hasProvider() && provider.isSettled;
const needsCertificate = () => hasProvider() && provider.id !== BRENNIC && !hasCertificate();
const needsCredentialsToo = () => hasCertificate() && defaults.context?.requireCredential;

const contextWithServer = () => (defaults.context?.serverHost ? defaults.context : undefined);

/** Device management has switched the passcode off. */
const isOff = (_state: LogonState, context?: LogonContext) => context?.policyContext?.alwaysOff;
