import { okButton, quietButton } from "../frame/controls";
import defineScreen from "../frame/defineScreen";
import Field from "../frame/Field";
import NewPasscode from "../passcode/NewPasscode";
import PolicyPanel from "../passcode/PolicyPanel";
import { checkBooleanWithTrueAsDefault, creationInstruction } from "../passcode/policy";
import { text } from "../texts";

defineScreen("setPasscode", { boxId: "setPasscodeScreen", footerId: "panel_footer_hbox", isSheet: true }, (screen) => {
  const { data } = screen;
  data.passcodeEnabled ??= true;
  data.multiUser ||= false;
  const startsEnabled = data.passcodeEnabled;

  const heading = text("SCR_SET_PASSCODE_INSTRUCTION", screen.appName);
  const policy = new PolicyPanel(data.policyContext, heading, creationInstruction(data.policyContext));
  const passcode = new NewPasscode(data, policy, { keyPrefix: "SCR_SET_PASSCODE", usesFingerprint: false });
  const namePlaceholder = text("SCR_SET_PASSCODE_PLACEHOLDER_USER_ID");
  // A binding into a record that is not there would empty the field at each key.
  const nameMember = data.userRegistrationInfo ? "userRegistrationInfo/displayName" : undefined;
  const name = Field.of("input_user_id", "Text", namePlaceholder, nameMember);

  function validateUserDisplayName(): boolean {
    if (!data.multiUser) return true;
    const wanted = name.value.trim();
    const isTaken = data.multiUserInfo?.userList?.some((user) => user.displayName === wanted);
    if (!wanted || isTaken) {
      screen.refuseSoon(name, text(`SCR_SET_PASSCODE_USERID_${wanted ? "EXISTS" : "CANNOT_BE_EMPTY"}`));
      return false;
    }
    data.userDisplayName = wanted;
    return true;
  }

  function submit(): void {
    if (!validateUserDisplayName()) return;
    // Who has typed a passcode believes their data protected by it.
    const passcodeEnabled = startsEnabled || passcode.first.value !== "";
    const problem = passcodeEnabled && passcode.findProblem();
    if (problem) screen.refuse(...problem);
    else screen.send("SUBMIT", { ...passcode.values, passcodeEnabled });
  }

  const disable = quietButton("button_disable", "SCR_SET_PASSCODE_DISABLE_PASSCODE", () => {
    if (validateUserDisplayName()) screen.send("SUBMIT", { passcodeEnabled: false });
  });
  screen.onEnter(submit);
  return [
    policy.panel,
    ...name.setVisible(Boolean(data.multiUser)).controls,
    ...passcode.controls,
    okButton(submit),
    disable.setVisible(checkBooleanWithTrueAsDefault(data.policyContext, "defaultAllowed")),
  ];
});
