import { expect, test } from "vitest";
import { newPage } from "./page";

const POLICY = "script-src 'self'";
/** The names of rarely used icons, which hold up the page once. */
const RARE_ICONS = /icon-pool-more\.json$/;

const tag = `<script id="vek-ui-bootstrap" src="/resources/vek-ui-core.js" data-vek-ui-preload="async" data-vek-ui-libs="vek.m"
  data-vek-ui-theme="vek_solvene" data-vek-ui-language="en" data-vek-ui-resourceroots='{"launchpad": "/launchpad"}'></script>`;

const start = (name: string) => `vek.ui.getCore().attachInit(async () => {
  const component = await vek.ui.component({ name: "${name}", async: true });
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

test.concurrent.each([
  ["adaptation", "Nordhavn Steel"],
  ["overview", "Next to expire"],
  ["overview.dashboard", "Next to expire"],
  ["plan", "Lathe 1"],
  ["purchasing", "Steel coils for line 2"],
  ["revenue", "Central"],
  ["rules", "value of the order"],
  ["selection", "Your selection"],
])("%s opens under a policy without eval, and fetches nothing synchronously", async (app, text) => {
  const page = await newPage();
  await page.addInitScript(watch);
  await page.route("**/policy/*", (route) =>
    route.request().url().endsWith(".js")
      ? route.fulfill({ contentType: "text/javascript", body: start(`launchpad.apps.${app}`) })
      : route.fulfill({
          contentType: "text/html",
          headers: { "Content-Security-Policy": POLICY },
          body: `<!doctype html><style>html, body { height: 100% }</style>${tag}<script src="start.js"></script><body class="vekUiBody" id="content"></body>`,
        }),
  );
  await page.goto("/policy/index.html");
  await page.getByText(text).first().waitFor();
  const faults = await page.evaluate<string[]>("faults");
  expect(faults.filter((fault) => !RARE_ICONS.test(fault))).toEqual([]);
  await page.close();
});
