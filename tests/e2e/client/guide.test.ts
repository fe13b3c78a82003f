// What the guide for apps in the client says, run in the client.
import { expect, test } from "vitest";
import { server } from "../page";
import { snippetsOf } from "../Workplace.js";
import { newUser, registeredUser } from "./user";

test.each(["android", "windows"])(
  "the guide's examples keep data and hear of notifications on %s",
  async (platform) => {
    const { page } = await registeredUser({ platform });
    const said: string[] = [];
    page.on("console", (message) => said.push(message.text()));
    await page.evaluate(`${snippetsOf("docs/in-the-client.md", "js").join("\n")};0`);
    await expect.poll(() => said).toEqual(expect.arrayContaining(["Gate 7", "data:…"]));
    const url = "/mobileservices/push/v1/backend/applications/com.vek.nuvra.client/notifications";
    const headers = { authorization: `Basic ${btoa("demo:Demo-4711!")}` };
    await fetch(server.url + url, { method: "POST", headers, body: JSON.stringify({ order: "4711" }) });
    await expect.poll(() => said).toContain("Order 4711 has changed");
  },
);

test("the guide's launchpad leads to its apps and pages and back, by its address too, and signs out", async () => {
  const user = await newUser();
  const { page } = user;
  const files: Record<string, string> = {
    // As a container does.
    "/own/index.html": snippetsOf("docs/launchpad.md", "html")[0].replace(
      "<head>",
      '$&<script src="/container.js"></script>',
    ),
    "/own/start.js": snippetsOf("docs/launchpad.md", "js")[0],
    "/orders/manifest.json": '{ "vek.app": { "id": "orders" } }',
    "/orders/Component.js": `vek.ui.define(["vek/ui/core/UIComponent", "vek/m/Text"], (UIComponent, Text) =>
      UIComponent.extend("orders.Component", {
        metadata: { manifest: "json" },
        createContent: () => new Text({ text: "No order yet" }),
      }));`,
  };
  await page.route(/\/(own|orders)\//, (route) => {
    const { pathname } = new URL(route.request().url());
    const contentType = pathname.endsWith("html") ? "text/html" : "text/javascript";
    return route.fulfill(pathname in files ? { contentType, body: files[pathname] } : { status: 404 });
  });
  const shows = (text: string) => page.getByText(text).waitFor();
  await user.signInWith(`${server.url}/own/index.html`);
  await user.setPasscode();
  await user.press("continue");

  await page.getByText("Orders").click();
  await shows("No order yet");
  await page.goBack();
  await page.getByText("News").click();
  await shows("The canteen");
  await page.evaluate(() => location.assign("#Order-track&/order/7"));
  await shows("No order yet");
  await page.goBack();
  await shows("The canteen");
  await page.getByRole("button", { name: "Back" }).click();
  await page.getByRole("button", { name: "Sign out" }).click();
  await user.unlock();
  await shows("Orders");
});
