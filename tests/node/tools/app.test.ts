import { expect, onTestFinished, test } from "vitest";
import { compileApp } from "../../../tools/app.js";
import { Workplace } from "../../e2e/Workplace.js";

function compile(files: Record<string, string>) {
  const workplace = new Workplace();
  onTestFinished(() => workplace.remove());
  workplace.write(files);
  compileApp(workplace.pathOf("orders"), workplace.pathOf("built"));
}

const manifest = JSON.stringify({ "vek.app": { id: "our.orders" } });

test.each([
  ["a relative name", "../Prices"],
  ["the app's name", "our/orders/Prices"],
])("modules of an app that import each other, by %s, are named", (_, request) => {
  const prices = 'import Order from "./model/Order"; export default { of: () => Order };';
  const order = `import Prices from "${request}"; export default { price: () => Prices };`;
  expect(() => compile({ "manifest.json": manifest, "Prices.ts": prices, "model/Order.ts": order })).toThrow(
    /in a circle.*\n.*Order\.ts\n.*Prices\.ts|in a circle.*\n.*Prices\.ts\n.*Order\.ts/,
  );
});

test("an import of types makes no circle, and import() is refused with what to write instead", () => {
  const order = 'import type Prices from "../Prices"; export default { price: (prices: typeof Prices) => prices };';
  const prices = 'import Order from "./model/Order"; export default { of: () => Order };';
  compile({ "Prices.ts": prices, "model/Order.ts": order });
  expect(() => compile({ "Late.ts": 'export default () => import("./model/Order");' })).toThrow(
    /Late\.ts:1: import\(\) .*vek\.ui\.require/,
  );
});
