import type OverflowToolbar from "vek/m/OverflowToolbar";
import OverflowToolbarLayoutData from "vek/m/OverflowToolbarLayoutData";
import ToolbarSpacer from "vek/m/ToolbarSpacer";
import type Control from "vek/ui/core/Control";
import type ToolbarGroup from "../../config/ToolbarGroup";
import type { Side } from "./placeGroups";

/** The block of the app's own items, which are never destroyed by a new build. */
const CUSTOM = Symbol("custom items");

/** What stands in the inner toolbar, and in which order. */
export default class ToolbarContent {
  private sides: Record<Side, (Control | typeof CUSTOM)[]> = { Left: [], Right: [] };
  private custom: Control[] = [];
  private customGroup?: ToolbarGroup;
  private readonly spacer = new ToolbarSpacer();

  /** @param keeper Its aggregation `_unshown` holds what has no place at the moment. */
  constructor(
    private readonly bar: OverflowToolbar,
    private readonly keeper: Control,
  ) {
    this.putAside(this.spacer);
  }

  static prioritize(control: Control, group: ToolbarGroup): void {
    const data = control.getLayoutData() ?? new OverflowToolbarLayoutData();
    if (data instanceof OverflowToolbarLayoutData) control.setLayoutData(data.setPriority(group.getOverflowPriority()));
  }

  /** Without the spacer. */
  get items(): Control[] {
    return [...this.controlsOf(this.sides.Left), ...this.controlsOf(this.sides.Right)];
  }

  /** Items that the app has destroyed or moved elsewhere are forgotten. */
  get customItems(): Control[] {
    return this.custom.filter((item) => item.getParent() === this.bar || item.getParent() === this.keeper);
  }

  clear(): void {
    for (const entry of Object.values(this.sides).flat()) if (entry !== CUSTOM) entry.destroy();
    this.sides = { Left: [], Right: [] };
    this.customGroup = undefined;
  }

  append(side: Side, controls: Control[]): void {
    this.sides[side].push(...controls);
  }

  appendCustomItems(side: Side, group: ToolbarGroup): void {
    this.sides[side].push(CUSTOM);
    this.customGroup = group;
  }

  /** Where the scheme has no place for custom items, they come first until the next build. */
  insertCustomItem(item: Control, index: number): void {
    this.custom = this.customItems.filter((other) => other !== item).toSpliced(index, 0, item);
    if (!Object.values(this.sides).flat().includes(CUSTOM)) this.sides.Left.unshift(CUSTOM);
    this.putAside(item);
    this.arrange();
    this.keeper.invalidate();
  }

  removeCustomItem(item: Control): void {
    this.putAside(item);
    this.keeper.removeAggregation("_unshown", item);
    this.arrange();
    this.keeper.invalidate();
  }

  /** The right side is built from its outer edge inwards. */
  arrange(): void {
    const { bar, customGroup } = this;
    const [left, right] = [this.controlsOf(this.sides.Left), this.controlsOf(this.sides.Right.toReversed())];
    const wanted = left.length || right.length ? [...left, this.spacer, ...right] : [];
    for (const item of this.customItems)
      if (customGroup && !item.getLayoutData()) ToolbarContent.prioritize(item, customGroup);
    for (const control of bar.getContent()) if (!wanted.includes(control)) this.putAside(control);
    for (const [index, control] of wanted.entries()) {
      if (bar.getContent()[index] !== control) bar.insertContent(control, index);
    }
  }

  private controlsOf(entries: (Control | typeof CUSTOM)[]): Control[] {
    return entries.flatMap((entry) => (entry === CUSTOM ? this.customItems : entry));
  }

  private putAside(control: Control): void {
    this.keeper.addAggregation("_unshown", control, true);
  }
}
