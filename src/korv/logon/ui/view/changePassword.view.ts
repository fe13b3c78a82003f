/*
 * Asks for a new password twice and sends it as newPassword once both fields agree. Otherwise
 * nothing is sent, and the second field shows the complaint.
 */
import { cancelButton, introduction, okButton, paragraph, title } from "../frame/controls";
import defineScreen from "../frame/defineScreen";
import Field from "../frame/Field";
import { text } from "../texts";

const KEY = "SCR_CHANGE_PASSWORD";

defineScreen("changePassword", { boxId: "changePasswordScreen", footerId: "panel_footer_hbox" }, (screen) => {
  // The context holds the old password, which must neither show nor travel.
  screen.data = {};
  // Unlike the first field, this one is given no member of the record.
  const second = Field.of("ConfirmPassword_item", "Password", text(`${KEY}_PLACEHOLDER_CONFIRM_PASSWORD`));
  const first = Field.of("Password_item", "Password", text(`${KEY}_PLACEHOLDER_PASSWORD`), "password");
  // Editing the first field may settle the mismatch, so the complaint at the second goes.
  first.onEdit(() => second.clearError());

  function submit(): void {
    // Compared exactly as typed: "abc" and "Abc" differ, and so does a trailing space.
    if (first.value === second.value) screen.send("SUBMIT", { newPassword: first.value });
    else screen.refuseSoon(second, text(`${KEY}_MUST_MATCH`));
  }

  screen.focusWhenShown(() => first.input);
  return [
    introduction("demo_mode_description_panel", [
      title("change_password_toolbar_label", text(`${KEY}_SHORT_SCREEN_TITLE`)).addStyleClass("korvLogonTitleLarge"),
      paragraph("change_password_explain_text", text(`${KEY}_EXPLAIN`, screen.appName)),
    ]),
    ...first.controls,
    ...second.controls,
    okButton(submit),
    cancelButton("cancel_password_change", () => screen.send("CANCEL")),
  ];
});
