import Button from "vek/m/Button";
import Panel from "vek/m/Panel";
import Toolbar from "vek/m/Toolbar";
import LogCollector from "vek/ui/test/_LogCollector";
import AggregationFilled from "vek/ui/test/matchers/AggregationFilled";
import Ancestor from "vek/ui/test/matchers/Ancestor";
import PropertyStrictEquals from "vek/ui/test/matchers/PropertyStrictEquals";
import Visible from "vek/ui/test/matchers/Visible";
import { expect, test, vi } from "vitest";
import { own, show } from "../../../show";

test("matchers answer, and say why not", () => {
  for (const method of ["debug", "error"] as const) vi.spyOn(console, method).mockImplementation(() => {});
  const [button, folded] = [new Button({ text: "1" }), new Button()];
  const bar = new Toolbar({ content: [button] });
  const panel = show(new Panel({ headerToolbar: bar, expandable: true, expanded: false, content: [folded] }));
  const cases = [
    [new AggregationFilled({ name: "content" }), bar, true],
    [new AggregationFilled({ name: "headerToolbar" }), panel, "has an empty aggregation 'headerToolbar'"],
    [new AggregationFilled({ name: "rows" }), bar, "does not have an aggregation called 'rows'"],
    [new PropertyStrictEquals({ name: "text", value: "1" }), button, true],
    [new PropertyStrictEquals({ name: "text", value: 1 }), button, ""],
    [new PropertyStrictEquals({ name: "size" }), button, "does not have a property called 'size'"],
    [new Visible(), button, true],
    [new Visible(), folded, "is not visible"],
    [new Visible(), own(new Button()), "is not rendered"],
  ] as const;
  for (const [matcher, control, outcome] of cases) {
    const reasons = LogCollector.during(() => expect(matcher.isMatching(control)).toBe(outcome === true));
    expect(reasons.join()).toContain(outcome === true ? "" : outcome);
  }
  const ancestors = [Ancestor(panel), Ancestor(panel, true), Ancestor(bar, true), Ancestor(folded), Ancestor()];
  expect(ancestors.map((matches) => matches(button))).toEqual([true, false, true, false, true]);
});
