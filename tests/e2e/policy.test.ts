import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import { newPage } from "./page";

const POLICY = "script-src 'self'; style-src 'self'";
/** The framework tries once whether markup may have styles. */
const STYLE_PROBE = "style-src-attr inline";

const tag = `<script id="vek-ui-bootstrap" src="/resources/vek-ui-core.js" data-vek-ui-preload="async" data-vek-ui-libs="vek.m"
  data-vek-ui-theme="vek_solvene" data-vek-ui-language="en" data-vek-ui-resourceroots='{"launchpad": "/launchpad"}'></script>`;

const start = (name: string) => `vek.ui.getCore().attachInit(async () => {
  // By it the launchpad says which list of sales records it wants.
  const componentData = { startupParameters: { list: ["Orders"] } };
  const component = await vek.ui.component({ name: "${name}", async: true, componentData });
  new vek.ui.core.ComponentContainer({ component, height: "100%" }).placeAt("content");
});`;

/** Notes what the policy refuses, and each request that holds up the page. */
const watch = `
  window.faults = [];
  addEventListener("securitypolicyviolation", (event) => faults.push(event.violatedDirective + " " + event.blockedURI));
  const { open } = XMLHttpRequest.prototype;
  XMLHttpRequest.prototype.open = function (method, url, isAsync = true, ...more) {
    if (!isAsync) faults.push(String(url));
    return open.call(this, method, url, isAsync, ...more);
  };`;

async function expectToOpen(page: Page, text: string): Promise<void> {
  await page.goto("/policy/index.html");
  await page.getByText(text).first().waitFor();
  expect(await page.evaluate<string[]>("faults")).toEqual([STYLE_PROBE]);
}

test.each([
  ["adaptation", "Nordhavn Steel"],
  ["overview", "Next to expire"],
  ["overview.dashboard", "Next to expire"],
  ["plan", "Lathe 1"],
  ["purchasing", "Steel coils for line 2"],
  ["revenue", "Central"],
  ["rules", "value of the order"],
  ["sales", "SO-20391"],
])("%s opens under a policy without eval, and fetches nothing synchronously", async (app, text) => {
  const page = await newPage();
  await page.addInitScript(watch);
  await page.route("**/policy/*", (route) =>
    route.request().url().endsWith(".js")
      ? route.fulfill({ contentType: "text/javascript", body: start(`launchpad.apps.${app}`) })
      : route.request().url().endsWith(".css")
        ? route.fulfill({ contentType: "text/css", body: "html, body { height: 100% }" })
        : route.fulfill({
            contentType: "text/html",
            headers: { "Content-Security-Policy": POLICY },
            body: `<!doctype html><link rel="stylesheet" href="page.css">${tag}<script src="start.js"></script><body class="vekUiBody" id="content"></body>`,
          }),
  );
  await expectToOpen(page, text);
});

test("an app that the page's tag names opens under the policy, too", async () => {
  const page = await newPage();
  await page.addInitScript(watch);
  const attributes = `data-vek-ui-rootComponent="launchpad.apps.purchasing" data-vek-ui-xx-rootComponentNode="content"`;
  await page.route("**/policy/*", (route) =>
    route.fulfill({
      contentType: "text/html",
      headers: { "Content-Security-Policy": POLICY },
      body: `<!doctype html>${tag.replace("<script", `<script ${attributes}`)}<body class="vekUiBody"><div id="content"></div></body>`,
    }),
  );
  await expectToOpen(page, "Steel coils for line 2");
});

test("the launchpad and the apps behind its tiles open under the policy", async () => {
  const page = await newPage();
  await page.addInitScript(watch);
  await page.route("**/launchpad/demo.html*", async (route) => {
    const response = await route.fetch();
    const body = (await response.text()).replace(/<script src="\/container\.js".*?<\/script>/, "");
    await route.fulfill({ response, body, headers: { ...response.headers(), "Content-Security-Policy": POLICY } });
  });
  await page.goto("/launchpad/demo.html");
  await page.locator("#tile-people").click();
  await page.getByRole("heading", { name: "People" }).waitFor();
  await page.evaluate("location.hash = 'Order-manage'");
  await page.getByText("Steel coils for line 2").first().waitFor();
  const refused = (await page.evaluate<string[]>("faults")).filter((fault) => /-src/.test(fault));
  expect(refused).toEqual([STYLE_PROBE]);
});

test("a date picker opens its calendar under the policy", async () => {
  const page = await newPage();
  await page.route("**/policy/*", (route) =>
    route.request().url().endsWith(".js")
      ? route.fulfill({
          contentType: "text/javascript",
          body: `vek.ui.getCore().attachInit(() => new vek.m.DatePicker("due").placeAt("content"));`,
        })
      : route.fulfill({
          contentType: "text/html",
          headers: { "Content-Security-Policy": POLICY },
          body: `<!doctype html>${tag}<script src="start.js"></script><body class="vekUiBody" id="content"></body>`,
        }),
  );
  await page.goto("/policy/index.html");
  await page.waitForFunction("vek.util.isResourceLoaded('vek/ui/unified/library.js')");
  await page.click("#due-icon");
  await page.locator("#due-cal").waitFor();
});
