import { expect, test, vi } from "vitest";
import { type App, openApp } from "./app";

const start = (platform: string) => openApp(["attachmentviewer"], platform);

/** Answers whether the click was taken over. */
function click({ page }: App, href: string, target = ""): boolean {
  const link = page.document.body.appendChild(Object.assign(page.document.createElement("a"), { href, target }));
  let isTaken = false;
  const keepPage = (event: Event) => {
    isTaken = event.defaultPrevented;
    event.preventDefault();
  };
  page.addEventListener("click", keepPage, { once: true });
  link.click();
  return isTaken;
}

test.each([
  ["android", "location=no,toolbar=no"],
  ["ios", "location=no,EnableViewPortScale=yes,showprintoption=yes"],
  ["windows", "location=no,fullscreen=yes"],
])("pages open in the in-app browser on %s", async (platform, options) => {
  const { page, browsers } = await start(platform);
  page.open("https://a.test/b.HTML?c=d.pdf");
  page.open("https://a.test/b.html", "_system", "own");
  expect(browsers).toMatchObject([
    { target: "_blank", options },
    { target: "_system", options: "own" },
  ]);
});

test("on iOS a document goes to the native viewer, under the launchpad's address for it", async () => {
  const { page, vek, take, browsers, dialogs } = await start("ios");
  const InterceptService = { getInstance: () => ({ _invokeFilters: () => "/ü.html" }) };
  Object.assign(vek, { brelm: { cloudServices: { interceptor: { InterceptService } } } });
  expect(page.open("a.pdf")).toEqual({});
  const call = take("openDocumentWithOtherApps");
  const url = `${location.origin}/%C3%BC.html`;
  expect(call.args).toEqual([url]);

  for (const errorcode of ["-1009", -1009, "-1"]) {
    call.fail({ errorcode, errormessage: "Offline" });
    take("getMessages").fail();
  }
  call.fail("openIAB");
  expect(dialogs.alert.mock.calls).toEqual([["Offline", expect.anything(), "error", "close"]]);
  expect(browsers).toMatchObject([{ url }]);
});

test.each([
  ["location", (opened: Window) => Object.assign(opened, { location: "https://a.test/a.pdf" })],
  ["location.href", (opened: Window) => Object.assign(opened.location, { href: "https://a.test/a.pdf" })],
  ["location.replace", (opened: Window) => opened.location.replace("https://a.test/a.pdf")],
])("an empty window is opened anew at the address that its %s gets later", async (_, lead) => {
  const { page, browsers } = await start("android");
  const opened = page.open("") as Window;
  opened.focus();
  lead(opened);
  expect(browsers).toMatchObject([{ isClosed: true }, { url: "https://a.test/a.pdf", isClosed: false }]);
});

test("on Android a link that would open the launchpad's page again leads to its place in this one", async () => {
  const app = await start("android");
  const navigate = vi.fn();
  const errors: string[] = [];
  Object.assign(app.page.container, { isOwnPage: () => false, navigate });
  app.page.addEventListener("error", ({ message }) => errors.push(message));
  click(app, "#Order-manage", "_blank");
  expect(navigate.mock.lastCall?.[0]).toMatch(/#Order-manage$/);
  expect([app.browsers, errors]).toEqual([[], []]);
});

test("on Android links to new windows and to the authenticator are taken over", async () => {
  const app = await start("android");
  const links = [["https://a.test/", "_blank"], ["https://a.test/"], ["tel:1", "_blank"], ["vekauthenticator://go"]];
  expect(links.map(([href, target]) => click(app, href, target))).toEqual([true, false, false, true]);
  expect(app.sent("vekauthenticator")).toEqual([["vekauthenticator://go"]]);
  app.browsers[0].report("loaderror");
  app.take("getMessages").fail();
  expect([app.browsers[0].isClosed, app.dialogs.alert.mock.lastCall?.[0]]).toEqual([true, "attachment_open_failed"]);
});

test.each([
  ["../report", "application/pdf", "_report.pdf"],
  ["Prices.XLSX", "application/zip", "Prices.XLSX"],
  ["gate 7.jpeg", "image/jpeg", "gate 7.jpeg"],
])("on Windows %s (%s) is downloaded into its folder as %s, and a resume empties it", async (given, type, name) => {
  const app = await start("windows");
  const { page, browsers } = app;
  const { files, appEvents } = page.container;
  const headers = { "content-type": type, "content-disposition": `attachment; filename="${given}"` };
  const fetch = page.fetch.bind(page);
  page.fetch = async (url) => (url === "https://a.test/7" ? new Response("PDF", { headers }) : fetch(url));
  const offered: string[] = [];
  appEvents.dispatchEvent(new Event("revalidation"));
  click(app, "https://a.test/7", "_blank");
  page.HTMLAnchorElement.prototype.click = function (this: HTMLAnchorElement) {
    offered.push(this.download);
  };
  browsers[0].report("loaderror", "https://a.test/7");
  browsers[0].report("loaderror", "https://a.test/7", { subType: "MSWebViewUnviewableContentIdentified" });
  app.take("getMessages").fail();
  await expect.poll(() => [offered, browsers.map(({ isClosed }) => isClosed)]).toEqual([[name], [true]]);
  expect(await files.readText(`/temp/attachments/${name}`)).toBe("PDF");
  app.fire("resume");
  await expect.poll(() => files.list("/temp/attachments")).toEqual([]);
});
