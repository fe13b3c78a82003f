import { afterAll, expect, onTestFinished, test } from "vitest";
import { serve } from "../../tools/serve.js";
import { stepsOn } from "../e2e/client/steps";
import { WebKit } from "./WebKit.js";

/** Each app of the launchpad, and something that shows only once its data are there. */
const APPS = {
  approvals: "Two pallet trucks",
  tasks: "Check the quarter's stock count",
  leave: "12 days",
  notes: "Encrypted, and only on this device",
  "Sales-overview": "SO-20391",
  "Sales-dashboard": "SO-20391",
  "Revenue-analyze": "Central",
  "Workshop-plan": "Lathe 1",
  "Order-manage": "Drive controllers",
  "Supplier-manage": "Nordhavn Steel",
  "Rule-edit": "Approval of orders",
  deliveries: "Halvorsen Freight",
  people: "Ines Kovač",
};

const server = await serve(0);
const started = await WebKit.open();
afterAll(async () => {
  await started?.close();
  server.close();
});

test.skipIf(!started)("first start, every app of the launchpad, restart and unlock", async () => {
  const browser = started as WebKit;
  onTestFinished(() => expect(browser.errors).toEqual([]));
  const user = stepsOn({
    press: (id) => browser.press(`#${id}`),
    fill: (id, text) => browser.fill(`#${id}`, text),
  });
  await browser.goTo(server.url);
  await user.signInWith(`${server.url}/launchpad/index.html?nuvraurliskorv=true`);
  await user.register();
  await user.setPasscode();
  await browser.press("#continue");
  for (const [name, content] of Object.entries(APPS)) {
    await browser.press(`#tile-${name}`);
    await browser.sees(content);
    await browser.goBack();
  }

  // The page is left while it reads the vault, as after each return to the app.
  await browser.evaluate('setInterval(() => document.dispatchEvent(new Event("visibilitychange")))');
  await browser.goTo(server.url);
  await user.unlock();
  await browser.sees("My work");
});
