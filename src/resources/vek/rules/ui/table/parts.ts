// The controls around the grid of a decision table. They follow its model "dtModel".
import Button from "vek/m/Button";
import Dialog from "vek/m/Dialog";
import FlexBox from "vek/m/FlexBox";
import Label from "vek/m/Label";
import Link from "vek/m/Link";
import Text from "vek/m/Text";
import Title from "vek/m/Title";
import Toolbar from "vek/m/Toolbar";
import ToolbarSpacer from "vek/m/ToolbarSpacer";
import type Control from "vek/ui/core/Control";
import Device from "vek/ui/Device";
import getText from "../getText";

/**
 * What the toolbar's buttons set off. `openInsertMenu` receives the button that was pressed, so
 * the menu has something to open at.
 */
interface Actions {
  deleteRows(): void;
  openInsertMenu(button: Button): void;
  openSettings(): void;
}

/** A binding that is true while all of the flags are; one that begins with "!" must be false. */
const allOf = (...flags: string[]) => ({
  parts: flags.map((flag) => ({ path: `dtModel>/${flag.replace("!", "")}` })),
  // Both sides are booleans, and a flag passes when they agree: "isRead" with true gives false ===
  // false, "!newTable" with false or undefined gives true === true. The values arrive in the order
  // of `parts`, which is why `at` finds the right flag.
  formatter: (...values: unknown[]) => values.every((value, at) => !value === flags[at].startsWith("!")),
});
/**
 * A function, so that the toolbar button and the link each get a binding object of their own.
 */
const maySetUp = () => allOf("isRead", "enableSettings", "editable");

const parts = {
  createToolbar(titleId: string, { deleteRows, openInsertMenu, openSettings }: Actions): Toolbar {
    const button = (icon: string, textKey: string, enabled: ReturnType<typeof allOf>, press: () => void) =>
      new Button({ icon: `vek-icon://${icon}`, type: "Transparent", tooltip: getText(textKey), enabled, press });
    // The handler reads `insert` only when the button is pressed, and by then the constant has
    // been assigned.
    const insert: Button = button("add", "insertRow", allOf("isRead", "!newTable"), () => openInsertMenu(insert));
    return new Toolbar({
      design: "Transparent",
      enabled: "{dtModel>/editable}",
      content: [
        new Title(titleId, { text: getText("decisionTable") }),
        new ToolbarSpacer(),
        button("delete", "delete", allOf("!newTable", "isAtLeastOneRowSelected"), deleteRows),
        insert,
        button("action-settings", "tableSettings", maySetUp(), openSettings),
      ],
    });
  },

  createBlankContent(openSettings: () => void): FlexBox {
    // Enabled under the same conditions as the settings button in the toolbar, so both ways into
    // the dialog open and close together.
    const link = new Link({ text: ` ${getText("settings")}`, enabled: maySetUp(), press: openSettings });
    return new FlexBox({
      justifyContent: "Center",
      wrap: "Wrap",
      items: [
        new Label({ text: getText("start") }),
        new Text({ text: "\u00a0" }),
        link.addStyleClass("vekRULDecisionTableLink"),
      ],
    }).addStyleClass("vekUiMediumMargin vekRULDecisionTableBlank");
  },

  /** It ends when it has closed. */
  createSettingsDialog(settings: Control, beforeClose: () => void): Dialog {
    const text = getText("applyChangesBtn");
    const dialog: Dialog = new Dialog({
      title: getText("tableSettings"),
      contentWidth: "90%",
      stretch: Device.system.phone,
      content: [settings],
      buttons: [new Button({ text, tooltip: text, type: "Emphasized", press: () => dialog.close() })],
      beforeClose,
      // Destroying waits until the dialog has closed. Its content goes with it, so each opening
      // needs a new `settings` control.
      afterClose: () => dialog.destroy(true),
    });
    // Not yet open: that is left to the caller.
    return dialog;
  },
};

export default parts;
