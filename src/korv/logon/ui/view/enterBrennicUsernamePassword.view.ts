/*
 * Asks for a user name and a password and sends both as typed, leaving any check to the receiver
 * of SUBMIT. A complaint in the record is shown at the password and draws the focus there.
 */
import { badge, cancelButton, introduction, okButton, paragraph, title } from "../frame/controls";
import defineScreen from "../frame/defineScreen";
import Field from "../frame/Field";
import { text } from "../texts";

const FRAME = {
  boxId: "EnterBrennicUsernamePassword",
  contentId: "vbox_page_content",
  footerId: "panel_hbox",
  alwaysShowsFooter: true,
} as const;

defineScreen("enterBrennicUsernamePassword", FRAME, (screen) => {
  const { data } = screen;
  // The members are filled in before the fields that are tied to them by name are made.
  data.brennicUser ??= "";
  data.brennicPassword ??= "";
  const user = Field.of("username_input", "Text", text("SCR_ENTER_BRENNIC_USERNAME"), "brennicUser");
  const password = Field.of("password_input", "Password", text("SCR_ENTER_BRENNIC_PASSWORD"), "brennicPassword");
  password.showError(data.valueStateText);
  // Evaluated after showError has run; without a complaint, the user name comes first.
  screen.focusWhenShown(() => (password.hasError ? password : user).input);
  return [
    introduction("brennic_panel", [
      badge("certificate"),
      title("brennic_title", text("SCR_CERTIFICATE_TITLE")),
      paragraph("brennic_text", text("SCR_ENTER_BRENNIC_INSTRUCTIONS")),
    ]).addStyleClass("korvLogonCentred"),
    ...user.controls,
    ...password.controls,
    okButton(() => screen.send("SUBMIT", { brennicUser: user.value, brennicPassword: password.value })),
    cancelButton("button_cancel", () => screen.send("CANCEL")),
  ];
});
