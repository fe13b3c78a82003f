import type Button from "../Button";
import type ColumnListItem from "../ColumnListItem";
import getText from "../helpers/getText";
import OverflowToolbarButton from "../OverflowToolbarButton";
import OverflowToolbarLayoutData from "../OverflowToolbarLayoutData";

export type Move = keyof typeof MOVES;

const MOVES = {
  Top: { icon: "collapse-group", key: "COLUMNSPANEL_MOVE_TO_TOP", priority: "Low", group: 2 },
  Up: { icon: "slim-arrow-up", key: "COLUMNSPANEL_MOVE_UP", priority: "High", group: 1 },
  Down: { icon: "slim-arrow-down", key: "COLUMNSPANEL_MOVE_DOWN", priority: "High", group: 1 },
  Bottom: { icon: "expand-group", key: "COLUMNSPANEL_MOVE_TO_BOTTOM", priority: "Low", group: 2 },
} as const;
const MARKED = "vekMP13nColumnsPanelItemSelected";

/** The marked row of a panel's table, and the buttons that move it. */
export default class MarkedRow {
  row?: ColumnListItem;
  readonly buttons: readonly Button[];

  constructor(move: (to: Move) => void) {
    this.buttons = (["Top", "Up", "Down", "Bottom"] as const).map((to) => createButton(to, () => move(to)));
  }

  mark(row?: ColumnListItem): void {
    this.row?.removeStyleClass(MARKED);
    this.row = row?.addStyleClass(MARKED);
  }

  allow(up: boolean, down: boolean): void {
    for (const [index, button] of this.buttons.entries()) button.setEnabled(index < 2 ? up : down);
  }

  /** Shows where the row is now. It takes the focus from a button that has moved it as far as it goes. */
  reveal(): void {
    const { row } = this;
    if (!row?.getDomRef()) return;
    const losesFocus = this.buttons.some(
      (button) => !button.getEnabled() && button.getDomRef() === document.activeElement,
    );
    vek.ui.getCore().applyChanges();
    row.getDomRef()?.scrollIntoView({ block: "nearest" });
    if (losesFocus) row.focus();
  }
}

function createButton(to: Move, press: () => void): Button {
  const { icon, key, priority, group } = MOVES[to];
  const layoutData = new OverflowToolbarLayoutData({ priority, group });
  const button = new OverflowToolbarButton({ icon: `vek-icon://${icon}`, layoutData, press });
  return button.setText(getText(key)).setTooltip(getText(key));
}
