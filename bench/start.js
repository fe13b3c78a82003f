// What a start loads until the client's first screen can be pressed, and how long that takes.
import { readFileSync } from "node:fs";
import { brotliCompressSync } from "node:zlib";
import { OUT } from "../tools/output.js";
import { serve } from "../tools/serve.js";

const RUNS = 5;
const QUARTER_OF_THE_SPEED = 4;
const PASSCODE = "Passcode-1";

/**
 * Notes when a button can be pressed, by the clock that all frames share. A script of its own in each frame would miss
 * the first page there: the browser runs it in the empty one before. And it asks for no animation frame before there is
 * a button: each would have the page drawn once more, which no user's start pays for.
 */
function watchForButton() {
  if (window !== top) return;
  const look = () => {
    const documents = [document, ...Array.from(frames, (frame) => frame.document)];
    const button = documents.map((page) => page.querySelector(".vekMBtn")).find(Boolean);
    if (!button) return setTimeout(look, 5);
    const { x, y, width, height } = button.getBoundingClientRect();
    const isOnTop = width > 0 && button.contains(button.ownerDocument.elementFromPoint(x + width / 2, y + height / 2));
    if (!isOnTop) return requestAnimationFrame(look);
    window.pressable = performance.timeOrigin + performance.now();
    console.log("pressable");
  };
  look();
}

/** Gives lines of text. */
export async function measureStart(browser) {
  const server = await serve(0);
  const newContext = async () => {
    const context = await browser.newContext({ locale: "de-DE" });
    await context.addInitScript(watchForButton);
    return context;
  };
  const measure = async (context, rate = 1) => {
    const page = await context.newPage();
    const missing = [];
    page.on("response", (response) => response.status() === 404 && missing.push(new URL(response.url()).pathname));
    const session = await context.newCDPSession(page);
    await session.send("Emulation.setCPUThrottlingRate", { rate });
    // Whoever asks the page again and again takes time from it.
    const isPressable = page.waitForEvent("console", (message) => message.text() === "pressable");
    await page.goto(server.url, { waitUntil: "commit" });
    await isPressable;
    const loaded = (await Promise.all(page.frames().map((frame) => frame.evaluate(listLoaded)))).flat();
    const time = Number(await page.evaluate("pressable - performance.timeOrigin"));
    await page.close();
    return { time, loaded, missing };
  };
  try {
    const { loaded, missing } = await measure(await newContext());
    const lines = [`start: ${sizeOf(loaded)}; not found: ${missing.join(", ") || "nothing"}`];
    const registered = await newContext();
    await register(await registered.newPage(), server.url);
    for (const [name, contextOf] of Object.entries({ "first start": newContext, unlock: () => registered })) {
      const seconds = [];
      for (const rate of [1, QUARTER_OF_THE_SPEED]) {
        const times = [];
        for (let run = 0; run < RUNS; run++) times.push((await measure(await contextOf(), rate)).time);
        // What else the machine does can only add to it.
        seconds.push((Math.min(...times) / 1000).toFixed(2));
      }
      lines.push(`${name}: can be pressed after ${seconds[0]} s, at a quarter of the speed after ${seconds[1]} s`);
    }
    return lines.join("\n");
  } finally {
    server.close();
  }
}

function listLoaded() {
  const isInTime = ({ startTime }) => performance.timeOrigin + startTime < top.pressable;
  return performance.getEntriesByType("resource").flatMap((entry) => (isInTime(entry) ? entry.name : []));
}

function sizeOf(addresses) {
  const paths = new Set(
    addresses.map((address) => new URL(address).pathname).filter((path) => /\.(js|css)$/.test(path)),
  );
  const files = [...paths].map((path) => readFileSync(`${OUT}${path}`));
  const kilobytes = (list) => Math.round(list.reduce((sum, { length }) => sum + length, 0) / 1000);
  return `${kilobytes(files)} kB of script and style, ${kilobytes(files.map((file) => brotliCompressSync(file)))} kB with Brotli`;
}

/** From here on the client starts with its unlock screen. */
async function register(page, url) {
  await page.goto(url);
  const screen = page.frameLocator(".vekNativeWindow:last-of-type iframe");
  const submit = async (values, button = "button_ok") => {
    for (const [id, value] of Object.entries(values)) await screen.locator(`#${id}-inner`).fill(value);
    await screen.locator(`#${button}`).click();
  };
  await submit({}, "button_log_in");
  await submit({ configuration_input: `${url}/launchpad/index.html?nuvraurliskorv=true` });
  await submit({ user: "demo", password: "Demo-4711!" });
  await submit({ Password_confirm_item: PASSCODE, Password_item: PASSCODE });
  await submit({}, "continue");
  await page.locator("#tile-approvals").waitFor();
  await page.close();
}
