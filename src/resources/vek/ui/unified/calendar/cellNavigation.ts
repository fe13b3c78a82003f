import type { VekEvent } from "vek/ui/base/Event";
import type Control from "vek/ui/core/Control";
import ItemNavigation from "vek/ui/core/delegate/ItemNavigation";
import type { ControlEvent } from "vek.util.events";
import KeyCodes from "vek.util.keycodes";

interface Owner extends Control {
  _handleCellFocus(index: number, event?: ControlEvent): void;
  _handleBorderReached(event: VekEvent): void;
}

/** The arrow keys among a control's cells. They stop at the edges, where the control turns its page. */
const cellNavigation = {
  create(owner: Owner): ItemNavigation {
    const navigation = new ItemNavigation().setCycling(false).setHomeEndColumnMode(true, true);
    const onFocus = (event: VekEvent) =>
      owner._handleCellFocus(event.getParameter("index"), event.getParameter("event"));
    navigation.setDisabledModifiers({ veknext: ["alt"], vekprevious: ["alt"], vekhome: ["alt"], vekend: ["alt"] });
    navigation.attachEvent("AfterFocus", onFocus).attachEvent("FocusAgain", onFocus);
    navigation.attachEvent("BorderReached", (event: VekEvent) => owner._handleBorderReached(event));
    owner.addDelegate(navigation);
    return navigation;
  },

  /** Hands the drawn cells to the navigation. */
  connect(owner: Owner, navigation: ItemNavigation, columns: number, focusedIndex: number): void {
    const cells = owner.getDomRef()?.querySelectorAll(".vekUiCalItem") ?? [];
    navigation.setRootDomRef(owner.getDomRef()).setItemDomRefs(cells).setColumns(columns, true);
    navigation.setPageSize(cells.length).setFocusedIndex(focusedIndex);
  },

  /** 1 for the keys that lead forward, -1 for those that lead back, 0 for all others. */
  directionOf: ({ type }: ControlEvent): number =>
    /^vek(next|pagedown)/.test(type) ? 1 : /^vek(previous|pageup)/.test(type) ? -1 : 0,

  isPageKey: ({ type }: ControlEvent): boolean => type.startsWith("vekpage"),

  isVertical: ({ keyCode }: ControlEvent): boolean => keyCode === KeyCodes.ARROW_DOWN || keyCode === KeyCodes.ARROW_UP,
};

export default cellNavigation;
