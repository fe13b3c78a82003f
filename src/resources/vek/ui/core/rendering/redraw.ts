import matchLists from "vek/ui/base/matchLists";
import type Control from "../Control";
import RenderManager from "../RenderManager";
import drawnNodes from "./drawnNodes";
import patchTexts from "./patchTexts";
import placeholders from "./placeholders";

interface Container {
  /** Answers true if it has dealt with the old node of a child that now writes nothing. */
  _onChildRerenderedEmpty?(child: Control, node: Element): boolean;
}

/** Brings the markup of a drawn control up to date. */
const redraw = {
  /** @returns False if the control has no place in the page. */
  whole(control: Control): boolean {
    if (!drawnNodes.first(control)) return false;
    const output = new RenderManager();
    // It stays where it was drawn last; if it has a new parent since, the old or the new one takes it from there.
    output._writeControl(control);
    // Who is told of a drawing expects new nodes, and may listen to them.
    const canKeepNodes = !output._begin().isAwaited();
    output._commit((markup) => {
      // A renderer may have moved the root into the preserve area.
      const first = drawnNodes.first(control);
      if (!first) return;
      if (canKeepNodes && drawnNodes.all(control, first).length === 1 && patchTexts(first, markup)) return;
      const nodes = drawnNodes.vacate(control, first);
      if (markup) nodes[0].insertAdjacentHTML("beforebegin", markup);
      else if ((control.getParent() as Container | null)?._onChildRerenderedEmpty?.(control, nodes[0])) return;
      else nodes[0].before(placeholders.createStandBy(control.getId()));
      for (const node of nodes) node.remove();
    });
    return true;
  },

  /** Draws the rows that came, moves those that moved and removes those that went. The rest stays as it is. */
  rows(owner: Control): boolean {
    const drawn = owner._oDrawnRows;
    const current = () => (owner.mAggregations[drawn?.aggregation ?? ""] ?? []) as Control[];
    const firstKept = () =>
      drawn?.rows.find((row) => row.oParent === owner && row.sParentAggregationName === drawn.aggregation);
    if (!drawn || !firstKept()) return redraw.whole(owner);

    const output = new RenderManager();
    const drawing = output._begin();
    owner._bChangedBeforeRendering = false;
    try {
      drawing.prepare(owner);
    } catch {
      // Then it fails once more, and the former rows go.
      return redraw.whole(owner);
    }
    const kept = firstKept();
    const anchor = kept && drawnNodes.first(kept);
    if (!anchor || owner._bChangedBeforeRendering) return redraw.whole(owner);

    const rows = [...current()];
    const { steps, gone } = plan(drawn.rows, rows, output);
    drawn.rows = rows;
    drawing.written.push(owner);
    let isComplete = true;
    output._commit(() => {
      for (const row of gone) drawnNodes.remove(row, anchor.parentElement);
      isComplete = place(steps, anchor);
    });
    return isComplete || redraw.whole(owner);
  },
};

/** Puts a moved row, or the markup of neighbouring new ones, behind a row or else in front of all. */
interface Step {
  behind: Control | undefined;
  content: Control | string;
}

function plan(old: Control[], rows: Control[], output: RenderManager): { steps: Step[]; gone: Control[] } {
  const { from, moved, gone } = matchLists(old, rows);
  const steps: Step[] = [];
  for (let index = 0; index < rows.length; index++) {
    if (from[index] >= 0 && !moved[index]) continue;
    const behind = rows[index - 1];
    if (from[index] >= 0) {
      steps.push({ behind, content: rows[index] });
      continue;
    }
    output.renderControl(rows[index]);
    while (from[index + 1] < 0) output.renderControl(rows[++index]);
    steps.push({ behind, content: output._takeMarkup() });
  }
  return { steps, gone: gone.map((position) => old[position]) };
}

/** @returns False if a row that is needed has no node. */
function place(steps: Step[], anchor: Element): boolean {
  let movedRow: Control | undefined;
  let movedNodes: Element[] = [];
  const nodesOf = (row: Control) => {
    if (row === movedRow) return movedNodes;
    const first = drawnNodes.first(row);
    return first ? drawnNodes.all(row, first) : [];
  };
  for (const { behind, content } of steps) {
    const neighbour = behind ? nodesOf(behind).at(-1) : anchor;
    if (!neighbour) return false;
    if (typeof content === "string") {
      neighbour.insertAdjacentHTML(behind ? "afterend" : "beforebegin", content);
    } else {
      movedNodes = nodesOf(content);
      movedRow = content;
      neighbour[behind ? "after" : "before"](...movedNodes);
    }
  }
  return true;
}

export default redraw;
