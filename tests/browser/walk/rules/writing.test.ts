/*
 * Lets one walk after the other write in the same table, beginning with the first seed.
 */
import { expect, inject, test } from "vitest";
import { draw } from "../../show";
import { create } from "../../vek/rules/ruleTable";
import WritingWalk, { drawSteps } from "./WritingWalk";

// Real clicks and keys take their time.
const { from, seeds } = inject("walk") ?? { from: 1, seeds: 4 };

test("who writes in a decision table as in a spreadsheet finds in each cell what he has typed there", async () => {
  const { table } = await create("approval");
  // With three of the rows in sight, the walk has to scroll to reach the others.
  table._oGrid.setVisibleRowCount(3);
  draw();
  for (let seed = from; seed < from + seeds; seed++) {
    expect(await new WritingWalk(table).take(drawSteps(seed)), `seed ${seed}`).toBeUndefined();
  }
}, 3_600_000);
