import i18n from "../dortex-plugin-i18n/www/i18n";

/** Asks whether to save the input of a login form. `LoginForm` names the answers. */
export function askPermission(answered: (button: number) => void): void {
  i18n.load({ path: "korv/logon/i18n", name: "i18n" }, (texts) => {
    const buttons = ["not_now", "save", "never"].map((key) => texts.get(key));
    container.dialogs.confirm(texts.get("ask_user_save_credentials"), answered, texts.get("save_credentials"), buttons);
  });
}
