import { SAMPLE } from "../../../server/company/Accounts.js";

export const PASSCODE = "Correct-horse-1";

interface Screen {
  press(id: string): Promise<void>;
  fill(id: string, text: string): Promise<void>;
}

/** What users do on the client's own screens, in whatever browser. */
export function stepsOn({ press, fill }: Screen) {
  const steps = {
    async enter(input: string) {
      await fill("configuration_input-inner", input);
      await press("button_ok");
    },

    async signInWith(input: string) {
      await press("button_log_in");
      await steps.enter(input);
    },

    async register(password = SAMPLE.password) {
      await fill("user-inner", SAMPLE.user);
      await fill("password-inner", password);
      await press("button_ok");
    },

    async setPasscode() {
      await fill("Password_confirm_item-inner", PASSCODE);
      await fill("Password_item-inner", PASSCODE);
      await press("button_ok");
    },

    async unlock(passcode = PASSCODE) {
      await fill("Password_item-inner", passcode);
      await press("button_ok");
    },
  };
  return steps;
}
