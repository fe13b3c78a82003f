// What people wait for at everyday steps in the sample launchpad: the main thread's own time, which other work on the
// machine hardly changes, and the requests that wait for one another.
import { serve } from "../tools/serve.js";

const RUNS = 3;
const OLD_PHONE = 6;
const ROUND_TRIP = 300;
/** In milliseconds. */
const SAMPLE_EVERY = 25;
const PHONE = { viewport: { width: 390, height: 780 }, isMobile: true, hasTouch: true };
const COMPONENTS = [
  ...["Sales-overview", "Sales-dashboard", "Revenue-analyze", "Workshop-plan"],
  ...["Order-manage", "Supplier-manage", "Rule-edit"],
];

/** Each gives a name to what is done from the launchpad's home on. */
const STEPS = {
  dashboard: (visitor) => visitor.open("Sales-dashboard"),
  overview: (visitor) => visitor.open("Sales-overview"),
  async "decision table"({ page, measure }) {
    await measure("opening", () => page.click("#tile-Rule-edit"));
    const lastCellOf = (row) => page.locator(`[data-vek-ui-rowindex="${row}"] .vekRULDecisionTableSCell`).last();
    // The first one also loads the editor.
    await lastCellOf(0).click();
    await measure("tap", () => lastCellOf(2).click());
    await measure("letter", () => page.keyboard.press("1"));
    await measure("Tab", () => page.keyboard.press("Tab"));
  },
};

/** Gives lines of text. */
export async function measureSteps(browser) {
  const server = await serve(0);
  try {
    const lines = ["main thread: ms, on an old phone, layouts"];
    for (const [name, walk] of Object.entries(STEPS)) {
      const runs = [];
      for (let run = 0; run < RUNS; run++) {
        // The table is for those who write rules, at their desks.
        const visitor = await visit(browser, server.url, name === "decision table" ? {} : PHONE);
        await walk(visitor);
        runs.push(visitor.results);
        await visitor.page.close();
      }
      for (const step of Object.keys(runs[0])) {
        const [least] = runs.map((results) => results[step]).sort((a, b) => a.time - b.time);
        const seconds = ((least.time * OLD_PHONE) / 1000).toFixed(2);
        lines.push(
          `${`${name}, ${step}`.padEnd(36)} ${String(Math.round(least.time)).padEnd(6)} ${seconds} s  ${least.layouts}`,
        );
      }
    }
    lines.push(await measureIcons(browser, server.url));
    lines.push(`first opening with ${ROUND_TRIP / 1000} s a round trip: requests in a row, all there after`);
    for (const name of COMPONENTS) lines.push(await measureRequests(browser, server.url, name));
    lines.push("the same for who presses the tile at once");
    for (const name of COMPONENTS) lines.push(await measureRequests(browser, server.url, name, true));
    return lines.join("\n");
  } finally {
    server.close();
  }
}

/**
 * Opens the launchpad as a web page of its own: the client around it has its own measures. A device that saves data fetches
 * no libraries ahead, and who presses a tile at once hasn't got them yet either.
 */
async function visit(browser, url, device = {}, isSaving = false) {
  const context = await browser.newContext({ locale: "en-GB", ...device });
  if (isSaving) {
    await context.addInitScript(() => {
      Object.defineProperty(navigator, "connection", { value: { saveData: true } });
    });
  }
  const page = await context.newPage();
  const session = await context.newCDPSession(page);
  // Playwright's own way would switch off the cache.
  await session.send("Fetch.enable", { patterns: [{ urlPattern: "*/container.js" }] });
  session.on("Fetch.requestPaused", ({ requestId }) =>
    session.send("Fetch.fulfillRequest", { requestId, responseCode: 200 }),
  );
  await session.send("Performance.enable", { timeDomain: "threadTicks" });
  let waiting = 0;
  page.on("request", () => waiting++);
  for (const end of ["requestfinished", "requestfailed"]) page.on(end, () => waiting--);
  const read = async () => {
    const { metrics } = await session.send("Performance.getMetrics");
    const metric = (name) => metrics.find((entry) => entry.name === name).value;
    const at = (metric("Timestamp") - metric("NavigationStart")) * 1000;
    return { at, time: metric("TaskDuration") * 1000, layouts: metric("LayoutCount") };
  };
  /** Until nothing is on its way, and half a second has passed in which the page has only let the cursor blink. */
  const rest = async () => {
    let last = await read();
    for (let isCalm = false; !isCalm; ) {
      await new Promise((resolve) => setTimeout(resolve, 500));
      const next = await read();
      isCalm = waiting <= 0 && next.time - last.time < 25;
      last = next;
    }
    return last;
  };
  const results = {};
  const measure = async (name, act) => {
    const before = await rest();
    await act();
    const after = await rest();
    results[name] = { time: after.time - before.time, layouts: after.layouts - before.layouts };
  };
  /** Also until the screen stands: what lies below it may come later. */
  const open = async (name) => {
    for (const time of ["first opening", "later opening"]) {
      const before = await rest();
      const samples = [];
      const sampling = setInterval(async () => samples.push(await read()), SAMPLE_EVERY);
      await page.evaluate(watchScreen);
      await measure(`${time}, all`, () => page.click(`#tile-${name}`));
      clearInterval(sampling);
      const end = await page.evaluate(findLastChange);
      const standing = samples.find(({ at }) => at >= end) ?? (await read());
      results[time] = { time: standing.time - before.time, layouts: standing.layouts - before.layouts };
      await page.goBack();
    }
  };
  await page.goto(`${url}/launchpad/index.html`);
  await rest();
  return { page, session, rest, measure, open, results };
}

/** Notes which elements change, and when. Whether they are on the screen is asked later, since the answer takes time. */
function watchScreen() {
  window.changes = [];
  window.watch?.disconnect();
  window.watch = new MutationObserver((records) => {
    const isChange = ({ type, target, attributeName, oldValue }) =>
      type === "childList" || (type === "attributes" ? target.getAttribute(attributeName) : target.data) !== oldValue;
    const nodes = records
      .filter(isChange)
      .map(({ target }) => (target instanceof Element ? target : target.parentElement));
    if (nodes.length) window.changes.push({ at: performance.now(), nodes: new Set(nodes) });
  });
  const values = { attributeOldValue: true, characterDataOldValue: true };
  window.watch.observe(document.body, { subtree: true, childList: true, ...values });
}

function findLastChange() {
  const isOnScreen = (node) => {
    const { top, bottom, height } = node?.getBoundingClientRect() ?? {};
    // What holds all cards changes with those below the screen, too. Texts for screen readers alone take a pixel.
    return height > 1 && height < innerHeight && top < innerHeight && bottom > 0;
  };
  return window.changes.findLast(({ nodes }) => [...nodes].some(isOnScreen))?.at ?? 0;
}

async function measureIcons(browser, url) {
  const { page } = await visit(browser, url);
  const sizes = await page.evaluate(() =>
    /** @type {PerformanceResourceTiming[]} */ (performance.getEntriesByType("resource")).map((file) => [
      file.name,
      file.encodedBodySize,
    ]),
  );
  await page.close();
  const icons = sizes.filter(([name]) => /icon-pool|VEK-icons|\/icons\//.test(name));
  return `the home's icons: ${Math.round(icons.reduce((sum, [, size]) => sum + size, 0) / 1000)} kB`;
}

async function measureRequests(browser, url, name, isSaving) {
  const { page, session, rest } = await visit(browser, url, {}, isSaving);
  await session.send("Network.enable");
  const line = { offline: false, latency: ROUND_TRIP, downloadThroughput: -1, uploadThroughput: -1 };
  await session.send("Network.emulateNetworkConditions", line);
  const begin = await page.evaluate(() => {
    performance.clearResourceTimings();
    return performance.now();
  });
  await page.click(`#tile-${name}`);
  await rest();
  const requests = await page.evaluate(() =>
    /** @type {PerformanceResourceTiming[]} */ (performance.getEntriesByType("resource")).map((file) => [
      file.startTime,
      file.responseEnd,
    ]),
  );
  await page.close();
  let count = 0;
  let end = begin;
  for (const [start, next] of requests.sort((a, b) => a[1] - b[1])) {
    // What comes from the cache takes no round trip.
    if (start < end || next - start < ROUND_TRIP / 2) continue;
    count++;
    end = next;
  }
  const last = Math.max(...requests.map((request) => request[1]));
  return `${name.padEnd(36)} ${String(count).padEnd(6)} ${((last - begin) / 1000).toFixed(2)} s`;
}
