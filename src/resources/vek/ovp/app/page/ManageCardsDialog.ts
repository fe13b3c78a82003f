/*
 * Builds a table with one row per card, a name and a switch, from a list and callbacks that the
 * caller hands in. The switches write into the dialog's model, and the caller receives that list
 * when the user presses OK. Cancelling drops it, and a confirmed reset bypasses it.
 */
import Button from "vek/m/Button";
import Column from "vek/m/Column";
import ColumnListItem from "vek/m/ColumnListItem";
import Dialog from "vek/m/Dialog";
import MessageBox from "vek/m/MessageBox";
import Switch from "vek/m/Switch";
import Table from "vek/m/Table";
import Text from "vek/m/Text";
import Device from "vek/ui/Device";
import type Context from "vek/ui/model/Context";
import JSONModel from "vek/ui/model/json/JSONModel";
import getText from "../../getText";
import type { CardVisibility } from "../configuration";

interface Choices {
  cards: CardVisibility[];
  nameOf(cardId: string): string;
  save(cards: CardVisibility[]): void;
  reset(): void;
}

/** Lets the user switch cards on and off. It works on a copy, opens at once, and ends when it has closed. */
export default class ManageCardsDialog {
  readonly dialog: Dialog;
  private readonly choices: Choices;

  constructor(choices: Choices) {
    this.choices = choices;
    const model = new JSONModel({ cards: structuredClone(choices.cards) });
    // A list binding ends at the model's size limit, so without this a long card list could lose
    // rows.
    model.setSizeLimit(choices.cards.length);
    const table = new Table("vekOVPHideCardsTable", {
      backgroundDesign: "Transparent",
      showSeparators: "Inner",
      columns: [new Column({ vAlign: "Middle" }), new Column({ vAlign: "Middle", hAlign: "End", width: "4.94rem" })],
      items: { path: "/cards", factory: (id: string, context: Context) => this.createRow(id, context) },
    }).addStyleClass("vekOVPHideCardsTable");
    const save = () => {
      choices.save(model.getProperty("/cards"));
      this.dialog.close();
    };
    this.dialog = new Dialog({
      title: getText("hideCardsBtn_title"),
      contentWidth: "29.6rem",
      contentHeight: "50%",
      stretch: Device.system.phone,
      content: table,
      buttons: [
        new Button("manageCardsResetBtn", { text: getText("resetBtn"), press: () => this.askForReset() }),
        new Button("manageCardsokBtn", { text: getText("okBtn"), type: "Emphasized", press: save }),
        new Button("manageCardsCancelBtn", { text: getText("cancelBtn"), press: () => this.dialog.close() }),
      ],
      // Destroying also frees the fixed ids of the table and buttons for the next dialog.
      afterClose: () => this.dialog.destroy(),
    });
    this.dialog.addStyleClass("vekOVPCardsVisibilityDialog").setModel(model);
    // The rows exist only once the model is set, so the first one can't be fetched earlier.
    this.dialog.setInitialFocus(table.getItems()[0]).open();
  }

  destroy(): void {
    if (this.dialog.bIsDestroyed) return;
    // The confirmation is a popup of its own, which would outlast the dialog if it were still
    // open.
    vek.ui.getCore().byId("resetCardsConfirmation")?.destroy();
    this.dialog.destroy();
  }

  private createRow(id: string, context: Context): ColumnListItem {
    // Passed through the setter, since a brace in a name given to the constructor would be read as
    // a binding.
    const name = new Text().setText(this.choices.nameOf(context.getProperty("id")));
    const dim = (isOff: boolean) => {
      row.toggleStyleClass("vekOVPHideCardsTableItem", isOff);
      name.toggleStyleClass("vekOVPHideCardsDisabledCell", isOff);
    };
    const toggle: Switch = new Switch({
      state: "{visibility}",
      customTextOn: " ",
      customTextOff: " ",
      tooltip: getText("hideCards_switchTooltip"),
      ariaLabelledBy: name,
      change: () => dim(!toggle.getState()),
    });
    const row = new ColumnListItem(id, { cells: [name, toggle] });
    // Gives the row its first look; later the switch's change event does. Visibility false makes
    // isOff true, which sets both style classes.
    dim(!context.getProperty("visibility"));
    return row;
  }

  private askForReset(): void {
    MessageBox.show(getText("reset_cards_confirmation_msg"), {
      id: "resetCardsConfirmation",
      icon: MessageBox.Icon.QUESTION,
      title: getText("reset_cards_confirmation_title"),
      actions: [MessageBox.Action.OK, MessageBox.Action.CANCEL],
      onClose: (action) => {
        // Any other way of closing the question leaves the dialog open with the switches as they
        // are.
        if (action !== MessageBox.Action.OK) return;
        this.choices.reset();
        this.dialog.close();
      },
    });
  }
}
