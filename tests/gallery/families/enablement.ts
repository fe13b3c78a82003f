/*
 * Runs the enablement test for the layout library and shows its result twice, as counts and as
 * ratings.
 */
import LibraryEnablementTest from "vek/ui/dt/test/LibraryEnablementTest";
import Statistic from "vek/ui/dt/test/report/Statistic";
import Table from "vek/ui/dt/test/report/Table";
import type { Sample } from "../page";

/** Only a form can make these. */
const testData = {
  "vek.ui.layout.form.responsive.GroupFlow": false,
  "vek.ui.layout.form.responsive.GroupGrid": false,
} as const;
/**
 * Awaited at the top level, so importing this module takes until the test has finished, and fails
 * if it does. Both reports then read the same result.
 */
const data = await new LibraryEnablementTest({ libraryName: "vek.ui.layout", testData }).run();

export default (): Sample[] => [
  { title: "Counts", layout: "edge", controls: [new Statistic({ data })] },
  { title: "Ratings", layout: "edge", controls: [new Table({ data })] },
];
