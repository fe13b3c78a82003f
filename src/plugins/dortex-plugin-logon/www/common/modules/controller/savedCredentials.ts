// Offers to keep what the user types into a login form of the app's main page, and fills it in again.
import { askPermission } from "../../../../../common/askPermission";
import LoginForm, { NEVER, NOT_NOW, SAVE } from "../../../../../common/LoginForm";
import { isSet } from "../flags";
import utils from "../LogonUtils";
import { get, set } from "./launchers";

const SWITCH = "allowSavingFormCredentials";

const ignore = () => {};
const debug = (message: string) => vek.Logger?.debug(message);

/** The request proxy reads the same switch for the pages of the in-app browser. */
export function persistAllowSaveFormCredentialsConfig(isAllowed: unknown): void {
  set(ignore, ignore, SWITCH, String(isSet(isAllowed)));
}

/** Only a vault that is protected by the user's own passcode is trusted with them. */
export function offerSavedCredentials(): void {
  const checkPasscode = () =>
    vek.logon.Core.getState(
      ({ defaultPasscodeUsed }) => defaultPasscodeUsed || watchLoginForm(),
      () => debug("Failed to get Logon state to see if the passcode is enabled."),
    );
  get((isAllowed) => isAllowed === "true" && checkPasscode(), utils.debugJSON, SWITCH);
}

function watchLoginForm(): void {
  const form = LoginForm.find();
  if (!form) return;
  const suffix = location.protocol + location.host + location.pathname + form.name;
  const watch = (json?: string | null) =>
    form.watch(json, (submit) => askPermission((button) => storeAnswer(button, form, suffix, submit)));
  const readSaved = () => get<string>(watch, () => watch(), `formCredentials${suffix}`);
  get((never) => never || readSaved(), readSaved, `userSaidNever${suffix}`);
}

/** The submission leaves the page, so it waits for the vault. */
function storeAnswer(button: number, form: LoginForm, suffix: string, submit: () => void): void {
  const store = (prefix: string, value: string | null, logs: { done?: string; failed: string }, next: () => void) => {
    const logAndGoOn = (message?: string) => () => {
      if (message) debug(message);
      next();
    };
    set(logAndGoOn(logs.done), logAndGoOn(logs.failed), prefix + suffix, value);
  };
  const saveLogs = {
    done: `Saved form credentials for form with name: ${form.name}`,
    failed: "Failed to save logon form credentials.",
  };
  const clearLogs = {
    done: `Cleared form credentials for form with name: ${form.name}`,
    failed: "Failed to clear saved logon form credentials.",
  };
  const noteNever = () =>
    store("userSaidNever", "true", { failed: "Failed to save user's choice to never save credentials." }, submit);

  if (button === SAVE) store("formCredentials", form.readFields(), saveLogs, submit);
  else if (button === NOT_NOW) store("formCredentials", null, clearLogs, submit);
  else if (button === NEVER) store("formCredentials", null, clearLogs, noteNever);
  else submit();
}
