import { expect, test } from "vitest";
import { frameworkPage } from "./frameworkPage";

const APP = `<body><script>
  vek.ui.getCore().attachInit(() => {
    const page = new vek.m.Page({ title: "Order", content: new vek.m.Input("note") });
    new vek.m.App({ pages: page }).placeAt(document.body);
    if (location.search) new vek.m.Dialog({ title: "Items", content: new vek.m.Text({ text: "None" }) }).open();
  });
</script>`;

test.each([
  ["a page", ""],
  ["a dialog", "?dialog"],
])("a swipe on the touch pad over %s doesn't have the browser go back", async (_, query) => {
  const { page } = await frameworkPage({
    attributes: 'data-vek-ui-libs="vek.m"',
    files: { "index.html": APP },
    query,
  });
  await page.locator(query ? ".vekMDialogSection" : ".vekMPageContent").hover();
  await page.mouse.wheel(-400, 0);
  await page.waitForTimeout(200);
  // The browser takes the next move for the end of the swipe.
  for (const x of [400, 420]) await page.mouse.move(x, 300);
  await page.waitForTimeout(800);
  expect(page.url()).toContain("/app/index.html");
});
