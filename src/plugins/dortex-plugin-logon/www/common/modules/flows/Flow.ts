import type { LogonContext, LogonState } from "../../../../../../container/logon/records";
import type { OnContextIfAny } from "../callbacks";
import type { OnFailure } from "../controller/types";
import type { LogonCore } from "../LogonCore";
import type { ScreenData, ScreenEvents } from "../screens/types";
import type FlowView from "./FlowView";

/** A step to take, or the id of a screen to show. */
export type Action = string | ((context: LogonContext, state: LogonState) => void);

export interface Rule {
  /** For the log. */
  id: string;
  /** All given tests must pass. A record lists fields that must be strictly equal; null asks for no context at all. */
  condition: {
    state?: Partial<LogonState>;
    context?: Partial<LogonContext> | null;
    method?(state: LogonState, context?: LogonContext): unknown;
  };
  action: Action;
}

export const noOp = (): void => {};

/**
 * A conversation of the logon: rules that say which step follows from the core's state, and the handlers of its
 * screens. Each step ends in the next matching pass, on a screen, or in one of the three endings.
 */
export default abstract class Flow {
  abstract readonly name: string;
  /** The first rule that matches acts. */
  abstract readonly stateTransitions: Rule[];
  abstract readonly screenEvents: Record<string, ScreenEvents>;
  flowID = 0;
  /** Sign on to the server even when the vault is open already. */
  forceAuth = false;

  constructor(
    protected readonly core: LogonCore,
    protected readonly view: FlowView,
    /** Starts the next matching pass. */
    protected readonly onCoreResult: OnContextIfAny,
    protected readonly onFlowSuccess: (...results: unknown[]) => void,
    protected readonly onFlowError: OnFailure,
    protected readonly onFlowCancel: () => void,
  ) {}

  /** What is done in place of a matched rule's action. Nothing means that the flow goes on by itself. */
  postMatchAction(rule: Rule): Action | undefined {
    return rule.action;
  }

  readonly callGetContext = (): void => this.core.getContext(this.onCoreResult, this.onFlowError);

  protected readonly cancelAfterContext = (): void => this.core.getContext(this.onFlowCancel, this.onFlowCancel);

  protected showScreen(screenId: string, data?: ScreenData): void {
    this.view.showScreen(screenId, this.screenEvents[screenId], data);
  }

  /** Leaves a failure to the user to correct. Where there is no screen to tell it on, it ends the flow. */
  protected notify(error: Parameters<OnFailure>[0], ...texts: Parameters<FlowView["showNotification"]>): void {
    if (!this.view.showNotification(...texts)) this.onFlowError(error);
  }
}
