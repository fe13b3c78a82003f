// What the guide for apps in the client says, run in the client.
import { expect, test } from "vitest";
import { server } from "../page";
import { snippetsOf } from "../Workplace.js";
import { registeredUser } from "./user";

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
