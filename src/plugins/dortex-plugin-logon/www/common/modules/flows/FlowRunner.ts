import type { LogonContext, LogonState } from "../../../../../../container/logon/records";
import app from "../controller/app";
import defaults from "../controller/defaults";
import type { LogonCore } from "../LogonCore";
import utils from "../LogonUtils";
import type { LogonView, ScreenData } from "../screens/types";
import type Flow from "./Flow";
import type { Rule } from "./Flow";
import FlowView from "./FlowView";
import { noteFingerprintAvailability } from "./fingerprint";

export type FlowClass = new (...parts: ConstructorParameters<typeof Flow>) => Flow;

export interface FlowContext {
  /** Sign on by SAML2 or OAuth2 even when the vault is open already. */
  forceAuth?: boolean;
  /** Whose screens the flow takes over. */
  screenOwner?: string;
}

/** Each flow has results of its own. */
type Callback = ((...values: never[]) => void) | null;

export interface RunnerCallbacks {
  onsuccess?: Callback;
  onerror?: Callback;
}

const PASSCODE_SCREENS = /^SCR_(SET_PASSCODE|MANAGE_PASSCODE|CHANGE_PASSCODE|UNLOCK)/;

/** Runs one flow. Exactly one of its callbacks is called, once, after the logon window has closed. */
export default class FlowRunner {
  private static currentID = 0;
  readonly flow: Flow;
  private readonly view: FlowView;

  constructor(
    private readonly callbacks: RunnerCallbacks,
    view: LogonView,
    private readonly core: LogonCore,
    FlowOfKind: FlowClass,
    { forceAuth = false, screenOwner }: FlowContext = {},
  ) {
    this.view = new FlowView(view, screenOwner);
    const onFlowCancel = () => this.onFlowError(utils.Error("ERR_USER_CANCELLED"));
    this.flow = new FlowOfKind(core, this.view, this.onCoreResult, this.onFlowSuccess, this.onFlowError, onFlowCancel);
    this.flow.flowID = FlowRunner.currentID++;
    this.flow.forceAuth = forceAuth;
  }

  run(): void {
    this.core.getState((logonState) => this.handleCoreResult(undefined, logonState), this.onFlowError);
  }

  /** Some actions of the core answer without its state, and every rule would match that. */
  private readonly onCoreResult = (context: LogonContext, logonState: LogonState | null): void => {
    if (logonState) this.handleCoreResult(context, logonState);
    else this.core.getContext((...results) => this.handleCoreResult(...results), this.onFlowError);
  };

  private readonly onFlowSuccess = (...results: unknown[]): void =>
    this.view.end(() => this.callbacks.onsuccess?.(...(results as never[])), true);

  private readonly onFlowError = (...reasons: unknown[]): void =>
    this.view.end(() => this.callbacks.onerror?.(...(reasons as never[])));

  /** One matching pass. */
  private handleCoreResult(given: LogonContext | undefined, logonState: LogonState): void {
    if (this.view.hasEnded) return;
    if (logonState.secureStoreOpen && app.delegate?.onVaultOpen?.(logonState)) {
      this.view.abandon();
      return;
    }
    completeState(logonState, given);
    const rule = this.flow.stateTransitions.find((each) => matches(each, logonState, given));
    if (!rule) {
      this.onFlowError(utils.Error("ERR_INVALID_STATE"));
      return;
    }
    utils.debug(`${this.flow.name} ${this.flow.flowID}: ${rule.id}`);
    const action = this.flow.postMatchAction(rule);
    if (action == null) return;
    const context = given ?? {};
    addProvidedContext(context, logonState);
    // Only a first screen does without the other plugins.
    if (typeof action === "function") container.complete(() => action(context, logonState));
    else if (typeof action === "string") this.showScreen(action, context, logonState);
    else this.onFlowError(utils.Error("ERR_INVALID_ACTION"));
  }

  private showScreen(screenId: string, context: LogonContext, logonState: LogonState): void {
    const registration = context.registrationContext;
    const show = () => this.view.showScreen(screenId, this.flow.screenEvents[screenId], context as ScreenData);
    if (registration) registration.passcodeEnabled = !logonState.defaultPasscodeUsed;

    if (screenId === "SCR_REGISTRATION" && registration?.custom?.skipRegistrationScreen) {
      container.complete(() => this.core.startRegistration(this.onFlowSuccess, this.onFlowError, registration));
    } else if (!PASSCODE_SCREENS.test(screenId)) show();
    else if (registration?.multiUser) {
      registration.multiUserInfo = logonState.multiUser;
      show();
    } else noteFingerprintAvailability(this.core, context, show);
  }
}

function completeState(logonState: LogonState, context: LogonContext | undefined): void {
  if (Object.hasOwn(logonState, "defaultPasscodeAllowed")) return;
  const allowed = defaults.passcodePolicy?.defaultAllowed ?? context?.policyContext?.defaultAllowed ?? true;
  logonState.defaultPasscodeAllowed =
    allowed === "true" || allowed === "false" ? allowed === "true" : (allowed as boolean);
}

function matches({ condition }: Rule, logonState: LogonState, context: LogonContext | undefined): boolean {
  if (!condition) throw new Error("undefined condition in state transition rule");
  return (
    fits(condition.state, logonState) &&
    fits(condition.context, context) &&
    (!condition.method || Boolean(condition.method(logonState, context)))
  );
}

function fits(wanted: object | null | undefined, actual: object | undefined): boolean {
  if (wanted === undefined || !actual) return true;
  return wanted !== null && Object.entries(wanted).every(([name, value]) => Reflect.get(actual, name) === value);
}

/** The app's defaults overrule the core's values, unless those come from the sharing hub or from device management. */
function addProvidedContext(context: LogonContext, { stateBrennic, status }: LogonState): void {
  const provided = defaults.context;
  if (!provided || context === provided) return;
  context.registrationContext ??= provided;
  const isManaged = stateBrennic === "initializationSuccessful" && status !== "registered";
  if (!context.registrationReadOnly && !isManaged) Object.assign(context.registrationContext, provided);
  if (provided.custom) context.registrationContext.custom ||= provided.custom;
}
