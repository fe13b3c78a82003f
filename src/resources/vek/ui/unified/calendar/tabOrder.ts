/*
 * Steers Tab against the order of the page by moving focus itself and by switching `tabindex` on
 * the cells and on the end marker. While focus is inside, the marker is no tab stop; when focus
 * leaves, the marker and one cell become stops again. Where no handler picks a target, the browser
 * makes the move.
 */
import type Control from "vek/ui/core/Control";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type { ControlEvent } from "vek.util.events";
import type Header from "./Header";

export interface Calendar extends Control {
  _bPoupupMode?: boolean;
  _getHeader(): Header;
}

/** Tab leads from a calendar's cells up to the texts of its header, and from there out, or in a popup round again. */
const tabOrder = {
  onvektabnext(this: Calendar, event: ControlEvent): void {
    if (event.isDefaultPrevented()) return;
    const buttons = this._getHeader()._getTextButtons();
    const index = buttons.indexOf(event.target);
    if (index < 0 && !this.getDomRef("content")?.contains(event.target)) return;
    // A cell has index -1 and so leads to the first text. After the last text, null leaves the
    // step to the browser, except in a popup.
    const next = buttons[index + 1] ?? (this._bPoupupMode ? this.getFocusDomRef() : null);
    moveFocus(next, event);
    // Must happen within the handler, before the browser looks for the next tab stop.
    skipCells(this);
  },

  onvektabprevious(this: Calendar, event: ControlEvent): void {
    if (event.isDefaultPrevented()) return;
    const buttons = this._getHeader()._getTextButtons();
    const index = buttons.indexOf(event.target);
    if (index >= 0) moveFocus(buttons[index - 1] ?? this.getFocusDomRef(), event);
    else if (this._bPoupupMode) moveFocus(buttons.at(-1), event);
  },

  onfocusin(this: Calendar, event: ControlEvent): void {
    const end = this.getDomRef("end");
    // Focus gets here from behind the calendar, so it goes on to the last text, the far end of the
    // Tab sequence.
    if (event.target === end) {
      this._getHeader()._getTextButtons().at(-1)?.focus();
      skipCells(this);
    }
    // Otherwise Tab from the last text would land on the marker and be sent back.
    end?.setAttribute("tabindex", "-1");
  },

  onvekfocusleave(this: Calendar, event: ControlEvent): void {
    // An unknown or missing control yields null, which no node contains, so it counts as leaving.
    if (this.getDomRef()?.contains(ElementRegistry.byId(event.relatedControlId)?.getDomRef() ?? null)) return;
    this.getDomRef("end")?.setAttribute("tabindex", "0");
    this.getFocusDomRef()?.setAttribute("tabindex", "0");
  },
};

function moveFocus(node: HTMLElement | null | undefined, event: ControlEvent): void {
  if (!node) return;
  event.preventDefault();
  node.focus();
}

/** The cells come after the header in the page; the next Tab must not find them again. */
function skipCells(calendar: Calendar): void {
  // In a popup Tab goes round, so the cells must stay reachable.
  if (calendar._bPoupupMode) return;
  for (const cell of calendar.getDomRef("content")?.querySelectorAll('[tabindex="0"]') ?? []) {
    cell.setAttribute("tabindex", "-1");
  }
  calendar.getDomRef("end")?.setAttribute("tabindex", "-1");
}

export default tabOrder;
