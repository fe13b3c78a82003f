import { afterAll, expect, test } from "vitest";
import { CookieJar } from "../../../server/local/CookieJar.js";
import { startServer } from "../../../server/server.js";
import { statusOf } from "../../http.js";

const server = await startServer({ port: 0, webRoot: "src" });
afterAll(() => server.close());

const DISCOVERY = "/config-api.svc/ApplicationConfigurations/getApplicationConfiguration";
const basic = (credentials: string) => ({ authorization: `Basic ${btoa(credentials)}` });

test.each([
  ["GET", "/", {}, 200],
  ["GET", "/", { host: "attacker.example" }, 403],
  ["GET", "/..%2Fpackage.json", {}, 404],
  ["GET", "/launchpad/..%2Fserver.js", {}, 404],
  ["GET", "/launchpad/work/account/", {}, 401],
  ["GET", "/%E0", {}, 400],
  ["GET", "/local/relay", {}, 403],
  ["POST", "/local/relay", { origin: "http://127.0.0.1:1" }, 403],
  ["POST", "/local/cookies/clear", { origin: server.url }, 200],
  ["POST", "/local/cookies/clear", { origin: server.url, "sec-fetch-dest": "iframe" }, 403],
  ["GET", `${DISCOVERY}(AppConfigID='a:1.0',EmailAddress='demo.user%40example.org')`, {}, 200],
  ["GET", `${DISCOVERY}(AppConfigID='a:1.0',EmailAddress='other@example.org')`, {}, 404],
  ["GET", "/odata/applications/v1/app", basic("demo:Demo-4711!"), 200],
  ["GET", "/odata/applications/v1/app", basic("demo:wrong"), 401],
  ["GET", "/oauth/odata/applications/v1/app", basic("demo:Demo-4711!"), 401],
  ["GET", "/oauth/odata/applications/v1/app", { authorization: "Bearer guessed" }, 401],
  ["POST", "/oauth2/token", {}, 400],
  ["POST", "/clientusage", basic("demo:Demo-4711!"), 403],
])("%s %s with %j answers %i", async (method, path, headers, status) => {
  expect(await statusOf(server.url, { method, path, headers })).toBe(status);
});

test("a batch that is none is refused, and doesn't bring the service down", async () => {
  const address = `${server.url}/odata/sales/refused/`;
  const { headers } = await fetch(address, { headers: { "x-csrf-token": "Fetch" } });
  const ask = { method: "POST", headers: { "x-csrf-token": headers.get("x-csrf-token") ?? "" }, body: "--" };
  expect((await fetch(`${address}$batch`, ask)).status).toBe(400);
});

test("behind OAuth2 the session opens the launchpad, and no service", async () => {
  server.company.oauth.accessTokens.set("good", Number.POSITIVE_INFINITY);
  const path = "/oauth/odata/applications/v1/app";
  const signedOn = await fetch(server.url + path, { headers: { authorization: "Bearer good" } });
  const headers = { cookie: signedOn.headers.get("set-cookie")?.split(";")[0] };
  const statuses = [path, "/oauth/launchpad/index.html"].map((path) => statusOf(server.url, { path, headers }));
  expect(await Promise.all(statuses)).toEqual([401, 200]);
});

test("a mirror answers only under its own host name", async () => {
  const order = { method: "POST", headers: { origin: server.url }, body: JSON.stringify({ origin: server.url }) };
  const { host, port } = new URL(await (await fetch(`${server.url}/local/mirror`, order)).json());
  const statuses = [host, `localhost:${port}`].map((host) =>
    statusOf(`http://127.0.0.1:${port}`, { headers: { host } }),
  );
  expect(await Promise.all(statuses)).toEqual([200, 403]);
});

test.each([
  ["a=1", "https://id.example.org/in/other", true],
  ["a=1", "https://id.example.org/inside", false],
  ["a=1; Path=/", "https://sub.id.example.org/", false],
  ["a=1; Path=/; Domain=.example.org", "https://app.example.org/", true],
  ["a=1; Path=/; Domain=other.org", "https://other.org/", false],
  ["a=1; Path=/; Domain=org", "https://other.org/", false],
  ["a=1; Path=/; Secure", "http://id.example.org/", false],
  ["a=1; Path=/; Max-Age=0; Expires=Fri, 01 Jan 2100 00:00:00 GMT", "https://id.example.org/", false],
])("the cookie '%s' goes to %s: %s", (line, url, isSent) => {
  const jar = new CookieJar();
  jar.store(new URL("https://id.example.org/in/form"), [line]);
  expect(jar.for(new URL(url))).toEqual(isSent ? [["a", "1"]] : []);
});
