import type Control from "vek/ui/core/Control";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import ToolbarLayoutData from "../ToolbarLayoutData";
import ToolbarSpacer from "../ToolbarSpacer";

/** Fields that are as wide as their place unless they are told otherwise. */
const FULL_FIELDS = ".vekMSF, .vekMInputBase, .vekMStepInput, .vekUiCompSmartField";

/** Decides which children of a toolbar give way when the row is too long. */
const shrinking = {
  shrinkClass: "vekMTBShrinkItem",
  fillClass: "vekMTBFillItem",

  /** Whether the child is as wide as its place, which in a row is the room that the others leave. */
  fillsRow(control: Control): boolean {
    const width = shrinking.getOrigWidth(control.getId());
    return width === "100%" || (!width && Boolean(control.getDomRef()?.matches(FULL_FIELDS)));
  },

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
