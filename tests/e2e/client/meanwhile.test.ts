// What changes on the server while the launchpad is open.
import type { Page } from "playwright-core";
import { expect, onTestFinished, test, vi } from "vitest";
import { Accounts } from "../../../server/company/Accounts.js";
import { SampleServices } from "../../../server/odata/SampleServices.js";
import { newPage, server } from "../page";
import { newUser, registeredUser } from "./user";

/** Puts a next version in the place of the framework's files: a member that its libraries share has another name there. */
async function updateFramework(page: Page): Promise<void> {
  const { build } = await (await page.request.get("/resources/vek-ui-version.json")).json();
  await page.route(/\/resources\/.*\.js(on)?$/, async (route) => {
    const response = await route.fetch();
    const text = (await response.text()).replaceAll("_setRefusing", "_refuseAll").replaceAll(build, "next");
    await route.fulfill({ response, body: text });
  });
}

test("after an update the open app goes on, and another one opens once its user has agreed to load the new version", async () => {
  const user = await registeredUser();
  const { page } = user;
  const offer = page.getByRole("dialog", { name: "App updated" });
  const loadedAt = await page.evaluate(() => performance.timeOrigin);
  await page.evaluate("location.hash = 'Supplier-adapt'");
  const phone = page.getByLabel("Phone").first();
  await phone.waitFor();

  await updateFramework(page);
  await phone.fill("12");
  await page.getByRole("button", { name: "Save" }).click();
  await page.getByText("Supplier saved.").waitFor();
  await page.goBack();
  await page.click("#tile-Order-manage");
  await page.getByText("Drive controllers").waitFor();
  await page.goBack();
  await page.click("#tile-Workshop-plan");
  await offer.getByRole("button", { name: "Later" }).click();
  await offer.waitFor({ state: "hidden" });
  await page.getByText("The app could not be opened").waitFor();
  expect(await page.evaluate(() => performance.timeOrigin)).toBe(loadedAt);
  await page.goBack();
  await page.click("#tile-Workshop-plan");
  await offer.waitFor();
  await offer.getByRole("button", { name: "Load now" }).click();
  await page.getByText("Lathe 1").first().waitFor();
  expect(await page.evaluate(() => vek.logon.LogonJsView.isClosed())).toBe(true);
  expect(user.errors.splice(0).filter((error) => !error.includes("Load the page anew"))).toEqual([]);
});

test("when the session has ended in front of the user, the next app opens after another sign-on, in the same page", async () => {
  const launchpad = `${server.url}/saml/launchpad/index.html`;
  const user = await newUser();
  const { page } = user;
  await user.signInWith(`${launchpad}?nuvraurliskorv=true&authtype=saml2.web.post&telvarroute=/saml`);
  await user.press("sign-in");
  await user.finishSetUp(launchpad);
  const loadedAt = await page.evaluate(() => performance.timeOrigin);
  // An app without one asks for its files one by one.
  await page.route("**/purchasing/Component-preload.js", (route) => route.fulfill({ status: 404 }));
  for (const [place, text] of [
    ["#tile-Order-manage", "Drive controllers"],
    // The page of an order comes when the first one is opened.
    [".vekMList .vekMLIB", "Postpone"],
    ["#tile-people", "Mei Sato"],
  ]) {
    server.company.accounts = new Accounts();
    // Also where the page has just read something by itself, and the sign-on already covers the tile.
    await page.locator(place).first().dispatchEvent("click");
    await user.press("sign-in");
    await page.getByText(text).first().waitFor();
    // A sign-on page is no script.
    user.errors.length = 0;
    if (text !== "Drive controllers") await page.evaluate("location.hash = ''");
  }
  expect(await page.evaluate(() => performance.timeOrigin)).toBe(loadedAt);
});

test("an app that opens after the session has ended gets its data as soon as the client has renewed it", async () => {
  const { page } = await registeredUser();
  const { answer } = SampleServices.prototype;
  const refused = vi.fn();
  const guarded = vi.spyOn(SampleServices.prototype, "answer").mockImplementation(async function (
    this: SampleServices,
    exchange,
  ) {
    if (!exchange.path.startsWith("/odata/")) return answer.call(this, exchange);
    // Not before, since the client may just be signing on.
    if (!refused.mock.calls.length) server.company.accounts = new Accounts();
    if (server.company.accounts.hasSession(exchange, "basic")) return answer.call(this, exchange);
    refused();
    exchange.json(401, {});
    return true;
  });
  onTestFinished(() => guarded.mockRestore());
  await page.click("#tile-Order-manage");
  await page.getByText("Drive controllers").waitFor();
  expect(refused).toHaveBeenCalled();
});

test("a launchpad with a sign-on page of its own leads to that page when the session has ended", async () => {
  const page = await newPage();
  // In a browser by itself, without the client.
  await page.route("**/container.js", (route) => route.fulfill({ body: "" }));
  await page.goto("/saml/launchpad/demo.html");
  await page.click("#sign-in");
  await page.locator("#tile-Order-manage").waitFor();
  server.company.accounts = new Accounts();
  await page.click("#tile-Order-manage");
  await page.getByRole("dialog", { name: "Session expired" }).getByRole("button", { name: "Sign in" }).click();
  await page.click("#sign-in");
  await page.getByText("Drive controllers").waitFor();

  // A dialog is fetched as it is opened.
  server.company.accounts = new Accounts();
  await page.evaluate(() => setTimeout(() => vek.ui.xmlfragment("launchpad.apps.purchasing.view.Ask")));
  await page.getByRole("dialog", { name: "Session expired" }).waitFor();
});
