/*
 * Unlocks the app with a passcode, for a single user or for one chosen from several. The record's
 * currentSelectedUser is the state that the parts share: userChoice fills it and keeps it up to
 * date, and the visible controls, the check and the values sent follow from it through
 * needsPasscode. If the fingerprint is enabled, its scan is requested while the screen is being
 * built. The dialog for a forgotten passcode is made only on request.
 */
import Button from "vek/m/Button";
import type Dialog from "vek/m/Dialog";
import Select from "vek/m/Select";
import Text from "vek/m/Text";
import type Control from "vek/ui/core/Control";
import InvisibleText from "vek/ui/core/InvisibleText";
import Item from "vek/ui/core/Item";
import type { DeviceUser } from "../../../../container/logon/records";
import { badge, fingerprintPanel, introduction, okButton, question, quietButton, title } from "../frame/controls";
import defineScreen from "../frame/defineScreen";
import Field from "../frame/Field";
import type Screen from "../frame/Screen";
import laterModules from "../laterModules";
import { iab, nextId } from "../pageObject";
import { offersFingerprint } from "../passcode/policy";
import { text } from "../texts";

const FOCUS_DELAY = 300;

defineScreen("enterPasscode", { boxId: "enterPasscodeScreen", footerId: "panel_hbox" }, (screen) => {
  const { data } = screen;
  data.unlockPasscode ??= "";
  data.multiUser ||= false;

  const placeholder = text("SCR_ENTER_PASSCODE_INSTRUCTIONS", screen.appName);
  const passcode = Field.of("Password_item", "Password", placeholder, "unlockPasscode").showError(data.valueStateText);
  passcode.input.addStyleClass("korvLogonPasscode");
  const forgot = forgotButton(screen);
  // Also true while no user is chosen; only a user marked with usingDefaultPasscode does without.
  const needsPasscode = () => !data.currentSelectedUser?.usingDefaultPasscode;
  const showPasscode = () => {
    // With a single user the field and the button show in any case.
    for (const control of [passcode, forgot]) control.setVisible(!data.multiUser || needsPasscode());
  };
  const onUserChange = () => {
    // What was typed for one user must not stay for the next. A user with the default passcode
    // needs no clearing here, since the field is hidden and submit sends null.
    if (needsPasscode()) passcode.input.setValue("");
    passcode.clearError();
    showPasscode();
  };
  // Has to run before showPasscode, which depends on the user that userChoice settles.
  const users = data.multiUser ? userChoice(screen, onUserChange) : [];
  showPasscode();

  const chooseFingerprint = (isSelected: boolean) => {
    // Kept in a member of its own, so fingerprintScanEnabled still tells what was set when the
    // screen came.
    data.newFingerprintScanEnabled = isSelected;
  };
  const fingerprint = offersFingerprint(data)
    ? [fingerprintPanel(Boolean(data.fingerprintScanEnabled), chooseFingerprint)]
    : [];
  if (data.fingerprintScanEnabled) {
    iab.triggerEventForJsView("FINGERPRINT", data);
    // Showing a screen ends the busy state.
    screen.later(1, () => laterModules.use(() => iab.busy.open()));
  }

  // Nothing tells whether the vault of the time before several users has a passcode.
  const mayBeEmpty = data.multiUserInfo?.shouldMigrateToMultiUserMode && !data.currentSelectedUser;
  // An empty passcode is refused unless mayBeEmpty holds, and then goes out as "". For a user with
  // the default passcode null is sent, so the two cases stay distinct.
  const submit = () => {
    if (needsPasscode() && !passcode.value && !mayBeEmpty) screen.refuse(passcode, text("SCR_ENTER_PASSCODE_EMPTY"));
    else screen.send("SUBMIT", { unlockPasscode: needsPasscode() ? passcode.value : null });
  };
  const ok = okButton(submit);
  screen.onEnter(submit);
  screen.focusWhenShown(() => ok, FOCUS_DELAY);
  // The page object is shared, so this replaces the handler of an earlier screen, which would show
  // the complaint at its own field.
  iab.setErrorText = (_key, complaint) => screen.refuseAttempt(passcode, complaint);

  const heading = title("unlock_title", text("SCR_ENTER_PASSCODE_TITLE"));
  const controls = [
    introduction("unlock_panel", [badge("lock"), heading]).addStyleClass("korvLogonCentred"),
    ...users,
    ...passcode.controls,
    ...fingerprint,
    ok,
    forgot,
  ];
  // Registering another user is offered only where no migration to several users is pending.
  if (data.multiUser && !data.multiUserInfo?.shouldMigrateToMultiUserMode) {
    const register = () => screen.send("NEWUSER");
    controls.push(quietButton(nextId("button_regNewUser"), "SCR_ENTER_PASSCODE_REG_NEW_USER", register));
  }
  return controls;
});

/** Keeps the chosen user in the record. */
function userChoice({ data }: Screen, onChange: () => void): Control[] {
  const { userList, currentUser, lastLoginUser } = data.multiUserInfo ?? {};
  const users: DeviceUser[] = userList ?? [];
  // Ids are compared as texts, so 7 and "7" match. A null or undefined id finds nobody, not even a
  // user who has no id.
  const find = (id: unknown) => users.find((user) => id != null && String(user.deviceUserId) === String(id));
  // An id that isn't in the list falls through to the next source: the current user, the choice
  // already in the record, the last one to log in, the first in the list. With an empty list the
  // result may be undefined.
  data.currentSelectedUser = find(currentUser) ?? data.currentSelectedUser ?? find(lastLoginUser) ?? users[0];

  const label = new InvisibleText("userSelectBox-name").setText(text("FLD_USER_LABEL"));
  const items = users.map((user) => new Item().setKey(user.deviceUserId).setText(user.displayName));
  const select = new Select("userSelectBox", { width: "100%", items }).addAriaLabelledBy(label);
  select.setSelectedKey(data.currentSelectedUser?.deviceUserId).attachChange(() => {
    data.currentSelectedUser = find(select.getSelectedKey());
    onChange();
  });
  return [select, label];
}

const FORGOT = "SCR_ENTER_PASSCODE_FORGOT_PASSCODE";

function forgotButton(screen: Screen): Button {
  let dialog: Dialog | undefined;
  return quietButton("button_forgotPasscode", FORGOT, () => {
    // Built at the first press and reused; the title is set anew at each opening, since the chosen
    // user may have changed in between.
    dialog ??= forgotDialog(screen);
    const { multiUser, currentSelectedUser } = screen.data;
    // Whoever has just taken the device may not have seen that another user is still chosen.
    const owner = multiUser && currentSelectedUser?.displayName;
    dialog.setTitle(owner ? `${owner}: ${text(FORGOT)}` : text(FORGOT)).open();
  });
}

/**
 * Puts a question before the deletion: FORGOT is sent only by the confirm button, while cancel
 * gets no handler here and is just passed to question.
 */
function forgotDialog(screen: Screen): Dialog {
  const warning = new Text().setText(text(`${FORGOT}_CONFIRM`, screen.appName));
  const confirm = new Button({ type: "Reject" }).setText(text(`${FORGOT}_DELETE`));
  const cancel = new Button().setText(text("BUTTON_CANCEL"));
  const dialog = question(screen.view, nextId("confirm_forgot_passcode"), text(FORGOT), warning, [confirm, cancel]);
  confirm.attachPress(() => screen.send("FORGOT"));
  // One key too many must not wipe the device.
  return dialog.setInitialFocus(cancel);
}
