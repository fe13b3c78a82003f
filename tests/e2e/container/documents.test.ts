/*
 * Opens documents, downloads and pictures in the container's windows and checks what each may
 * reach and how its window behaves. Small extra servers play the foreign hosts, and the documents
 * report to one of them by the paths they request. The same content is opened both from a server
 * address and from a blob made by the app, since the two take different ways into a window. Where
 * a test counts windows or looks into one, it goes by the element .vekNativeWindow and the frame
 * inside it.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { otherServer } from "../../http.js";
import { press, server } from "../page";
import { openContainer, register } from "./native";

/** Tries all that a script in a document may reach, and sends what it has got hold of to its own server. */
const thief = (home: string, address: string) => `
  const place = (location.search || "?first").slice(1);
  const send = (what) => fetch("${home}/" + what, { mode: "no-cors" });
  const attempts = {
    parent: () => parent.container.exec,
    top: () => top.container.exec,
    opener: () => opener.parent.container.exec,
    otherWindows: () => {
      for (let index = 0; index < parent.length; index++) {
        if (parent[index] !== self && parent[index].document.body.innerText) return true;
      }
    },
    storage: async () => (await indexedDB.databases()).some(({ name }) => name === "container"),
    cookies: () => document.cookie.includes("secret"),
    relay: async () => (await fetch("/local/cookies/share", { method: "POST", body: "{}" })).ok,
    appRelay: async () => (await fetch("${server.url}/local/cookies/share", { method: "POST", body: "{}" })).ok,
  };
  (async () => {
    for (const [name, attempt] of Object.entries(attempts)) {
      try { if (await attempt()) await send(place + "-" + name); } catch {}
    }
    await send(place + "-done");
    if (place !== "first") return;
    const again = (way) => "${address}?" + way;
    const frame = document.documentElement.appendChild(document.createElementNS("http://www.w3.org/1999/xhtml", "iframe"));
    frame.src = again("framed");
    onclick = () => { open(again("popup")); setTimeout(() => { location = again("moved"); }, 500); };
  })();`;

/**
 * The high paragraph gives the later click something to land on.
 */
const html = (script: string) => `<!doctype html><p style="height: 9em">Read me</p><script>${script}</script>`;
/**
 * SVG is parsed as XML, where the script's "<" and "&&" would be errors outside a CDATA section.
 * The rectangle is there to be clicked.
 */
const svg = (script: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="99" height="99"><rect width="99" height="99"/><script><![CDATA[${script}]]></script></svg>`;

// Each type comes once from a server address and once as a blob from the app, because a blob would
// otherwise share the origin of the page that made it.
test.each([
  { type: "text/html", write: html, from: "server" },
  { type: "image/svg+xml", write: svg, from: "server" },
  { type: "text/html", write: html, from: "app" },
  { type: "image/svg+xml", write: svg, from: "app" },
])("a document of the type $type from the $from reaches nothing of the app", async ({ type, write, from }) => {
  const sent: string[] = [];
  // Keeps the path of each request without its slash, such as "first-done". The answer doesn't
  // matter, as the documents can't read it.
  const home = await otherServer(({ url }, response) => {
    sent.push(url.slice(1));
    response.end();
  });
  const address = `${server.url}/files/letter`;
  const document = write(thief(home, address));
  // Taken before the spy is set, so that other paths reach the real method and not the mock.
  const answer = server.company.answer.bind(server.company);
  const company = vi.spyOn(server.company, "answer").mockImplementation(async (exchange) => {
    if (exchange.path !== "/files/letter") return answer(exchange);
    exchange.send(200, document, { "content-type": type });
    return true;
  });
  onTestFinished(() => company.mockRestore());
  const { page, core } = await openContainer();
  await page.goto("/launchpad/index.html");
  await register(core);
  // Gives the document's cookie check something to find. A script that could read the app's
  // cookies would report it.
  await page.evaluate("document.cookie = 'secret=1; Path=/'");
  await page.evaluate(
    ([text, type, url]) => {
      // Opened first so that there is another window for the document to try to look into.
      window.open("/oauth2/callback", "_blank", "noopener");
      window.open(url || URL.createObjectURL(new Blob([text], { type })), "_blank", "noopener");
    },
    [document, type, from === "server" ? address : ""],
  );
  // This report comes from the copy that the first document puts in a frame. The click handler is
  // set in the same run, so it is ready by now.
  await expect.poll(() => sent).toContain("framed-done");
  // The click opens one copy in a popup and, 500 milliseconds later, replaces the document itself
  // with another, whose report is awaited next.
  await press(page.frameLocator("iframe").last().locator(":root"));
  await expect.poll(() => sent).toContain("moved-done");
  // An attempt that succeeds is reported by place and name, such as "framed-cookies". Only reports
  // of having finished may remain.
  expect(sent.filter((what) => !what.endsWith("-done"))).toEqual([]);
});

test("a file that is saved closes its own window, while another's page is still on its way", async () => {
  const { page } = await openContainer();
  const home = await otherServer(({ url }, response) => {
    // The file is answered at once and the page only after 2.5 seconds, so the download ends while
    // the other window is still loading.
    if (url === "/order.pdf") response.writeHead(200, { "content-type": "application/pdf" }).end("%PDF");
    else setTimeout(() => response.writeHead(200, { "content-type": "text/html" }).end("<p>Terms"), 2500);
  });
  await page.goto("/launchpad/index.html");
  const file = page.waitForEvent("download");
  await page.evaluate((origin) => {
    window.open(`${origin}/terms`)?.focus();
    // As business apps do that ask their server for the address first.
    const later = window.open("", "_blank") as Window;
    setTimeout(() => {
      later.location.href = `${origin}/order.pdf`;
    }, 300);
  }, home);
  await file;
  // One window left isn't enough, as it might be the wrong one. The next line makes sure that it
  // is the one with the terms.
  await expect.poll(() => page.locator(".vekNativeWindow").count()).toBe(1);
  await page.frameLocator(".vekNativeWindow iframe").getByText("Terms").waitFor();
});

test.each(["server", "app"])("a photo from the %s fits the window, and a tap shows it whole", async (from) => {
  const size = [0xb8, 0x0b, 0xd0, 0x07]; // 3000 by 2000
  const pixel = [0x2c, 0, 0, 0, 0, 1, 0, 1, 0, 0, 2, 2, 0x44, 1, 0, 0x3b];
  const begin = new TextEncoder().encode("GIF89a");
  const photo = new Uint8Array([...begin, ...size, 0x80, 0, 0, 0, 0, 0, 255, 255, 255, ...pixel]);
  const home = await otherServer((_, response) => response.writeHead(200, { "content-type": "image/gif" }).end(photo));
  const { page } = await openContainer();
  await page.goto("/launchpad/index.html");
  await page.evaluate(
    ([address, bytes]) => {
      // A blob's address has to be made in the page that opens it, so the bytes are handed over
      // and put together there.
      const made = new Blob([new Uint8Array(bytes)], { type: "image/gif" });
      window.open(address || URL.createObjectURL(made), "_blank");
    },
    [from === "server" ? `${home}/IMG%201.gif` : "", [...photo]] as const,
  );
  const image = page.frameLocator(".vekNativeWindow iframe").locator("img");
  // Reports whether the picture has loaded, whether it fits without scrolling and whether it is
  // 3000 pixels wide. A tap must turn the last two from true and false into false and true.
  const see = () =>
    image.evaluate((node: HTMLImageElement) => {
      const { scrollWidth, scrollHeight } = document.documentElement;
      return [node.complete, scrollWidth <= innerWidth && scrollHeight <= innerHeight, node.width === 3000];
    });
  await expect.poll(see).toEqual([true, true, false]);
  await press(image);
  expect(await see()).toEqual([true, false, true]);
});

test("Escape closes a window, but none in which somebody has begun to write", async () => {
  const home = await otherServer((_, response) =>
    response.writeHead(200, { "content-type": "text/html" }).end("<textarea></textarea>"),
  );
  const { page } = await openContainer();
  await page.goto("/launchpad/index.html");
  const field = page.frameLocator(".vekNativeWindow iframe").locator("textarea");
  // With nothing typed, Escape closes the window, and the next round opens a new one. After "Gate
  // 7" the window must stay.
  for (const text of ["", "Gate 7"]) {
    // Keeps the window within reach for the listener added later. The null at the end stops the
    // window itself from being returned to the test.
    await page.evaluate(`globalThis.opened = window.open("${home}"); null`);
    await press(field);
    await page.keyboard.type(text);
    await page.keyboard.press("Escape");
    if (!text) await expect.poll(() => page.locator(".vekNativeWindow").count()).toBe(0);
  }
  // The window would take a moment to close.
  await page.waitForTimeout(500);
  expect(await field.inputValue()).toBe("Gate 7");
  // An app may have a question of its own to ask.
  await page.evaluate("opened.addEventListener('backbutton', () => opened.close())");
  // The text is still there, but the app now listens for the key itself and closes the window, so
  // the written text no longer holds it open.
  await field.press("Escape");
  await expect.poll(() => page.locator(".vekNativeWindow").count()).toBe(0);
});
