import type Control from "vek/ui/core/Control";
import JSONModel from "vek/ui/model/json/JSONModel";
import type { TestResult } from "../Test";

/** Gives the inner control of a report a new model over the tree, or none. The former one is destroyed. */
export default function showData(report: Control, inner: Control, suite?: TestResult | null): void {
  const shown = report.lifetime.renew("model");
  report.setProperty("data", suite, true);
  if (!suite) return;
  const model = shown.own(new JSONModel(suite));
  inner.setModel(model);
  shown.own(() => {
    // A property that loses its model keeps its last value.
    model.setData({});
    inner.setModel(null);
  });
}
