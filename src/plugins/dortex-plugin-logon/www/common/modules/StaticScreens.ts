import type { ClassicDescriptor, FieldDescriptor } from "./screens/types";

type Attributes = Omit<FieldDescriptor, "uiKey" | "type">;

const field =
  (type: FieldDescriptor["type"]) =>
  (uiKey: string, attributes?: Attributes): FieldDescriptor => ({ uiKey, ...(type && { type }), ...attributes });
const text = field(undefined);
const password = field("password");
const number = field("number");
const toggle = field("switch");
const button = (uiKey: string, actionId: string, more?: Attributes) => field("button")(uiKey, { actionId, ...more });
const link = (uiKey: string, actionId: string, more?: Attributes) =>
  button(uiKey, actionId, { ...more, styleClass: "korvLogonLink" });

const SUBMIT = { submit: {} };
const CANCEL = { cancel: {} };
const BOTH = { ...SUBMIT, ...CANCEL };
const HIDDEN = { visible: false };
const READ_ONLY = { editable: false, enabled: false };
const TWICE = { confirm: ["SUBMIT"] };

const credentials = { user: text("FLD_USER"), password: password("FLD_PASS") };
const communicatorId = text("FLD_COMMUNICATORID", { default: "REST", ...HIDDEN });
const ssoFields = { ssoPasscode: password("FLD_SSOPIN"), forgot: link("FLD_FORGOT_SSOPIN", "FORGOT") };
const changeFields = { oldPasscode: password("FLD_OLDPASSCODE"), passcode: password("FLD_NEWPASSCODE", TWICE) };
const enable = button("FLD_ENABLE_PASSCODE", "ENABLE");
const disable = button("FLD_DISABLE_PASSCODE", "DISABLE");
const change = button("ACT_CHANGE_PASSCODE", "CHANGE");

const TABLE: Record<string, [ClassicDescriptor["nav"], ClassicDescriptor["fields"]]> = {
  SCR_MOCKSCREEN: [BOTH, { mockparameter: text("FLD_MOCKLABEL") }],
  SCR_SSOPIN_SET: [BOTH, { ...ssoFields, skip: link("FLD_SKIP_SSOPIN", "SKIP", { confirmKey: "CNF_SKIP_SSOPIN" }) }],
  SCR_SSOPIN_CHANGE: [
    { ...SUBMIT, cancel: { uiKey: "BTN_SKIP_SSOPIN", confirmKey: "CNF_SKIP_SSOPIN", actionId: "SKIP" } },
    ssoFields,
  ],
  SCR_ENTER_BRENNIC_CREDENTIAL: [
    SUBMIT,
    { brennicUser: text("FLD_BRENNIC_USER"), brennicPassword: password("FLD_BRENNIC_PASSWORD") },
  ],
  SCR_ENTER_CREDENTIALS: [
    BOTH,
    {
      ...credentials,
      serverHost: text("FLD_HOST", HIDDEN),
      serverPort: number("FLD_PORT", HIDDEN),
      communicatorId,
      https: toggle("FLD_IS_HTTPS", { default: false, ...HIDDEN }),
      securityConfig: text("FLD_SECCONF", HIDDEN),
    },
  ],
  SCR_UNLOCK: [
    SUBMIT,
    {
      unlockPasscode: password("FLD_PASSCODE"),
      forgot: link("FLD_FORGOT_PASSCODE", "FORGOT", { confirmKey: "CNF_FORGOT_PASSCODE" }),
    },
  ],
  SCR_REGISTRATION: [
    BOTH,
    {
      serverHost: text("FLD_HOST", { editable: true }),
      ...credentials,
      resourcePath: text("FLD_RESOURCE_PATH"),
      https: toggle("FLD_IS_HTTPS", { default: false, visible: true }),
      serverPort: number("FLD_PORT", { editable: true, visible: true }),
      farmId: text("FLD_FARMID"),
      communicatorId,
      securityConfig: text("FLD_SECCONF", { visible: true }),
    },
  ],
  SCR_SHOW_REGISTRATION: [
    CANCEL,
    {
      user: text("FLD_USER", READ_ONLY),
      serverHost: text("FLD_HOST", READ_ONLY),
      serverPort: number("FLD_PORT", READ_ONLY),
      communicatorId: text("FLD_COMMUNICATORID", READ_ONLY),
      https: toggle("FLD_IS_HTTPS", { enabled: false }),
    },
  ],
  SCR_BRENNIC_CERTIFICATE_REGISTRATION: [BOTH, { ...credentials, communicatorId }],
  SCR_BRENNIC_USERPASS_REGISTRATION: [BOTH, { ...credentials, communicatorId }],
  SCR_BRENNIC_MANUAL_REGISTRATION: [
    BOTH,
    {
      ...credentials,
      mobileUser: text("FLD_MOBILE_USER"),
      activationCode: password("FLD_ACTIVATION_CODE"),
      communicatorId,
    },
  ],
  SCR_SET_PASSCODE_OPT_OFF: [SUBMIT, { passcode: password("FLD_PASSCODE", { default: null, ...HIDDEN }), enable }],
  SCR_SET_PASSCODE_OPT_ON: [SUBMIT, { passcode: password("FLD_PASSCODE", TWICE), disable }],
  SCR_SET_PASSCODE_MANDATORY: [SUBMIT, { passcode: password("FLD_PASSCODE", TWICE) }],
  SCR_CHANGE_PASSCODE_OPT_OFF: [
    BOTH,
    {
      oldPasscode: password("FLD_PASSCODE", { visible: true }),
      passcode: password("FLD_NEWPASSCODE", { default: null, ...HIDDEN }),
      enable,
    },
  ],
  SCR_CHANGE_PASSCODE_OPT_ON: [BOTH, { ...changeFields, disable }],
  SCR_CHANGE_PASSCODE_MANDATORY: [BOTH, changeFields],
  SCR_MANAGE_PASSCODE_OPT_ON: [CANCEL, { disable: button("ACT_DISABLE_PASSCODE", "DISABLE"), change }],
  SCR_MANAGE_PASSCODE_OPT_OFF: [CANCEL, { enable: button("ACT_ENABLE_PASSCODE", "ENABLE") }],
  SCR_MANAGE_PASSCODE_MANDATORY: [BOTH, { change }],
  SCR_CHANGE_PASSWORD: [BOTH, { newPassword: password("FLD_NEWPASSWORD") }],
  SCR_ENTER_EMAIL: [BOTH, { email: text("FLD_EMAIL") }],
};

// Each screen gets records of its own, so that an app's change to one leaves the others alone.
const screens = new Map<string, ClassicDescriptor>(
  Object.entries(TABLE).map(([id, [nav, fields]]) => [id, structuredClone({ id, nav, fields })]),
);

/** The descriptors from which the logon page's classic form builds its screens. */
const staticScreens = {
  /** The table's own record, not a copy. */
  getScreen: (screenId: string): ClassicDescriptor | undefined => screens.get(screenId),
};

declare global {
  interface VekLogonNamespace {
    StaticScreens: typeof staticScreens;
  }
}

vek.logon ??= {} as VekLogonNamespace;
vek.logon.StaticScreens = staticScreens;

export default staticScreens;
