import log from "vek.util.log";
import type ToolbarGroup from "../../config/ToolbarGroup";
import type ToolbarScheme from "../../config/ToolbarScheme";

/** In the order of their declaration in a scheme. */
const GROUP_IDS = [
  "sourceSelect",
  "layout",
  "customToolbarItems",
  "expandChart",
  "expandTree",
  "timeZoom",
  "legend",
  "settings",
  "mode",
] as const;

export type GroupId = (typeof GROUP_IDS)[number];
export type Side = "Left" | "Right";
export interface PlacedGroup {
  id: GroupId;
  group: ToolbarGroup;
}

/**
 * The groups of each side, from its outer edge inwards. Their numbers are compared as texts. A group without a
 * position comes last on the left.
 */
export default function placeGroups(scheme: ToolbarScheme): Record<Side, PlacedGroup[]> {
  const places = { Left: new Map<string, PlacedGroup>(), Right: new Map<string, PlacedGroup>() };
  const unplaced: PlacedGroup[] = [];
  for (const id of GROUP_IDS) {
    const group: ToolbarGroup | null = scheme.getProperty(id);
    if (!group) continue;
    const position = _parsePosition(group.getPosition());
    if (position) places[position.side].set(position.order, { id, group });
    else unplaced.push({ id, group });
  }
  const inOrder = (side: Side) => [...places[side]].sort(([a], [b]) => (a < b ? -1 : 1)).map(([, placed]) => placed);
  return { Left: [...inOrder("Left"), ...unplaced], Right: inOrder("Right") };
}

function _parsePosition(position: string | null): { side: Side; order: string } | undefined {
  const match = /^([LR])(\d+)$/i.exec(position ?? "");
  if (match) return { side: match[1].toUpperCase() === "L" ? "Left" : "Right", order: String(Number(match[2])) };
  if (position) log.warning(`"${position}" is no position such as "L1" or "R2"`, null, "vek.gantt.control.Toolbar");
  return undefined;
}
