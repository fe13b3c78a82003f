import { text } from "../client";

/** Asks whether to delete the app's data, for the reason that the texts of that key give. */
export default function askForReset(reason: string, reset: () => void, later: () => void): void {
  // The first button has the focus, and its user may just be typing.
  const buttons = [text("later"), text("clear_all_app_settings")];
  const answered = (button: number) => (button === 2 ? reset() : later());
  container.dialogs.confirm(text(reason), answered, text(`${reason}_title`), buttons);
}
