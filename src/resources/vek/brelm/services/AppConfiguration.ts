import type Control from "vek/ui/core/Control";

let place: ((button: Control) => void) | undefined;

const AppConfiguration = {
  /** The buttons stand in the header of the open app, and end with it. */
  addApplicationSettingsButtons(buttons: Control[]): void {
    for (const button of buttons) place?.(button);
  },

  /** The shell says where the buttons go. */
  _setPlace(add: typeof place): void {
    place = add;
  },
};

export default AppConfiguration;
