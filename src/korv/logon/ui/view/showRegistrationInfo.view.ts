import Input from "vek/m/Input";
import Label from "vek/m/Label";
import { button, httpsBox, introduction, title } from "../frame/controls";
import defineScreen from "../frame/defineScreen";
import { iab } from "../pageObject";
import { text } from "../texts";

const FRAME = { boxId: "showRegistrationInfoScreen", footerId: "panel_hbox", isSheet: true } as const;
const VALUES = [
  ["usernameLabel", "user", "FLD_USER_LABEL"],
  ["hostLabel", "serverHost", "FLD_HOST_LABEL"],
  ["portLabel", "serverPort", "FLD_PORT_LABEL"],
  ["communicatorIdLabel", "communicatorId", "FLD_COMMUNICATORID_LABEL"],
];

defineScreen("showRegistrationInfo", FRAME, ({ data }) => {
  data.user ??= "";
  data.password ??= "";
  return [
    introduction("reg_info_panel", [title("reg_info_title", text("SCR_SHOW_REGISTRATION_SCREEN_TITLE"))]),
    ...VALUES.flatMap(([labelId, name, key]) => [
      new Label(labelId, { labelFor: name }).setText(text(key)).addStyleClass("korvLogonLabel"),
      new Input(name, { value: `{/${name}}`, editable: false, enabled: false }),
    ]),
    httpsBox(data.https).setEnabled(false),
    button("cancel_registration", "BUTTON_CANCEL", () => iab.triggerEventForJsView("CANCEL", data)),
  ];
});
