// The page of all controls, which is no part of the product.
//   npm run gallery                     serves it
//   npm run gallery -- FAMILY [LOOK…]   writes screenshots into dist/screenshots and prints their paths
// A look joins words with "+": desktop, tablet, phone, dark, contrast, compact, rtl, and click=SELECTOR (or text) to open something.
import { mkdirSync, readdirSync, readFileSync } from "node:fs";
import path from "node:path";
import { pathToFileURL } from "node:url";
import { chromium } from "playwright-core";
import { rolldown } from "rolldown";
import { build } from "./build.js";
import { findChromium } from "./chromium.js";
import { frameworkImports } from "./framework-imports.js";
import { OUT, write } from "./output.js";
import { serve } from "./serve.js";

const SOURCE = path.resolve("tests/gallery").replaceAll(path.sep, "/");
const QUERIES = {
  dark: "vek-ui-theme=vek_glassmere",
  contrast: "vek-ui-theme=vek_hcb",
  compact: "size=Compact",
  rtl: "vek-ui-rtl=true",
};
const PHONE = {
  viewport: { width: 390, height: 844 },
  hasTouch: true,
  isMobile: true,
  userAgent:
    "Mozilla/5.0 (Linux; Android 15; Pixel 9) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/140.0.0.0 Mobile Safari/537.36",
};
const TABLET = { ...PHONE, viewport: { width: 800, height: 1100 }, userAgent: PHONE.userAgent.replace("Mobile ", "") };
const DEVICES = { phone: PHONE, tablet: TABLET };

export const families = readdirSync(`${SOURCE}/families`).map((file) => path.basename(file, ".ts"));

/** Adds the folder gallery to the built web root. */
export async function buildGallery() {
  const loaders = families.map((name) => `"${name}": () => import("${SOURCE}/families/${name}.ts")`);
  const code = `import { showGallery } from "${SOURCE}/page.ts"; showGallery({ ${loaders} });`;
  const forEntry = (value) => (id) => (id === "gallery" ? value : null);
  const entry = { name: "gallery", resolveId: forEntry("gallery"), load: forEntry(code) };
  const bundler = await rolldown({ input: "gallery", plugins: [entry, frameworkImports()] });
  await bundler.write({ dir: `${OUT}/gallery`, entryFileNames: "page.js" });
  write("gallery/page.css", readFileSync(`${SOURCE}/page.css`));
  write("gallery/index.html", readFileSync(`${SOURCE}/page.html`));
  write("gallery/axe.js", readFileSync("node_modules/axe-core/axe.min.js"));
}

/** Opens a family in a look; `problems` collects what the page throws or logs as an error. */
export async function openGallery(browser, baseURL, family, look, settings = {}) {
  const { page, open } = await newGalleryPage(browser, baseURL, look, settings);
  return { page, problems: await open(family) };
}

/** For one family after the other. */
export async function newGalleryPage(browser, baseURL, look, settings = {}) {
  const words = look.split("+");
  const device = DEVICES[words.find((word) => word in DEVICES)] ?? { viewport: { width: 1280, height: 800 } };
  const page = await browser.newPage({ baseURL, reducedMotion: "reduce", ...device, ...settings });
  const settle = watchRequests(page);
  let problems = [];
  page.on("pageerror", (error) => problems.push(error.stack));
  page.on(
    "console",
    (message) => message.type() === "error" && problems.push(`${message.text()} ${message.location().url}`),
  );
  /** Gives the family's problems, to which later ones are added. */
  const open = async (family) => {
    problems = [];
    await page.goto(
      `/gallery/?${[`family=${family}`, "bare", ...words.flatMap((word) => QUERIES[word] ?? [])].join("&")}`,
    );
    await page.waitForSelector("[data-gallery=ready]", { timeout: 60_000 }).catch(() => problems.push("Never ready"));
    await settle();
    for (const word of words.filter((other) => other.startsWith("click="))) {
      const target = word.slice("click=".length);
      await (/^[#.[]/.test(target) ? page.locator(target) : page.getByText(target, { exact: true })).first().click();
      await page.waitForTimeout(500);
    }
    return problems;
  };
  return { page, open };
}

/**
 * @returns Waits until half a second has passed without a request. It is the page that counts it: while a page works on
 * an answer, the browser's own "networkidle" already takes it for done.
 */
function watchRequests(page) {
  const open = new Set();
  let isQuiet;
  page.on("request", (request) => {
    // What the page before has asked for counts no more.
    if (request.isNavigationRequest() && request.frame() === page.mainFrame()) open.clear();
    open.add(request);
    isQuiet = false;
  });
  for (const end of ["requestfinished", "requestfailed"]) page.on(end, (request) => open.delete(request));
  return async () => {
    do {
      isQuiet = !open.size;
      await page.evaluate(() => new Promise((done) => setTimeout(done, 500)));
    } while (!isQuiet);
  };
}

async function takeScreenshots(url, family, looks) {
  const browser = await chromium.launch({ executablePath: findChromium(), ignoreDefaultArgs: ["--hide-scrollbars"] });
  mkdirSync("dist/screenshots", { recursive: true });
  for (const look of looks) {
    const { page, problems } = await openGallery(browser, url, family, look);
    const file = path.resolve(`dist/screenshots/${family}-${look.replace(/\W+/g, "-")}.png`);
    await page.screenshot({ path: file, fullPage: !look.includes("click=") });
    console.log([file, ...problems].join("\n  "));
    await page.close();
  }
  await browser.close();
}

if (import.meta.url === pathToFileURL(process.argv[1]).href) {
  const [family, ...looks] = process.argv.slice(2);
  await build();
  await buildGallery();
  const server = await serve(family ? 0 : Number(process.env.PORT ?? 8081));
  if (family) {
    await takeScreenshots(server.url, family, looks.length ? looks : ["desktop", "phone"]).finally(server.close);
  } else {
    console.log(`The gallery is at ${server.url}/gallery/`);
  }
}
