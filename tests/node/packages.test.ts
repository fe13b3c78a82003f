import { expect, test } from "vitest";
import { builtFiles, readBuilt } from "./built";

test("no page gets a package twice, and the core brings none of those that draw", () => {
  const bundles = builtFiles().filter((file) => /(library-preload|vek-ui-core)\.js$/.test(file));
  const packagesIn = (file: string) =>
    [...readBuilt(file).matchAll(/predefine\(.vek\/ui\/thirdparty\/([\w-]+)/g)].map(([, name]) => name);
  const all = bundles.flatMap(packagesIn);
  expect(all).toContain("jquery");
  expect(all).toEqual([...new Set(all)]);
  const ofEveryPage = bundles.filter((file) => /^vek-ui-core|^vek\/(ui\/core|m)\//.test(file)).flatMap(packagesIn);
  expect(ofEveryPage.filter((name) => name.startsWith("d3-"))).toEqual([]);
  // What several libraries use stands beside them, with what it needs.
  expect(packagesIn("vek/ui/thirdparty/d3-scale.js")).toEqual(["d3-time", "d3-scale"]);
  expect(readBuilt("vek/ui/thirdparty/d3-scale.js").match(/utcSunday:/g)).toHaveLength(1);
});
