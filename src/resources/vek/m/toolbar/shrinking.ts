import type Control from "vek/ui/core/Control";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import ToolbarLayoutData from "../ToolbarLayoutData";
import ToolbarSpacer from "../ToolbarSpacer";

/** Decides which children of a toolbar give way when the row is too long. */
const shrinking = {
  shrinkClass: "vekMTBShrinkItem",

  isRelativeWidth: (width: string): boolean => /^([-+]?\d+%|auto|inherit|)$/i.test(width),

  getOrigWidth(id: string): string {
    return (ElementRegistry.byId(id) as { getWidth?(): string | null } | undefined)?.getWidth?.() ?? "";
  },

  /** Gives the children their declared widths back, and tells whether they then overflow. */
  checkOverflow(toolbar?: ArrayLike<HTMLElement> | null): boolean {
    const node = toolbar?.[0];
    if (!node) return false;
    for (const child of node.children) (child as HTMLElement).style.width = shrinking.getOrigWidth(child.id);
    return node.scrollWidth > node.clientWidth;
  },

  /** Marks the control if it may shrink. @returns Whether its width can change. */
  checkShrinkable(control: Control, name?: string): boolean {
    if (control instanceof ToolbarSpacer) return shrinking.isRelativeWidth(control.getWidth());
    const mayShrink = isShrinkable(control);
    control.toggleStyleClass(name || shrinking.shrinkClass, mayShrink);
    return mayShrink;
  },
};

function isShrinkable(control: Control): boolean {
  const width = shrinking.getOrigWidth(control.getId());
  if (!shrinking.isRelativeWidth(width)) return false;
  const data = control.getLayoutData();
  if (data instanceof ToolbarLayoutData) return data.getShrinkable();
  if (width.indexOf("%") > 0 || control.getMetadata().isInstanceOf("vek.ui.core.IShrinkable")) return true;
  return control.getDomRef()?.firstChild?.nodeType === Node.TEXT_NODE;
}

export default shrinking;
