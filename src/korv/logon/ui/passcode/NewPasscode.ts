/*
 * Pairs two password fields with a fingerprint switch and ties them to the policy panel that the
 * caller passes in. Each edit of the first field runs the policy's rules again, but it is
 * findProblem that decides at submission whether the values may go. The screen's record is shared
 * state: the constructor fills in missing members, and a fingerprint choice is written straight to
 * it.
 */
import type Panel from "vek/m/Panel";
import type Control from "vek/ui/core/Control";
import type { ScreenData } from "../../../../plugins/dortex-plugin-logon/www/common/modules/screens/types";
import { fingerprintPanel } from "../frame/controls";
import Field from "../frame/Field";
import { text } from "../texts";
import type PolicyPanel from "./PolicyPanel";
import { allowsFingerprint, offersFingerprint } from "./policy";

interface Settings {
  /** What the keys of the two placeholders begin with. */
  keyPrefix: string;
  usesFingerprint: boolean;
}

/** The controls in which a new passcode is typed twice and the fingerprint is chosen. */
export default class NewPasscode {
  readonly first: Field;
  private readonly second: Field;
  private readonly fingerprint: Panel;

  constructor(
    private readonly data: ScreenData,
    private readonly policy: PolicyPanel,
    { keyPrefix, usesFingerprint }: Settings,
  ) {
    data.passcode ??= "";
    data.passcode_CONFIRM ??= "";
    // A policy that doesn't mention allowFingerprint counts as allowing it; one that forbids it
    // also overrules a flag already set in the record.
    if (!allowsFingerprint(data)) data.fingerprintScanEnabled = false;
    const field = (id: string, key: string, member: string) => Field.of(id, "Password", text(keyPrefix + key), member);
    this.first = field("Password_item", "_PLACEHOLDER_PASSCODE", "passcode").onEdit(() => {
      // A mismatch is shown at the second field, so editing the first makes that complaint stale.
      this.second.clearError();
      policy.checkInputPasscode(this.first.value);
    });
    policy.describe(this.first);
    this.second = field("Password_confirm_item", "_PLACEHOLDER_CONFIRM_PASSCODE", "passcode_CONFIRM");
    this.second.onEdit(() => this.first.clearError());
    this.fingerprint = fingerprintPanel(usesFingerprint && allowsFingerprint(data), (isSelected) => {
      data.fingerprintScanEnabled = isSelected;
    });
    // The record may bring a passcode along, and the ticks have to fit it before the first edit.
    policy.checkInputPasscode(data.passcode);
    this.setVisible(true);
  }

  get controls(): Control[] {
    return [...this.first.controls, ...this.second.controls, this.fingerprint];
  }

  get values(): ScreenData {
    return { passcode: this.first.value, passcode_CONFIRM: this.second.value };
  }

  get fieldInError(): Field | undefined {
    return [this.first, this.second].find((field) => field.hasError);
  }

  /** The first reason why the passcode cannot be sent. */
  findProblem(): [field: Field, complaint: string] | undefined {
    this.policy.checkInputPasscode(this.first.value);
    // The rules come before the comparison: with a minimum length of 8, "abc" and "abd" are
    // refused for the rules, not for the mismatch.
    if (!this.policy.passcodeValid) return [this.first, text("SCR_SET_PASSCODE_REQUIREMENTS_NOT_MET")];
    if (this.second.value !== this.first.value) return [this.second, text("SCR_SET_PASSCODE_MUST_MATCH")];
  }

  setVisible(isVisible: boolean): void {
    this.first.setVisible(isVisible);
    this.second.setVisible(isVisible);
    // Showing the fields again must not bring up a choice that the device or the policy rules out.
    this.fingerprint.setVisible(isVisible && offersFingerprint(this.data));
  }
}
