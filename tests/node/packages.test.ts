import { readdirSync, readFileSync } from "node:fs";
import { expect, test } from "vitest";

const ROOT = "dist/www/resources";

test("no page gets a package twice, and the core brings none of those that draw", () => {
  const bundles = readdirSync(ROOT, { recursive: true, encoding: "utf8" }).filter((file) =>
    /(library-preload|vek-ui-core)\.js$/.test(file),
  );
  const packagesIn = (file: string) =>
    [...readFileSync(`${ROOT}/${file}`, "utf8").matchAll(/predefine\("vek\/ui\/thirdparty\/([\w-]+)"/g)].map(([, name]) => name);
  const all = bundles.flatMap(packagesIn);
  expect(all).toContain("jquery");
  expect(all).toEqual([...new Set(all)]);
  const ofEveryPage = bundles.filter((file) => /^vek-ui-core|^vek\/(ui\/core|m)\//.test(file)).flatMap(packagesIn);
  expect(ofEveryPage.filter((name) => name.startsWith("d3-"))).toEqual([]);
  expect(readFileSync(`${ROOT}/vek/ui/thirdparty/d3-scale.js`, "utf8")).not.toContain("function timeInterval(");
});
