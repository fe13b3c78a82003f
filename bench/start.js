// What a first start loads until the client's first screen shows.
import { readFileSync } from "node:fs";
import { brotliCompressSync } from "node:zlib";
import { OUT } from "../tools/output.js";
import { serve } from "../tools/serve.js";

/** Gives a line of text. */
export async function measureStart(browser) {
  const server = await serve(0);
  const page = await browser.newPage({ locale: "de-DE" });
  const answers = new Map();
  page.on("response", (response) => answers.set(new URL(response.url()).pathname, response.status()));
  try {
    await page.goto(server.url);
    await page.frameLocator("iframe").locator(".vekMBtn").first().waitFor();
  } finally {
    await page.close();
    server.close();
  }
  const paths = [...answers.keys()];
  const missing = paths.filter((path) => answers.get(path) === 404);
  const code = paths.filter((path) => /\.(js|css)$/.test(path) && !missing.includes(path));
  const files = code.map((path) => readFileSync(`${OUT}${path}`));
  const kilobytes = (list) => Math.round(list.reduce((sum, { length }) => sum + length, 0) / 1000);
  const size = `${kilobytes(files)} kB of script and style, ${kilobytes(files.map((file) => brotliCompressSync(file)))} kB with Brotli`;
  return `start: ${size}; not found: ${missing.join(", ") || "nothing"}`;
}
