import Button from "vek/m/Button";
import type Dialog from "vek/m/Dialog";
import Text from "vek/m/Text";
import { badge, introduction, okButton, paragraph, question, quietButton, title } from "../frame/controls";
import defineScreen from "../frame/defineScreen";
import Field from "../frame/Field";
import type Screen from "../frame/Screen";
import { iab, nextId } from "../pageObject";
import { text } from "../texts";

const FRAME = { boxId: "EnterSSOPasscodeScreen", footerId: "panel_hbox", alwaysShowsFooter: true } as const;
const KEY = "SCR_ENTER_SSO_PASSCODE";

defineScreen("enterSSOPasscode", FRAME, (screen) => {
  const { data } = screen;
  data.ssoPasscode ??= "";
  const passcode = Field.of("Password_item", "Password", text(`${KEY}_ENTER_SSO`), "ssoPasscode");
  passcode.showError(data.valueStateText).input.addStyleClass("korvLogonPasscode");
  const [forgot, skip] = [forgotDialog(screen), skipDialog(screen)];
  screen.focusWhenShown(() => passcode.input);
  return [
    introduction("sso_panel", [
      badge("key"),
      title("sso_title", text(`${KEY}_TITLE`)),
      paragraph("sso_text", text(`${KEY}_INSTRUCTIONS`)),
    ]).addStyleClass("korvLogonCentred"),
    ...passcode.controls,
    okButton(() => screen.send("SUBMIT", { ssoPasscode: passcode.value })),
    quietButton("button_forgotSSOPasscode", `${KEY}_FORGOT_SSO`, () => forgot.open()),
    quietButton("button_skip", `${KEY}_SKIP`, () => skip.open()),
  ];
});

const confirmation = (name: string, press: () => void) =>
  new Button(nextId(name), { type: "Emphasized", press }).setText(text("BUTTON_OK"));

function forgotDialog({ view }: Screen): Dialog {
  const advice = new Text(nextId("forgot_sso_passcode_text")).setText(text(`${KEY}_FORGOT_INSTRUCTIONS`));
  const ok = confirmation("lButton_ok_forgot_soo", () => console.log("Forgot SSO passcode."));
  return question(view, nextId("forgot_sso_passcode"), text(`${KEY}_FORGOT_SSO`), advice, [ok]);
}

function skipDialog({ view, data }: Screen): Dialog {
  const warning = new Text(nextId("skip_sso_passcode_text")).setText(text(`${KEY}_SKIP_CONFIRM`));
  const ok = confirmation("lButton_ok_skip_sso", () => {
    console.log("skip SSO passcode.");
    iab.triggerEventForJsView("SKIP", data);
  });
  const cancel = new Button(nextId("rButton_cancel_skip"), { text: "Cancel" });
  return question(view, nextId("skip_sso_passcode"), text(`${KEY}_SKIP_SSO`), warning, [ok, cancel]);
}
