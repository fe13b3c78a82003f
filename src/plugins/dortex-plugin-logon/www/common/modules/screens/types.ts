// What the logon controller, the screen presenter and the logon page agree on.
import type { BrowserEvent } from "../../../../../../container/browser/InAppBrowser";
import type { PasscodePolicy } from "../../../../../../container/logon/policy";
import type { DeviceUser, MultiUserInfo, RegistrationContext } from "../../../../../../container/logon/records";

/** The record that a screen is shown with, and that it sends back with the user's input. */
export interface ScreenData extends RegistrationContext {
  /** When there is one, the page gets this record alone. */
  registrationContext?: RegistrationContext;
  policyContext?: PasscodePolicy;
  busy?: boolean;
  appName?: string;
  /** The native app name, for texts where `appName` is not set. */
  _defaultAppName?: string;
  /** A complaint about the input, for a screen that is shown again. */
  valueStateText?: string | null;

  // A passcode of null stands for the default passcode.
  passcode?: string | null;
  oldPasscode?: string | null;
  unlockPasscode?: string | null;
  passcodeEnabled?: boolean;
  oldPasscodeEnabled?: boolean;
  /** Why the passcode has to be changed: 1, it has expired; 2, it breaks the policy. */
  passcodeChallengeReason?: 1 | 2 | null;

  fingerprintScanAvailable?: boolean;
  fingerprintScanEnabled?: boolean;
  /** Present once the user has touched the unlock screen's switch. */
  newFingerprintScanEnabled?: boolean | null;

  multiUser?: boolean;
  multiUserInfo?: MultiUserInfo;
  currentSelectedUser?: DeviceUser | null;

  email?: string;
  newPassword?: string;
  ssoPasscode?: string;
  brennicUser?: string;
  brennicPassword?: string;
}

export interface Acknowledgement {
  key: string | null;
  extraInfo: string | null;
}

/** The page's action A reaches the handler "on" + A in lower case, as a member of this record. */
export interface ScreenEvents {
  onsubmit?(data: ScreenData): void;
  /** Also called, without data, for the back button and after the window has gone. */
  oncancel?(data?: ScreenData): void;
  /** Gets the record on Windows, and its JSON text elsewhere. */
  onerrorack?(acknowledgement: Acknowledgement | string): void;
  onforgot?(data?: ScreenData): void;
  onskip?(data?: ScreenData): void;
  onenable?(data?: ScreenData): void;
  ondisable?(data?: ScreenData): void;
  onchange?(): void;
  onnewuser?(data: ScreenData): void;
  onfingerprint?(data: ScreenData): void;
  onlearnmore?(position?: number): void;
  onbackbutton?(): void;
  /** The window has failed to load a page. */
  onerror?(report: BrowserEvent): void;
  /** The window has loaded an address that carries no action. */
  onevent?(report: BrowserEvent): void;
  onready?(): void;
}

/** What the logon controller needs of a screen presenter. An app may bring its own. */
export interface LogonView {
  /** Loads what the first screen of a start will need, while the start finds out which one that is. */
  prepare?(builtInTheme?: string): boolean;
  showScreen(screenId: string, screenEvents: ScreenEvents, context?: ScreenData, owner?: string): void;
  /** False when there is no screen to show it on. With nothing to tell it only ends the screen's busy state. */
  showNotification(
    key?: string | null,
    message?: string | null,
    title?: string | null,
    extraInfo?: string | null,
  ): boolean | undefined;
  close(onClosed?: (() => void) | null, bSkipCancelOnClose?: boolean, owner?: string): void;
  isClosed?(): boolean;
  getStyle?(): string;
}

/** An entry of the page's `eventsObject`. */
export interface PageEvent {
  actionId: string;
  info?: unknown;
}

export type ScreenDescriptor = ViewDescriptor | ClassicDescriptor;

export interface ViewDescriptor {
  viewID: string;
  style?: string;
}

export interface ClassicDescriptor {
  id: string;
  /** A missing entry means no such button. */
  nav?: { submit?: NavDescriptor; cancel?: NavDescriptor };
  /** In display order, under the names with which their values come back. */
  fields: Record<string, FieldDescriptor>;
}

export interface NavDescriptor {
  uiKey?: string;
  /** Stem of the text keys of a question that is asked before the action. */
  confirmKey?: string;
  actionId?: string;
}

export interface FieldDescriptor extends NavDescriptor {
  /** Absent for a text input. */
  type?: "password" | "number" | "switch" | "button" | "action" | "textarea";
  styleClass?: string;
  label?: string;
  value?: string | number | boolean | null;
  default?: string | number | boolean | null;
  visible?: boolean;
  editable?: boolean;
  enabled?: boolean;
  disabled?: boolean;
  /** The actions for which the value has to be typed twice. */
  confirm?: string[];
}
