// npm run walk: random users at lists and forms; see tests/browser/walk. Each fault is told as a short story.
// --seeds N: how many walks over each model; --from S: the first seed; --model json, v2 or v4: only that one.
// --model rules: two users at one decision table.
// --model fields: at single fields of all kinds; with -t TEXT only at those whose kind contains the text.
// --model orders: two users at the same orders, whose items change the totals, over V2 and V4.
// --model drafts: at many orders, of which the service refuses some.
// --model blind: at forms, without looking, while links, fields and busy signs come up between theirs.
// --model menus: at a button with a menu, by keys alone.
// --model early: at forms whose records come late.
// --model attachments: at the files of a few orders, on a slow line.
// --model people: at a planning calendar, where people come and go.
// --model plan: a planner who drags the sample's jobs about, while a colleague does so, too.
// --model personalization: at a table's columns and a chart's fields.
// --model versions: at views of a filter bar, and key users at a form, while fields of the service and the app go and come.
// --model ticks: at lists and a grid of many records, to act on those that are ticked, while a colleague closes some.
// --model values: at a form and a filter bar whose values come from lists.
import { existsSync } from "node:fs";
import { parseArgs } from "node:util";
import { startVitest } from "vitest/node";
import { build } from "./build.js";

const { values } = parseArgs({
  options: {
    seeds: { type: "string", default: "500" },
    from: { type: "string", default: "1" },
    model: { type: "string" },
    title: { type: "string", short: "t" },
  },
});
const walk = { seeds: Number(values.seeds), from: Number(values.from), model: values.model };

const reporter = {
  /** A file can fail without a test of it: when walks leave elements behind, for instance. */
  onTestModuleEnd(file) {
    for (const { message } of file.errors()) console.log(`failed: ${file.moduleId}\n${message}\n`);
  },
  onTestCaseResult(test) {
    const { state, errors = [] } = test.result();
    if (state === "skipped") return;
    console.log(`${state}: ${test.name}, ${walk.seeds} walks in ${Math.round(test.diagnostic()?.duration / 1000)} s`);
    for (const { actual, message } of errors) console.log(`${actual || message}\n`);
  },
};

const place = "tests/browser/walk";
const hasFolder = walk.model && existsSync(`${place}/${walk.model}`);
const [kind] = walk.model?.split("-") ?? [];
const tests = `${place}/${hasFolder ? walk.model : kind ? `rows/${kind}.test.ts` : ""}`;

await build();
const { state } = await startVitest("test", [tests], {
  testNamePattern: values.title,
  watch: false,
  project: ["browser"],
  provide: { walk },
  reporters: [reporter],
});
process.exit(state.getCountOfFailedTests() ? 1 : 0);
