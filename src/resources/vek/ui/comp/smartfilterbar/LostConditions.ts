import MessageBox from "vek/m/MessageBox";
import SelectionVariant, { type Range } from "vek/ui/generic/app/navigation/service/SelectionVariant";
import getText from "../getText";

type Labels = Record<string, string>;

/**
 * The conditions of a view that fit no field of the service's present version: the field has gone, or has another type. The
 * view keeps them until the user gives them up: the field may come back, and nobody must take all records for those that
 * the view once found.
 */
export default class LostConditions {
  private selection = new SelectionVariant();
  private labels: Labels = {};
  /** What the user was told of last. */
  private told?: SelectionVariant;

  /** Takes what a view holds for none of the fields. */
  take(view: SelectionVariant, labels: Labels, fits: (name: string, range: Range) => boolean): void {
    const selection = new SelectionVariant();
    for (const name of view.getPropertyNames()) {
      const lost = view.getValue(name)?.filter((range) => !fits(name, range));
      if (lost?.length) selection.massAddSelectOption(name, lost);
    }
    this.labels = labels;
    // A page can open the same view again while its user still reads what has gone.
    if (selection.toJSONString() !== this.selection.toJSONString()) this.selection = selection;
  }

  get areTold(): boolean {
    return this.told === this.selection;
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
    this.told = selection;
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
