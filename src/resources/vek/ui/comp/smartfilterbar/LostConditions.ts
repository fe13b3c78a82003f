import MessageBox from "vek/m/MessageBox";
import SelectionVariant from "vek/ui/generic/app/navigation/service/SelectionVariant";
import getText from "../getText";

type Labels = Record<string, string>;

/**
 * The conditions of a view for fields that a later version of the service has no more. The view keeps them until the user
 * gives them up: the field may come back, and nobody must take all records for those that the view once found.
 */
export default class LostConditions {
  private selection = new SelectionVariant();
  private labels: Labels = {};

  /** Takes what a view holds for none of the named fields. */
  take(view: SelectionVariant, labels: Labels, known: Set<string>): void {
    this.selection = new SelectionVariant();
    this.labels = labels;
    for (const name of view.getPropertyNames()) {
      if (!known.has(name)) this.selection.massAddSelectOption(name, view.getValue(name) ?? []);
    }
  }

  /** Puts them back into what is stored. */
  addTo(selection: SelectionVariant, labels: Labels): void {
    for (const name of this.names) {
      selection.massAddSelectOption(name, this.selection.getValue(name) ?? []);
      if (this.labels[name]) labels[name] = this.labels[name];
    }
  }

  /** Names them to the user, who decides whether the view goes on holding them. */
  tell(onDropped: () => void): void {
    const { names, selection } = this;
    if (!names.length) return;
    const drop = getText("FILTER_LOST_DROP");
    const list = names.map((name) => this.labels[name] ?? name).join(", ");
    MessageBox.warning(getText("FILTER_LOST_HINT", [list]), {
      title: getText("FILTER_LOST"),
      actions: [drop, MessageBox.Action.CLOSE],
      initialFocus: MessageBox.Action.CLOSE,
      onClose: (action) => {
        if (action !== drop || this.selection !== selection) return;
        this.selection = new SelectionVariant();
        onDropped();
      },
    });
  }

  private get names(): string[] {
    return this.selection.getPropertyNames();
  }
}
