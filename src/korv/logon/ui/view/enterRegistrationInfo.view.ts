import { cancelButton, httpsBox, introduction, okButton, paragraph, title } from "../frame/controls";
import defineScreen from "../frame/defineScreen";
import destinationOf from "../frame/destinationOf";
import Field from "../frame/Field";
import { text } from "../texts";

const FRAME = { boxId: "enterRegistrationInfoScreen", footerId: "panel_hbox", isSheet: true } as const;
const KEY = "SCR_ENTER_REGISTRATION_INFO";
const FOCUS_DELAY = 300;

defineScreen("enterRegistrationInfo", FRAME, (screen) => {
  const { data } = screen;
  data.user ??= "";
  data.password ??= "";

  // A hidden field still sends its value.
  const isShown = (name: string) => !data.custom?.hiddenFields?.includes(name);
  const field = (name: string, key: string) =>
    Field.of(name, name === "password" ? "Password" : "Text", text(`${KEY}_${key}`), name).setVisible(isShown(name));
  const host = field("serverHost", "HOST");
  const user = field("user", "USERNAME");
  const password = field("password", "PASSWORD").showError(data.valueStateText);
  const path = field("resourcePath", "URLSUFFIX");
  const https = httpsBox(data.https).setVisible(isShown("https"));
  const port = field("serverPort", "PORT");
  const farm = field("farmId", "COMPANYID");
  const security = field("securityConfig", "SECURITYCONFIG");

  const heading = paragraph("reg_destination_text", text(`${KEY}_DESTINATION`));
  const destination = paragraph("reg_destination", "").addStyleClass("korvLogonDestination");
  const warning = paragraph("reg_unencrypted", text(`${KEY}_UNENCRYPTED`)).addStyleClass("korvLogonError");

  /** The fields are mostly hidden, and a narrow one shows only how an address begins. */
  function nameDestination(serverHost = host.value, serverPort: string | number = port.value): void {
    const isEncrypted = https.getSelected();
    const name = destinationOf({ serverHost, serverPort, https: isEncrypted });
    destination.setText(name);
    for (const each of [heading, destination]) each.setVisible(Boolean(name));
    warning.setVisible(Boolean(name) && !isEncrypted);
  }
  for (const each of [host, port]) each.onEdit(() => nameDestination());
  https.attachSelect(() => nameDestination());
  nameDestination(data.serverHost, data.serverPort ?? "");

  function submit(): void {
    delete data.custom;
    screen.send("SUBMIT", {
      serverHost: host.value,
      user: user.value.trim(),
      password: password.value,
      resourcePath: path.value,
      https: String(https.getSelected()),
      serverPort: port.value,
      farmId: farm.value || null,
      securityConfig: security.value,
    });
  }

  const ok = okButton(submit);
  screen.onEnter(submit, [user, password]);
  screen.focusWhenShown(() => ok, FOCUS_DELAY);
  return [
    introduction("reg_instr_panel", [
      title("reg_title", text(`${KEY}_TITLE`)),
      paragraph("reg_instr_text", text(`${KEY}_INSTRUCTIONS`)),
      heading,
      destination,
      warning,
    ]),
    ...[host, user, password, path].flatMap((each) => each.controls),
    https,
    ...[port, farm, security].flatMap((each) => each.controls),
    ok,
    cancelButton("cancel_registration", () => screen.send("CANCEL")),
  ];
});
