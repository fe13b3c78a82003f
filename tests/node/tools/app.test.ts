import { expect, onTestFinished, test, vi } from "vitest";
import { compileApp } from "../../../tools/app.js";
import { filesIn } from "../../../tools/files.js";
import { moveMaps, removeFormer } from "../../../tools/output.js";
import { Workplace } from "../../e2e/Workplace.js";

/** Gives the text of a written file. */
async function compile(files: Record<string, string>) {
  const workplace = new Workplace();
  onTestFinished(() => workplace.remove());
  workplace.write(files);
  await compileApp(workplace.pathOf("orders"), workplace.pathOf("built"));
  return (name: string) => workplace.read(name, "built");
}

const manifest = JSON.stringify({ "vek.app": { id: "our.orders" } });

test.each([
  ["a relative name", "../Prices"],
  ["the app's name", "our/orders/Prices"],
])("modules of an app that import each other, by %s, are named", async (_, request) => {
  const prices = 'import Order from "./model/Order"; export default { of: () => Order };';
  const order = `import Prices from "${request}"; export default { price: () => Prices };`;
  const files = { "manifest.json": manifest, "Prices.ts": prices, "model/Order.ts": order };
  await expect(compile(files)).rejects.toThrow(
    /in a circle.*\n.*Order\.ts\n.*Prices\.ts|in a circle.*\n.*Prices\.ts\n.*Order\.ts/,
  );
});

test("an import of types makes no circle, and import() is refused with what to write instead", async () => {
  const order = 'import type Prices from "../Prices"; export default { price: (prices: typeof Prices) => prices };';
  const prices = 'import Order from "./model/Order"; export default { of: () => Order };';
  await compile({ "Prices.ts": prices, "model/Order.ts": order });
  await expect(compile({ "Late.ts": 'export default () => import("./model/Order");' })).rejects.toThrow(
    /Late\.ts:1: import\(\) .*vek\.ui\.require/,
  );
});

test("what was written for a module that is gone goes, and nothing else; tests are left out", async () => {
  const workplace = new Workplace();
  onTestFinished(() => workplace.remove());
  const [from, to] = [workplace.pathOf("orders"), workplace.pathOf("built")];
  const text = "export default 1;";
  workplace.write({ "Kept.ts": text, "Gone.ts": text, "model/Turned.ts": text, "Kept.test.ts": text });
  await compileApp(from, to);
  workplace.write({ "other/Module.ts": text });
  await compileApp(workplace.pathOf("orders", "other"), to);
  workplace.write({ "../built/own.js": "", "../built/own.js.map": "{}" });

  workplace.delete("Gone.ts", "model/Turned.ts", "other/Module.ts");
  workplace.write({ "model/Turned.js": "own" });
  await compileApp(from, to);
  const scripts = ["Kept.js", "Module.js", "model/Turned.js", "own.js"];
  expect(filesIn(to).sort()).toEqual([...scripts, "Kept.js.map", "Module.js.map", "own.js.map"].sort());
  expect(workplace.read("model/Turned.js", "built")).toBe("own");
});

test("the next build of the web root leaves the apps that lie in it as they are", async () => {
  const workplace = new Workplace();
  onTestFinished(() => workplace.remove());
  const root = workplace.pathOf("www");
  workplace.write({
    "Page.ts": "export default 1;",
    "../www/resources/Former.js": "",
    "../www/resources/Built.js": "",
  });
  await compileApp(workplace.pathOf("orders"), workplace.pathOf("www", "orders"));
  removeFormer(root);
  workplace.write({ "../www/resources/Built.js": "", "../www/resources/Built.js.map": "", "../www/index.js.map": "" });
  moveMaps(root, workplace.pathOf("maps"));
  expect(filesIn(root).sort()).toEqual(["orders/Page.js", "orders/Page.js.map", "resources/Built.js"]);
});

test("an npm package is brought in with what it needs; one that isn't installed or has no module is named", async () => {
  const read = await compile({
    "lib/Greeting.ts": 'export { default } from "greeting";',
    "node_modules/greeting/index.js": 'import { name } from "names"; export default () => "Hello " + name;',
    "node_modules/names/index.js": 'export const name = "Ines";',
  });
  const define = vi.fn((_needed: string[], create: () => () => string) => create()());
  new Function("vek", read("lib/Greeting.js"))({ ui: { define } });
  expect(define).toHaveReturnedWith("Hello Ines");
  await expect(compile({ "lib/Absent.ts": 'export * as default from "absent";' })).rejects.toThrow(
    /Absent\.ts.*absent/s,
  );
  const direct = {
    "node_modules/@our/names/index.js": "",
    "Order.ts": 'import names from "@our/names"; export default names;',
  };
  await expect(compile(direct)).rejects.toThrow(/Order\.ts: .*export \{ default \} from "@our\/names"/);
});

test("a component's files are also written as one, without those of a component within", async () => {
  const read = await compile({
    "manifest.json": manifest,
    "Component.ts": 'import price from "./model/price"; export default price;',
    "model/price.js": "/* In euros. */\nconst price = 7;\nvek.ui.define([], () => price);",
    "model/tax.js": "// In euros.\nvek.ui.define([], () => 8);\nconst price = 9;",
    "view/Main.view.xml": "<View/>",
    "i18n/texts.properties": "a=A",
    "i18n/texts_de.properties": "a=Ä",
    "costs/manifest.json": "{}",
    "costs/Component.js": "vek.ui.define([], 1);",
  });
  const predefine = vi.fn();
  const registerPreloadedModules = vi.fn();
  new Function("vek", read("Component-preload.js"))({ ui: { predefine }, util: { registerPreloadedModules } });
  expect(predefine.mock.calls).toEqual([
    ["our/orders/Component", ["./model/price"], expect.any(Function)],
    ["our/orders/model/tax", [], expect.any(Function)],
  ]);
  expect(Object.keys(registerPreloadedModules.mock.calls[0][0].modules).sort()).toEqual([
    ...["our/orders/i18n/texts.properties", "our/orders/manifest.json", "our/orders/view/Main.view.xml"],
  ]);
});
