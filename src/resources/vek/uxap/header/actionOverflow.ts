/*
 * Hides the header actions that do not fit on its line and offers them in an action sheet behind
 * an overflow button. `_prepareActions` comes first and gives visible buttons a twin in the sheet;
 * `_adaptLayout` needs them drawn, measures them and decides which overflow. Both share the map of
 * twins and the list of overflowing actions, which `_releaseActions` resets before the next round.
 */
import type ActionSheet from "vek/m/ActionSheet";
import type Breadcrumbs from "vek/m/Breadcrumbs";
import Button from "vek/m/Button";
import standIns from "vek/m/popover/standIns";
import type { VekEvent } from "vek/ui/base/Event";
import type Control from "vek/ui/core/Control";
import library from "../library";
import type ObjectPageHeader from "../ObjectPageHeader";
import ObjectPageHeaderActionButton from "../ObjectPageHeaderActionButton";
import internalVisibility from "./internalVisibility";

type Action = Button & typeof internalVisibility & { position?: number; getImportance?(): string };

export interface OverflowState {
  _oOverflowActionSheet: ActionSheet;
  _oOverflowButton: Button;
  /** By the action's id: the button that stands for it in the menu. */
  _oActionSheetButtonMap: Record<string, Button>;
  /** The actions that have a twin, until the next drawing. */
  _aAdaptedActions: Action[];
  _aOverflowing: Action[];
  /** The share of the line that the actions may take. */
  _iAvailablePercentageForActions: number;
}

/**
 * The order of the keys is the ranking: a later key means a more important action.
 */
const RANKS: string[] = Object.keys(library.Importance);

/** Moves the actions of a header for which there is no room into a menu. */
const actionOverflow = {
  _prepareActions(this: ObjectPageHeader): void {
    this._releaseActions();
    const actions = this.getActions();
    // A lone action that shows no text gets no twin, and `_adaptActions` leaves actions without
    // one on the line.
    if (actions.length <= 1 && !this._hasOneButtonShowText(actions)) return;
    for (const button of actions.filter((action): action is Button => action instanceof Button)) {
      const action = (
        button instanceof ObjectPageHeaderActionButton ? button : Object.assign(button, internalVisibility)
      ) as Action;
      if (action.getType() === "Default" || action.getType() === "Unstyled") action.setProperty("type", "Transparent");
      // Attached after the type is set, so that this change does not call the header back, but
      // before the check below, so that an invisible action is noticed when it is shown later.
      this._aAdaptedActions.push(action.attachEvent("_change", this._onActionChange, this));
      if (!action.getVisible()) continue;
      this._oActionSheetButtonMap[action.getId()] = this._createActionSheetButton(action);
      this._oOverflowActionSheet.addButton(this._oActionSheetButtonMap[action.getId()]);
    }
  },

  _releaseActions(this: ObjectPageHeader): void {
    for (const action of [...this._aOverflowing]) this._setActionButtonVisibility(action, true);
    for (const action of this._aAdaptedActions.splice(0)) action.detachEvent("_change", this._onActionChange, this);
    this._oOverflowActionSheet.destroyButtons();
    this._oActionSheetButtonMap = {};
  },

  _hasOneButtonShowText([only, ...others]: Control[]): boolean {
    if (others.length > 0 || !(only instanceof Button) || !only.getText()) return false;
    return !(only instanceof ObjectPageHeaderActionButton) || !only.getHideText();
  },

  _createActionSheetButton(action: Button): Button {
    // Hidden until `_adaptOverflow` finds that its action has left the line. A press is passed on
    // to the action.
    return mirror(action, new Button({ visible: false, press: () => action._press() }));
  },

  _onActionChange(this: ObjectPageHeader, event: VekEvent): void {
    const action = event.getSource() as Button;
    const twin = this._oActionSheetButtonMap[action.getId()];
    if (twin) mirror(action, twin);
    // Visibility decides whether an action has a twin at all, so the header must be prepared
    // again; for other changes a new measuring is enough.
    if (event.getParameter("name") === "visible") this.invalidate();
    // Once the action has been drawn with its change.
    else this.lifetime.start("adapt", 0, () => this._adaptLayout());
  },

  _adaptLayout(this: ObjectPageHeader): void {
    const width = this.getDomRef("identifierLine")?.clientWidth;
    // A header that is not drawn, or has no width, cannot be measured and keeps its present state.
    if (!width) return;
    // The share is a fraction: 0.4 of a line of 1000 pixels leaves 400 for the actions.
    const available = width * this._iAvailablePercentageForActions;
    // A hidden action measures 0, so all must be shown before their widths are summed.
    for (const action of [...this._aOverflowing]) this._setActionButtonVisibility(action, true);
    if (this._getActionsWidth() > available) this._adaptActions(available);
    this._adaptOverflow();
    this._adaptObjectPageHeaderIndentifierLine();
    this._getInternalAggregation<Breadcrumbs>("_breadCrumbs")._fold();
  },

  _getActionsWidth(this: ObjectPageHeader): number {
    return this.getActions().reduce((sum, action) => sum + widthOf(action), 0);
  },

  _adaptActions(this: ObjectPageHeader, available: number): void {
    const isPhone = library.Utilities.isPhoneScenario();
    // Remembers the order on the line, which the sort below uses to separate actions of equal
    // rank.
    const actions = this.getActions().map((action, position) => Object.assign(action, { position }) as Action);
    // The button must be visible to be measured, and its width is taken from the room for the
    // actions.
    let used = widthOf(this._oOverflowButton.removeStyleClass("vekUiHidden"));
    for (const action of actions.sort(this._sortActionsByImportance)) {
      if (!this._oActionSheetButtonMap[action.getId()]) continue;
      // With 300 pixels available, a button of 40 and actions of 120, 100 and 60, the sums are
      // 160, 260 and 320, so the third goes to the menu. Hidden actions stay in the sum, so no
      // less important one slips in after them. On a phone all actions with a twin go.
      used += widthOf(action);
      this._setActionButtonVisibility(action, available > used && !isPhone);
    }
  },

  _sortActionsByImportance(first: Action, second: Action): number {
    const rank = (action: Action) => RANKS.indexOf(action.getImportance?.() ?? "High");
    return rank(second) - rank(first) || (first.position ?? 0) - (second.position ?? 0);
  },

  _setActionButtonVisibility(this: ObjectPageHeader, action: Action, visible: boolean): void {
    // Taken out before it is added, so an action is listed at most once.
    this._aOverflowing = [...this._aOverflowing.filter((other) => other !== action), ...(visible ? [] : [action])];
    action._setInternalVisible(visible);
    // What an action opens from the menu is held by the menu's button.
    if (visible) standIns.delete(action);
    else standIns.set(action, () => this._oOverflowButton);
  },

  /** The menu offers what the line does not. */
  _adaptOverflow(this: ObjectPageHeader): void {
    for (const [id, twin] of Object.entries(this._oActionSheetButtonMap)) {
      twin.setVisible(this._aOverflowing.some((action) => action.getId() === id));
    }
    this._oOverflowButton.toggleStyleClass("vekUiHidden", this._aOverflowing.length === 0);
  },

  _handleOverflowButtonPress(this: ObjectPageHeader): void {
    this._oOverflowActionSheet.openBy(this._oOverflowButton);
  },
};

function mirror(action: Button, twin: Button): Button {
  // An action without text lends its tooltip, so that its menu entry can still be read.
  twin.setText(action.getText() || action.getTooltip_AsString()).setIcon(action.getIcon());
  return twin.setEnabled(action.getEnabled());
}

/** With the gap to its neighbour. */
function widthOf(control: Control): number {
  const node = control.getDomRef();
  if (!node?.offsetWidth) return 0;
  // A gap of "normal" parses to NaN and counts as 0.
  return node.offsetWidth + (Number.parseFloat(getComputedStyle(node.parentElement as Element).columnGap) || 0);
}

export default actionOverflow;
