/*
 * Asks for an email address in a single field and hands it on with SUBMIT just as it was typed,
 * neither trimmed nor checked here. Cancelling sends CANCEL without any values.
 */
import { badge, cancelButton, introduction, okButton, title } from "../frame/controls";
import defineScreen from "../frame/defineScreen";
import Field from "../frame/Field";
import { text } from "../texts";

defineScreen("enterEmail", { boxId: "enterEmailScreen", footerId: "panel_footer_hbox" }, (screen) => {
  const email = Field.of("Email_item", "Email", text("FLD_EMAIL_LABEL"), "email");
  const heading = title("email_header_toolbar_label", text("SCR_ENTER_EMAIL_HEADER_TEXT"));
  return [
    introduction("email_header_panel", [badge("mail"), heading]).addStyleClass("korvLogonCentred"),
    ...email.controls,
    okButton(() => screen.send("SUBMIT", { email: email.value })),
    cancelButton("button_cancel", () => screen.send("CANCEL")),
  ];
});
