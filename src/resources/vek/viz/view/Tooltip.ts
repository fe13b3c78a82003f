import type { Box } from "../layout/types";
import type { Description } from "../model/describe";
import createNode from "./createNode";
import painting from "./painting";

const GAP = 8;

/** The values of a point, beside it. */
export default class Tooltip {
  readonly node = Object.assign(createNode("div", "vekVizTooltip"), { hidden: true, ariaHidden: "true" });

  /**
   * Both boxes are measured from the left of the plot's node, whatever the page's direction.
   * @param aim What it must not cover.
   * @param room What it stays within.
   * @param side Where it stands if there is room.
   */
  show({ title, rows }: Description, aim: Box, room: Box, side: "beside" | "above"): void {
    const { node } = this;
    const cells = rows.flatMap(({ key, name, value }) => [
      key ? painting.createKey(key.paint, key.shape) : createNode("span", ""),
      createNode("span", "vekVizTooltipName", name),
      createNode("bdi", "", value),
    ]);
    node.replaceChildren(...(title ? [createNode("p", "", title)] : []), ...cells);
    node.hidden = false;
    node.style.maxWidth = `${Math.min(320, room.width)}px`;
    const { offsetWidth: width, offsetHeight: height } = node;
    const fitsX = (x: number) => x >= room.x && x + width <= room.x + room.width;
    const fitsY = (y: number) => y >= room.y && y + height <= room.y + room.height;
    const beside = [aim.x + aim.width + GAP, aim.x - GAP - width].find(fitsX);
    const above = [aim.y - GAP / 2 - height, aim.y + aim.height + GAP / 2].find(fitsY);
    const isBeside = beside !== undefined && (side === "beside" || above === undefined);
    const x = isBeside ? beside : aim.x + (aim.width - width) / 2;
    const y = isBeside ? aim.y + Math.min(aim.height / 2, 12) - height / 2 : (above ?? room.y);
    node.style.left = `${Math.round(Math.max(room.x, Math.min(x, room.x + room.width - width)))}px`;
    node.style.top = `${Math.round(Math.max(room.y, Math.min(y, room.y + room.height - height)))}px`;
  }

  hide(): void {
    this.node.hidden = true;
  }
}
