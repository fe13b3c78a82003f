/*
 * Runs the framework in a real browser and checks its start, its loading of libraries, its themes
 * and languages, its reports to the server and its focus handling. Most tests give frameworkPage a
 * set of files, which the page finds under /app/, and attributes that configure the start. They
 * then drive the framework with code passed as text to page.evaluate. What is compared is seen
 * from outside, such as requests, computed styles and loaded libraries, or is gathered by
 * listeners in a global of the page. Where something happens later, the tests wait for a condition
 * in the page before they compare.
 */
import { expect, test } from "vitest";
import { frameworkPage } from "./frameworkPage";
import { newPage } from "./page";

test("the page's next script can use a library, with one request for each bundle", async () => {
  const page = await newPage();
  const requests: string[] = [];
  // Has to listen before the page is opened, or the first requests would be missing from the list.
  page.on("request", (request) => requests.push(request.url()));
  await page.route("**/start.html", (route) => route.fulfill({ path: "tests/e2e/start.html" }));
  // The start page names its files by their place in the repository. They are fetched from the
  // server without /dist/www and handed back under the name that was asked for.
  await page.route("**/dist/www/**", async (route) =>
    route.fulfill({ response: await route.fetch({ url: route.request().url().replace("/dist/www", "") }) }),
  );
  await page.goto("/start.html");
  expect(await page.evaluate("seen")).toEqual([true, true, "init"]);
  const loaded = requests.filter((path) => /\.(js|json|properties)$/.test(path));
  // Besides the bundles, the start script is the single file of these kinds that may be requested.
  // A module, manifest or text file loaded by itself would show up here.
  expect(loaded.filter((path) => !path.endsWith("/library-preload.js"))).toEqual([
    expect.stringMatching(/vek-ui-core.js$/),
  ]);
  // The set drops repeated addresses, so a bundle fetched twice makes it smaller than the list.
  expect(new Set(loaded).size).toBe(loaded.length);
  expect(await page.evaluate(`vek.ui.getCore().getLoadedLibraries()["vek.m"].controls`)).toContain("vek.m.Button");
  expect(await page.evaluate(`vek.ui.getVersionInfo("vek.m").version`)).toBe("1.42.7");
});

test("a page runs the bundles that it has fetched ahead, and fetches no module beside them", async () => {
  const links = ["ui/core", "m"].map(
    (name) => `<link rel="preload" as="script" href="/resources/vek/${name}/library-preload.js">`,
  );
  const { page } = await frameworkPage({ head: links.join(""), attributes: 'data-vek-ui-libs="vek.m"' });
  const requested = await page.evaluate(() =>
    (performance.getEntriesByType("resource") as PerformanceResourceTiming[])
      .filter(({ name }) => /\/resources\/vek\/.*\.js$/.test(name))
      .map(({ initiatorType }) => initiatorType),
  );
  // Both entries come from the preload links. A bundle fetched a second time, or a single module,
  // would add an entry with another initiator.
  expect(requested).toEqual(["link", "link"]);
});

test("a page opened as a file can use a library in its next script", async () => {
  const page = await newPage();
  // The address is a file's, so the library has to load without a server that could answer
  // requests.
  await page.goto(new URL("start.html", import.meta.url).href);
  expect(await page.evaluate("seen")).toEqual([true, true, "init"]);
  await page.waitForFunction("vek.ui.getCore().isThemeApplied()");
});

/**
 * By default the library declares that it has no style sheet, so none is asked for. A second
 * argument replaces this: with dependencies it yields initLibrary({ name: "app.bad", dependencies:
 * ["app.missing"] }).
 */
const libraryCode = (name: string, more = "noLibraryCSS: true") =>
  `vek.ui.getCore().initLibrary({ name: "app.${name}", ${more} });`;

/**
 * Packs a library's code and its manifest into one script. The manifest names the libraries it
 * needs, with their options, such as lazy.
 */
function bundleOf(name: string, libs: object) {
  const modules = {
    [`app/${name}/library.js`]: libraryCode(name),
    [`app/${name}/manifest.json`]: JSON.stringify({ "vek.pelto": { dependencies: { libs } } }),
  };
  // The modules travel as strings inside JSON, so the code of a library is registered first and
  // not run by the bundle itself.
  return `vek.util.registerPreloadedModules(${JSON.stringify({ version: "2.0", modules })});`;
}

test.each([true, false])("libraries that need each other are fetched once (async: %s)", async (async) => {
  // a and b need each other, which must not end in a circle. b also needs old, whose bundle exists
  // as JSON alone, and a names app.lazy, which has no file here and must not be asked for.
  const files = {
    "a/library-preload.js": bundleOf("a", { "app.b": {}, "app.lazy": { lazy: true } }),
    "b/library-preload.js": bundleOf("b", { "app.a": {}, "app.old": {} }),
    "old/library-preload.json": JSON.stringify({
      version: "2.0",
      modules: { "app/old/library.js": libraryCode("old") },
    }),
  };
  const { page, requests } = await frameworkPage({ files });
  // Three loads start side by side for libraries that overlap, so each one meets bundles that
  // another has already requested.
  const loaded = await page.evaluate(`Promise.all(["app.a", "app.b", "app.old"].map(
    (name) => vek.ui.getCore().loadLibraries([name], { async: ${async} })
  )).then(() => Object.keys(vek.ui.getCore().getLoadedLibraries()).sort())`);
  expect(loaded).toEqual(["app.a", "app.b", "app.old", "vek.ui.core"]);
  // Keeps what lies in a folder below /app/, and so leaves out the page itself.
  const fetched = requests.filter((path) => /^\/app\/.*\//.test(path)).sort();
  // Four requests are expected: the bundles of a and b, and for old both the script, which is
  // missing, and the JSON. As lists are compared and not sets, a repeated request would fail the
  // test.
  expect(fetched).toEqual([...Object.keys(files), "old/library-preload.js"].map((file) => `/app/${file}`).sort());
});

test("a library's bundle that is lost on the way comes with a further try, and its modules with it", async () => {
  // The library also exists as a single file, so a loader that gave up on the bundle would succeed
  // with it, and the request would betray it.
  const files = { "a/library-preload.js": bundleOf("a", {}), "a/library.js": libraryCode("a") };
  const { page, requests } = await frameworkPage({ files });
  // The first two tries are cut off, and the third reaches the server.
  await page.route("**/a/library-preload.js", (route) => route.abort("connectionreset"), { times: 2 });
  await page.evaluate(`vek.ui.getCore().loadLibraries(["app.a"])`);
  // Compared as sets, since the tries repeat the same address. What counts is that library.js is
  // not among them.
  expect(new Set(requests.filter((path) => path.startsWith("/app/a/")))).toEqual(
    new Set(["/app/a/library-preload.js"]),
  );
});

test("a library without a bundle doesn't wait for one where the server sends a page in place of what is missing", async () => {
  const { page, requests } = await frameworkPage({ files: { "a/library.js": libraryCode("a") } });
  // With nosniff the browser refuses to run a page of type text/html as a script, so the request
  // has an answer but the script fails.
  const headers = { "Content-Type": "text/html", "X-Content-Type-Options": "nosniff" };
  await page.route("**/a/library-preload.js", (route) => route.fulfill({ headers, body: "<p>Not found" }));
  await page.evaluate(`vek.ui.getCore().loadLibraries(["app.a"])`);
  // One request is enough here: unlike a cut connection, an answer that is no script is not tried
  // again.
  expect(requests.filter((path) => path === "/app/a/library-preload.js")).toHaveLength(1);
});

test("a library whose registration fails is not loaded, and one that keeps silent is read from its file", async () => {
  // bad names a dependency that has no file. silent has a script that runs but registers nothing,
  // so its version and its control can come from the properties file alone.
  const files = {
    "bad/library.js": libraryCode("bad", 'dependencies: ["app.missing"]'),
    "silent/library.js": "",
    "silent/library.properties": "app.silent[version]=1.2\napp.silent.Box=Box.control",
  };
  const { page } = await frameworkPage({ files, attributes: 'data-vek-ui-preload="off"' });
  const load = (name: string) => page.evaluate(`vek.ui.getCore().loadLibrary("app.${name}")`);
  await expect(load("bad")).rejects.toThrow("app/missing/library.js");
  // The second attempt must fail like the first. A library noted as loaded in spite of its failure
  // would pass here.
  await expect(load("bad")).rejects.toThrow("app/missing/library.js");
  // Both values stem from the lines of library.properties: 1.2 from the version entry, and
  // app.silent.Box from the key of the other.
  expect(await load("silent")).toMatchObject({ version: "1.2", controls: ["app.silent.Box"] });
});

test.each([true, false])("a library that is missing keeps no other from loading (async: %s)", async (async) => {
  const files = { "a/library.js": libraryCode("a"), "b/library.js": libraryCode("b") };
  const { page } = await frameworkPage({ files, attributes: 'data-vek-ui-preload="off"' });
  // The async function turns an error thrown at once, as may happen with async: false, into a
  // rejected promise, so both cases can be checked alike.
  const load = page.evaluate(`(async () => {
    await vek.ui.getCore().loadLibraries(["app.a", "app.missing", "app.b"], { async: ${async} });
  })()`);
  await expect(load).rejects.toThrow("app/missing/library.js");
  // app.b stands behind the missing library in the list, so it shows that loading went on after
  // the failure.
  const loaded = await page.evaluate("Object.keys(vek.ui.getCore().getLoadedLibraries()).sort()");
  expect(loaded).toEqual(["app.a", "app.b", "vek.ui.core"]);
});

test("a page starts without a library and a module that it names, and that are missing", async () => {
  const files = {
    "index.html": `<body id="content"><script>new vek.m.Text({ text: "drawn" }).placeAt("content")</script>`,
  };
  // The missing library is named first, so vek.m, which the page needs for its text, has to load
  // in spite of it.
  const attributes = 'data-vek-ui-libs="app.missing, vek.m" data-vek-ui-modules="app.gone"';
  const { page } = await frameworkPage({ files, attributes });
  expect(await page.locator(".vekMText").textContent()).toBe("drawn");
});

test("a theme switch is announced once, when its style sheets and its custom one are applied", async () => {
  // With right-to-left set in the query, the theme's sheet is library-RTL.css. It sets the size to
  // 1px and custom.css to 2px, so the size tells whether the custom sheet is applied too.
  const files = {
    "t/vek/ui/core/themes/mine/library-RTL.css": ".vekUiThemeDesignerCustomCss {} :root { --size: 1px }",
    "t/vek/ui/core/themes/mine/custom.css": ":root { --size: 2px }",
  };
  const { page } = await frameworkPage({ files, query: "?vek-ui-rtl=true" });
  await page.waitForFunction("vek.ui.getCore().isThemeApplied()");
  // Three switches in a row, of which the last one counts. The listener reads the size at the
  // moment of the event, so an announcement that came too early would note something other than
  // 2px.
  await page.evaluate(`window.seen = []; window.core = vek.ui.getCore();
    core.attachThemeChanged((event) => seen.push([event.getParameter("theme"), vek.ui.core.theming.Parameters.get("size")]));
    core.applyTheme("vek_solvene"); core.applyTheme("vek_hcb"); core.applyTheme("mine", "/app/t");`);
  await page.waitForFunction("seen.length");
  // The classes of the themes passed over must be gone, hence a list with one entry.
  expect(await page.evaluate("document.documentElement.className.match(/vekUiTheme\\S+/g)")).toEqual([
    "vekUiTheme-mine",
  ]);
  await page.evaluate(`core.applyTheme("vek_hcb")`);
  await page.waitForFunction("seen.length > 1");
  // Two entries for four switches: the first two were overtaken. After the last, the size is
  // undefined, so the value of the former theme doesn't linger.
  expect(await page.evaluate("seen")).toEqual([
    ["mine", "2px"],
    ["vek_hcb", undefined],
  ]);
});

test("where the device prescribes the colours, what is selected still stands out in them", async () => {
  // One paragraph without a fill, one filled as selected and one with the accent, each through the
  // variables of the theme.
  const rows = ["transparent", "var(--vekSelected)", "var(--vekAccent)"].map(
    (fill) => `<p style="background: ${fill}">`,
  );
  const { page } = await frameworkPage({ files: { "index.html": rows.join("") } });
  await page.emulateMedia({ forcedColors: "active" });
  await page.waitForFunction("vek.ui.getCore().isThemeApplied()");
  const fills = await page.evaluate(
    "[...document.querySelectorAll('p')].map((p) => getComputedStyle(p).backgroundColor)",
  );
  // Under forced colours the browser may replace backgrounds by its own. If two of the three fills
  // became the same, the set would have fewer than three entries.
  expect(new Set(fills as string[]).size).toBe(3);
});

test("width ranges and the orientation follow the window", async () => {
  const { page } = await frameworkPage();
  await page.evaluate(`window.seen = []; const { media, orientation } = vek.ui.Device;
    media.attachHandler((range) => seen.push(range), null, media.RANGESETS.VEK_STANDARD);
    orientation.attachHandler((change) => seen.push(change));`);
  // 600 is the very edge of the range from 600 to 1024 and belongs to it. With a height of 800 the
  // window is taller than wide, so the orientation changes as well.
  await page.setViewportSize({ width: 600, height: 800 });
  await page.waitForFunction("seen.length > 1");
  // Both handlers write to one list, so this also fixes their order: first the range, then the
  // orientation.
  expect(await page.evaluate("seen")).toEqual([
    { from: 600, to: 1024, unit: "px", name: "Tablet" },
    { landscape: false },
  ]);
  expect(await page.evaluate("document.documentElement.className.match(/vekUiMedia-Std-\\w+/g)")).toEqual([
    "vekUiMedia-Std-Tablet",
  ]);
});

test("the first request of a step reports the step before, and only to the page's own host", async () => {
  const { page } = await frameworkPage({ files: { data: "[]" }, query: "?vek-ui-fesr=true" });
  const sent: Record<string, string>[] = [];
  // Catches the foreign host too, as its address also ends in /data. The headers are taken in the
  // order in which the requests are sent.
  page.on("request", (request) => request.url().endsWith("/data") && sent.push(request.headers()));
  // Each step is a click followed by the start of a step for a control. The first one has no step
  // before it to report. The loop waits until the browser lists a resource, so that the next step
  // doesn't begin before the timings of the request are there.
  const cost = await page.evaluate(`(async () => {
    const get = (url) => vek.util.loadResource({ url, async: true, failOnError: false });
    const step = (id) => { vek.util.interaction.notifyEventStart({ type: "click" }); vek.util.interaction.notifyStepStart({ getId: () => id }); };
    step("a-very-long-control-id"); await get("data");
    while (!performance.getEntriesByType("resource").length) await new Promise(requestAnimationFrame);
    step("next"); await get("data"); await get("data"); await get("http://stranger.invalid/app/data");
    step("saving"); await fetch("data", { method: "PUT", body: "x".repeat(5000) });
    const { bytesSent, bytesReceived } = vek.util.measure.getPendingInteractionMeasurement();
    return [bytesSent > 10000, bytesReceived > 0];
  })()`);
  // The request of the very first step is skipped. The next three belong to the second step, and
  // the last is the PUT of the third, which again reports the step before it.
  const [, first, second, foreign, change] = sent;
  expect([cost, "vek-perf-fesrec" in change]).toEqual([[true, true], true]);
  // Eleven fields parted by commas: two of 32 characters, four numbers, one of 40 characters, two
  // more numbers, one free text and the fixed ending.
  expect(first["vek-perf-fesrec"]).toMatch(/^\w{32},\w{32},(\d+,){4}\w{40},(\d+,){2}[^,]+,VEK_PELTO$/);
  expect(first["vek-perf-fesrec-opt"].split(",")).toHaveLength(19);
  // The name is cut to its last 20 characters: a-very-long-control-id_click has 28, so the first
  // eight are dropped.
  expect(first["vek-perf-fesrec-opt"].split(",")[1]).toBe("ong-control-id_click");
  const traceHeaders = (headers: object) => Object.keys(headers).filter((name) => name.startsWith("vek-"));
  // The second request of a step carries the passport but no report, since the first has taken it.
  // The foreign host gets none of these headers.
  expect([second, foreign].map(traceHeaders)).toEqual([["vek-passport"], []]);
});

test("a new language reaches bound values, the direction and the style sheets", async () => {
  const { page } = await frameworkPage({ attributes: 'data-vek-ui-libs="vek.m" data-vek-ui-language="en"' });
  // The model has its text changed by the language switch itself, so the button shows it only if
  // models are told and their bindings follow. All four values are read right after setLanguage,
  // without waiting.
  const result = await page.evaluate(`
    const core = vek.ui.getCore();
    const model = new vek.ui.model.json.JSONModel({});
    model._handleLocalizationChange = () => model.setProperty("/greeting", "shalom");
    core.setModel(model);
    const button = new vek.m.Button({ text: "{/greeting}" }).placeAt(document.body);
    let changes;
    core.attachLocalizationChanged((event) => { changes = event.getParameter("changes"); });
    core.getConfiguration().setLanguage("he");
    [button.getText(), changes.rtl, document.dir, document.getElementById("vek-ui-theme-vek.m").href.split("/").pop()]`);
  // Hebrew is written from right to left, so the change of language brings a change of direction,
  // and with it another style sheet for the library.
  expect(result).toEqual(["shalom", true, "rtl", "library-RTL.css"]);
});

test("with bundles loaded side by side, the first drawing can wait for the theme", async () => {
  // The assignment with ??= keeps the value of the first drawing, so a later one with the theme in
  // place can't cover it up.
  const script = `<body><script>vek.ui.getCore().attachInit(() => {
    const button = new vek.m.Button().placeAt(document.body);
    button.addEventDelegate({ onAfterRendering() { window.wasApplied ??= vek.ui.getCore().isThemeApplied(); } });
  });</script>`;
  const attributes = 'data-vek-ui-libs="vek.m" data-vek-ui-preload="async" data-vek-ui-xx-waitForTheme="true"';
  const { page } = await frameworkPage({ attributes, files: { "index.html": script } });
  // Asks whether the value exists and not whether it is true. A drawing that came too early thus
  // fails the comparison below instead of running into a timeout.
  await page.waitForFunction("'wasApplied' in window");
  expect(await page.evaluate("wasApplied")).toBe(true);
});

test("a root component that fails keeps neither the init listeners nor the drawing from happening", async () => {
  const files = {
    "index.html": `<body id="content"><script>new vek.m.Text({ text: "drawn" }).placeAt("content")</script>`,
  };
  // The component has no file, so its load fails during the start. The text on the page comes from
  // a script that doesn't depend on it.
  const attributes = `data-vek-ui-libs="vek.m" data-vek-ui-rootComponent="app.missing"`;
  const { page } = await frameworkPage({ files, attributes });
  expect(await page.locator(".vekMText").textContent()).toBe("drawn");
});

test("a control that was made before the framework had started fits the size that it gets later", async () => {
  // The links are made by a script in the page while the framework is still starting, so no size
  // is known to the control at that time.
  const files = {
    "index.html": `<body id="content"><script>
      const links = ["Suppliers of steel coils", "Contracts of this year", "Orders"].map((text) => new vek.m.Link({ text }));
      new vek.m.Breadcrumbs({ links }).placeAt("content")</script>`,
  };
  const { page } = await frameworkPage({ files, attributes: 'data-vek-ui-libs="vek.m"' });
  const more = page.getByRole("button", { name: "Earlier pages" });
  // The button also counts as invisible while nothing is drawn, so the check has to wait for the
  // links.
  await page.getByText("Suppliers").waitFor();
  expect(await more.isVisible()).toBe(false);
  // At 360 pixels the three links no longer fit, and the button that stands for the hidden ones
  // must appear.
  await page.setViewportSize({ width: 360, height: 600 });
  await more.waitFor();
});

test("only those who use keys see where the focus is when a press on a row leads elsewhere", async () => {
  // Pressing the row moves the focus to the link by code. The browser then decides from the kind
  // of input whether a ring belongs there.
  const script = `
    const title = new vek.m.Link({ text: "Order" });
    const list = new vek.m.List({ items: new vek.m.StandardListItem({ title: "1", type: "Active", press: () => title.focus() }) });
    new vek.m.VBox({ items: [list, title] }).placeAt("content");`;
  const { page } = await frameworkPage({
    attributes: 'data-vek-ui-libs="vek.m"',
    files: { "index.html": `<body class="vekUiBody" id="content"><script>${script}</script>` },
  });
  // Two answers: whether the link has the focus, and whether the browser would show it. The first
  // is needed, as a link without the focus has no ring either.
  const hasRing = () =>
    page.getByRole("link").evaluate((link) => [link === document.activeElement, link.matches(":focus-visible")]);
  await page.getByText("1").click();
  await expect.poll(hasRing).toEqual([true, false]);
  // Goes back from the link to the list, where Enter presses the row and sends the focus to the
  // link again, this time by key.
  await page.keyboard.press("Shift+Tab");
  await page.keyboard.press("Enter");
  await expect.poll(hasRing).toEqual([true, true]);
});
