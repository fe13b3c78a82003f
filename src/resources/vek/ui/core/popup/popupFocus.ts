import type ManagedObject from "vek/ui/base/ManagedObject";
import dom from "vek.util.dom";
import ElementRegistry from "../ElementRegistry";
import type { FocusInfo } from "../FocusHandler";
import tabStops from "../input/tabStops";
import userKeys from "../input/userKeys";

export interface SavedFocus {
  /** The id of the control that had the focus, or else of the node. */
  sFocusId: string;
  oFocusedElement: HTMLElement;
  oFocusInfo?: FocusInfo;
  /** The ids of the elements around the control, from the inside out. */
  aOuterIds?: string[];
}

const TICKED = new Set(["checkbox", "radio"]);

/** Moves the focus into a popup, round in it, and back. */
const popupFocus = {
  save(): SavedFocus | null {
    const node = document.activeElement as HTMLElement | null;
    if (!node || node === document.body) return null;
    const control = ElementRegistry.closest(node);
    const [sFocusId = node.id, ...aOuterIds] = control ? idsFrom(control) : [];
    return { sFocusId, oFocusedElement: node, oFocusInfo: control?.getFocusInfo(), aOuterIds };
  },

  /** @returns Whether the focus has moved. */
  restore(saved?: SavedFocus | null): boolean {
    if (!saved) return false;
    const before = document.activeElement;
    const control = ElementRegistry.byId(saved.sFocusId);
    if (saved.oFocusedElement.isConnected) saved.oFocusedElement.focus({ preventScroll: true });
    else if (control) control.applyFocusInfo(saved.oFocusInfo);
    else dom.domById(saved.sFocusId)?.focus({ preventScroll: true });
    const hasMoved = () => document.activeElement !== before;
    // A row may have gone meanwhile, but not its list.
    for (const id of saved.aOuterIds ?? []) {
      if (!hasMoved()) ElementRegistry.byId(id)?.getFocusDomRef()?.focus({ preventScroll: true });
    }
    return hasMoved();
  },

  focusRoot(root: HTMLElement): void {
    if (!root.hasAttribute("tabindex")) root.tabIndex = -1;
    root.focus({ preventScroll: true });
  },

  /** Focuses the control or node with the id; failing that the first tab stop, or the popup itself. */
  enter(root: HTMLElement, id?: string | null): void {
    const control = ElementRegistry.byId(id);
    const wanted = control?.getFocusDomRef() ?? dom.domById(id);
    const before = document.activeElement;
    if (wanted && wanted === before) return;
    if (control) control.focus();
    else wanted?.focus({ preventScroll: true });
    if (document.activeElement === before) popupFocus.enterAt(root, 0);
  },

  /** What is typed while the popup still comes in belongs to the text field that will have the focus. */
  enterField(root: HTMLElement, id: string): void {
    const field = ElementRegistry.byId(id)?.getFocusDomRef() ?? dom.domById(id);
    const isText =
      field instanceof HTMLTextAreaElement || (field instanceof HTMLInputElement && !TICKED.has(field.type));
    if (!isText || document.activeElement === field || userKeys.isAtText()) return;
    popupFocus.enter(root, id);
    // Types such as numbers have no selection, and start at their end.
    if (field.selectionStart !== null) field.setSelectionRange(field.value.length, field.value.length);
  },

  enterAt(root: HTMLElement, index: 0 | -1): void {
    const stop = tabStops.within(root).at(index);
    if (stop) stop.focus();
    else popupFocus.focusRoot(root);
  },

  /** For a popup's `onfocusin`: from the guard at one end the focus goes to the other end. */
  passOnFromGuard(root: HTMLElement | null, target: HTMLElement): void {
    if (root && target.id === `${root.id}-firstfe`) popupFocus.enterAt(root, -1);
    else if (root && target.id === `${root.id}-lastfe`) popupFocus.enterAt(root, 0);
  },

  /** Lets a press of Tab that would leave the popup go round instead. */
  keepTabInside(root: HTMLElement, event: KeyboardEvent): void {
    const side = event.shiftKey ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING;
    const current = document.activeElement ?? root;
    if (tabStops.within(root).some((stop) => current.compareDocumentPosition(stop) & side)) return;
    event.preventDefault();
    popupFocus.enterAt(root, event.shiftKey ? -1 : 0);
  },
};

function idsFrom(control: ManagedObject): string[] {
  const ids = [];
  for (let one: ManagedObject | null = control; one; one = one.getParent()) ids.push(one.getId());
  return ids;
}

export default popupFocus;
