// What users see of the sign-on where their company's identity provider is slow, refuses them or comes in between.
import { expect, onTestFinished, test, vi } from "vitest";
import { Accounts } from "../../../server/company/Accounts.js";
import { OAuthServer } from "../../../server/company/OAuthServer.js";
import { SampleServices } from "../../../server/odata/SampleServices.js";
import { otherServer } from "../../http.js";
import { server } from "../page";
import { newUser, oauthConfig } from "./user";

const LAUNCHPAD = `${server.url}/saml/launchpad/index.html`;

async function signedOnUser() {
  const user = await newUser();
  await user.signInWith(`${LAUNCHPAD}?nuvraurliskorv=true&authtype=saml2.web.post&telvarroute=/saml`);
  await user.press("sign-in");
  await user.finishSetUp(LAUNCHPAD);
  return user;
}

/** Without a session, the services send all requests to the identity provider. */
async function guardServices() {
  const provider = await otherServer((_, response) => response.end("Sign in"));
  const { answer } = SampleServices.prototype;
  const guarded = vi.spyOn(SampleServices.prototype, "answer").mockImplementation(async function (
    this: SampleServices,
    exchange,
  ) {
    if (!exchange.path.startsWith("/odata/") || server.company.accounts.hasSession(exchange, "saml"))
      return answer.call(this, exchange);
    exchange.redirect(provider);
    return true;
  });
  onTestFinished(() => guarded.mockRestore());
}

test("a save that the services send to the identity provider brings the sign-on at once, and then goes through", async () => {
  const user = await signedOnUser();
  const { page } = user;
  await guardServices();
  await page.evaluate("location.hash = 'Supplier-adapt'");
  const phone = page.getByLabel("Phone").first();
  await phone.fill("12");
  let isOver = false;
  await page.route("**/odata/**", (route) => {
    if (!isOver && route.request().postData()?.includes("MERGE")) {
      server.company.accounts = new Accounts();
      isOver = true;
    }
    return route.continue();
  });
  const save = () => page.getByRole("button", { name: "Save" }).click();
  const acknowledge = () =>
    page.locator(".vekMDialog", { hasText: "Not everything could be saved." }).getByRole("button").click();
  await save();
  await user.screen.locator("#sign-in").waitFor();
  await page.click("#browser-close");
  await page.getByRole("alertdialog", { name: "Session expired" }).getByRole("button", { name: "Cancel" }).click();
  await acknowledge();
  await save();
  await user.press("sign-in");
  await acknowledge();
  expect(await phone.inputValue()).toBe("12");
  await save();
  await page.getByText("Supplier saved.").waitFor();
});

test("a window names the server that it waits for, and shows that it loads, until the page has come", async () => {
  const { page } = await newUser();
  const requests: (() => void)[] = [];
  const provider = await otherServer((_, response) => requests.push(() => response.end("Sign in")));
  await page.evaluate((url) => void container.openBrowser(url), provider);
  const window = page.locator(".vekNativeWindow", { has: page.getByRole("heading", { name: new URL(provider).host }) });
  const progress = window.getByRole("progressbar", { name: "Loading" });
  await progress.waitFor();
  await expect.poll(() => requests.length).toBe(1);
  requests[0]();
  await progress.waitFor({ state: "hidden" });
});

test("no page is shown under the name of the server to which it leads its window", async () => {
  const { page, screen } = await newUser();
  const silent = await otherServer(() => {});
  const other = await otherServer((_, response) => {
    response.setHeader("Content-Type", "application/xml");
    response.end(`<html xmlns="http://www.w3.org/1999/xhtml"><button>Next</button><script>
      onclick = () => parent.postMessage({ kind: "leaving", url: "${silent}/" }, "*");
    </script></html>`);
  });
  await page.evaluate((url) => void container.openBrowser(url), other);
  await screen.getByRole("button", { name: "Next" }).click({ noWaitAfter: true });
  await expect.poll(() => page.locator(".vekNativeWindow h2").last().textContent()).toBe("");
});

test("an identity provider's refusal is told in its own words, at the first start and over the launchpad", async () => {
  const { oauth } = server.company;
  const { authorize, token } = OAuthServer.prototype;
  let isCompliant = false;
  const spies = [
    vi.spyOn(oauth, "authorize").mockImplementation(async (exchange) => {
      if (isCompliant) return authorize.call(oauth, exchange);
      const state = String(exchange.query.get("state"));
      const answer = new URLSearchParams({ error: "access_denied", error_description: "Device not compliant", state });
      exchange.redirect(`${exchange.query.get("redirect_uri")}?${answer}`);
    }),
    vi.spyOn(oauth, "token").mockImplementation(async (exchange) => {
      if (isCompliant) await token.call(oauth, exchange);
      else exchange.json(400, {});
    }),
  ];
  onTestFinished(() => {
    for (const spy of spies) spy.mockRestore();
  });
  const auth = [{ type: "oauth2", config: oauthConfig(`${server.url}/oauth2/authorize`) }];
  const nuvraURL = `${server.url}/launchpad/index.html`;
  const user = await newUser({ config: { nuvraURL, nuvraURLIsKorv: true, resourcePath: "/oauth", auth } });
  const notice = user.page
    .getByRole("alertdialog", { name: "Can't sign in" })
    .filter({ hasText: "Device not compliant" });
  const tryAgain = async (button: string) => {
    await notice.waitFor();
    isCompliant = true;
    await notice.getByRole("button", { name: button }).click();
  };
  await tryAgain("Try again");
  await user.press("sign-in");
  await user.finishSetUp(nuvraURL);

  isCompliant = false;
  oauth.accessTokens.clear();
  await user.page.evaluate(() => vek.Logon.refreshSession());
  await tryAgain("Sign in");
  await expect.poll(() => oauth.accessTokens.size).toBe(1);
});
