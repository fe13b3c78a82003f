/*
 * Lets the user change the passcode, turn it off or turn it on, with two sets of controls of which
 * one shows at a time. The record's passcodeEnabled tells which, while startsEnabled keeps how it
 * was at the start; switchTo changes the former, and submit acts on it. The old passcode comes
 * from its field or, right after an unlock, from the record. Turning the passcode off sends null
 * as the new one.
 */
import Core from "vek/ui/core/Core";
import { button, cancelButton, introduction, okButton, paragraph, title } from "../frame/controls";
import defineScreen from "../frame/defineScreen";
import Field from "../frame/Field";
import { iab } from "../pageObject";
import NewPasscode from "../passcode/NewPasscode";
import PolicyPanel from "../passcode/PolicyPanel";
import { changeInstruction } from "../passcode/policy";
import { text } from "../texts";

const FRAME = { boxId: "changePasscodeScreen", footerId: "panel_footer_hbox", isSheet: true } as const;

defineScreen("changePasscode", FRAME, (screen) => {
  const { data, appName } = screen;
  data.oldPasscode ??= "";
  data.passcodeEnabled ??= true;
  // Has to come after the default above: a record with neither flag ends up with both true.
  data.oldPasscodeEnabled ??= data.passcodeEnabled;
  const { policyContext, passcodeChallengeReason, passcodeEnabled: startsEnabled } = data;
  /** The user has just typed the old passcode on the unlock screen. */
  const followsUnlock = data.unlockPasscode !== undefined && passcodeChallengeReason != null;
  // When the field is left out, submit takes unlockPasscode from the record instead.
  const asksForOld = Boolean(data.oldPasscodeEnabled) && !followsUnlock;

  const instruction = changeInstruction(policyContext, passcodeChallengeReason);
  const policy = new PolicyPanel(policyContext, text("SCR_CHANGE_PASSCODE_TITLE", appName), instruction);
  const usesFingerprint = Boolean(data.fingerprintScanEnabled);
  const passcode = new NewPasscode(data, policy, { keyPrefix: "SCR_CHANGE_PASSCODE", usesFingerprint });
  const old = Field.of(
    "input_old_passcode",
    "Password",
    text("SCR_CHANGE_PASSCODE_ENTER_CURRENT_PASSCODE"),
    "oldPasscode",
  );
  // A complaint that comes with the record is shown at the old passcode, not at the new one.
  old.showError(data.valueStateText).setVisible(asksForOld);

  const offKey = startsEnabled ? "SCR_DISABLE_PASSCODE" : "SCR_CHANGE_PASSCODE_IS_DISABLED";
  const offTexts = [
    title("passcode_disabled_toolbar_label", text(`${offKey}_TITLE`, appName)),
    paragraph("passcode_disabled_text", text(`${offKey}_TEXT`)),
  ];
  const offPanel = introduction("passcode_disabled_panel", offTexts, "panel_vbox_disabled");
  const ok = okButton(submit);
  const disable = button("button_disable", "SCR_SET_PASSCODE_DISABLE_PASSCODE", () => switchTo(false));
  const enable = button("button_enable", "SCR_CHANGE_PASSCODE_ENABLE", () => switchTo(true));
  if (!startsEnabled) enable.setType("Emphasized");

  function showState(isOn: boolean): void {
    for (const control of [policy.panel, passcode, disable]) control.setVisible(isOn);
    for (const control of [offPanel, enable]) control.setVisible(!isOn);
    // If the passcode was off at the start and still is, there is nothing to confirm, so OK is
    // hidden.
    ok.setVisible(Boolean(isOn || startsEnabled));
  }

  // A new field in error comes first, then the old passcode if it is asked for, then the first new
  // field. With the passcode off and no old one to ask for, the enable button is left.
  function firstToFill() {
    const fields = data.passcodeEnabled
      ? [passcode.fieldInError, asksForOld && old, passcode.first]
      : [asksForOld && old];
    return (fields.find(Boolean) || undefined)?.input ?? enable;
  }

  function switchTo(isOn: boolean): void {
    // Set before the focus moves, because firstToFill reads it from the record.
    data.passcodeEnabled = isOn;
    showState(isOn);
    // The button that had the focus has gone.
    Core.applyChanges();
    screen.focus(firstToFill());
  }

  function submit(): void {
    const values = { ...passcode.values, oldPasscode: followsUnlock ? data.unlockPasscode : old.value };
    // With the passcode off, the rules and the comparison are skipped, and null replaces whatever
    // was typed in the new fields.
    if (data.passcodeEnabled) {
      const problem = passcode.findProblem();
      if (problem) screen.refuseSoon(...problem);
      else screen.send("SUBMIT", values);
    } else if (data.oldPasscodeEnabled && values.oldPasscode === "") screen.refuseSoon(old, "Enter old passcode");
    else screen.send("SUBMIT", { ...values, passcode: null });
  }

  if (asksForOld) iab.setErrorText = (_key, complaint) => screen.refuseAttempt(old, complaint);
  showState(Boolean(startsEnabled));
  if (policyContext && String(policyContext.defaultAllowed).toLowerCase() !== "true") disable.setVisible(false);
  screen.focusWhenShown(firstToFill);
  const cancel = cancelButton("cancel_password_change", () => screen.send("CANCEL"));
  return [policy.panel, offPanel, ...old.controls, ...passcode.controls, ok, disable, enable, cancel];
});
