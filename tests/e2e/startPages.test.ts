import { expect, test } from "vitest";
import { frameworkPage } from "./frameworkPage";
import { newPage } from "./page";

const component = `vek.ui.core.UIComponent.extend("app.Component", {
  createContent: () => new vek.m.Button({ text: "Root" }) });`;

test("an application reads its metadata file and shows its root component; there is only one", async () => {
  const { page } = await frameworkPage({
    attributes: 'data-vek-ui-libs="vek.m" data-vek-ui-application="app.Main"',
    files: {
      "Main.js": `vek.ui.app.Application.extend("app.Main", { metadata: "main.json", main() { this.setConfig("/app/main.json"); } });`,
      "main.json": '{"rootComponent": "app"}',
      "Component.js": component,
    },
  });
  await page.getByRole("button", { name: "Root" }).waitFor();
  expect(await page.evaluate(`vek.ui.getApplication().getConfig().getProperty("/rootComponent")`)).toBe("app");
  await expect(page.evaluate("new app.Main()")).rejects.toThrow("Only one instance");
  await expect(page.evaluate(`vek.ui.getApplication().setConfig("/app/gone")`)).rejects.toThrow(
    "Could not load config file",
  );
  await page.evaluate("vek.ui.getApplication().destroy(); void new app.Main()");
  await expect.poll(() => page.getByRole("button").count()).toBe(1);
});

test("a component comes from its bundle, and lazy hints are not followed", async () => {
  const { page, requests } = await frameworkPage({
    files: {
      "Component-preload.js": `vek.util.registerPreloadedModules({ version: "2.0", modules: { "app/Component.js": ${JSON.stringify(component)} } });`,
      "other.json":
        '{"vek.app": {"id": "app"}, "vek.pelto": {"dependencies": {"libs": {"vek.m": {}, "app.no": {"lazy": true}}}}}',
    },
  });
  const text = await page.evaluate(`vek.ui.component({ manifestUrl: "other.json", async: true,
    asyncHints: { libs: [{ name: "app.never", lazy: true }] } }).then((made) => made.getRootControl().getText())`);
  expect([text, requests.filter((path) => path.startsWith("/app/"))]).toEqual([
    "Root",
    ["/app/index.html", "/app/other.json", "/app/Component-preload.js"],
  ]);
});

test("the plug-ins turn the page's marked HTML into bound controls", async () => {
  const { page } = await frameworkPage({
    attributes: `data-vek-ui-libs="vek.m" data-vek-ui-modules="vek.ui.core.plugin.DeclarativeSupport,vek.ui.core.plugin.TemplatingSupport"`,
    files: {
      "index.html": `<script>
          const model = new vek.ui.model.json.JSONModel({ name: "Ann" });
          vek.ui.getCore().setModel(model);
          window.rename = () => model.setProperty("/name", "<Bo>");
        </script>
        <div data-vek-ui-type="vek.m.Bar"><div data-vek-ui-aggregation="contentLeft">
          <div data-vek-ui-type="vek.m.Button" data-text="{/name}" data-press="rename"></div></div></div>
        <template data-vek-ui-template><p title="{/name}" class=" a  b" style="color: red;bad"><i></i>Hi {/name}<br></p></template>`,
    },
  });
  await page.getByRole("button", { name: "Ann" }).click();
  const paragraph = page.locator('p.a.b[title="<Bo>"]');
  expect([await paragraph.textContent(), await paragraph.getAttribute("style")]).toEqual(["Hi <Bo>", "color: red;"]);
  expect(await paragraph.locator("> *").count()).toBe(3);
});

test("suggestions come as JSON or XML", async () => {
  const { page } = await frameworkPage({ files: { a: '["x", ["one"]]', b: "<S><Item><Text>two</Text></Item></S>" } });
  const suggest = (suggestType: string, file: string) =>
    page.evaluate(`new Promise((done) => new vek.ui.core.search.OpenSearchProvider({ suggestType: "${suggestType}" })
      .setSuggestUrl("${file}?q={searchTerms}").suggest("a&b", (...answer) => done(answer)))`);
  expect([await suggest("atom", "a"), await suggest("XML", "b")]).toEqual([
    ["a&b", ["one"]],
    ["a&b", ["two"]],
  ]);
});

test("the diagnostics tool looks into the app that opened it", async () => {
  const { page } = await frameworkPage({ attributes: 'data-vek-ui-libs="vek.m"' });
  const opening = page.waitForEvent("popup");
  await page.evaluate(
    `new vek.m.Button("save"); vek.util.log.error("<b>bad</b>"); vek.ui.core.support.Support.getStub().openSupportTool()`,
  );
  const tool = await opening;
  await tool.locator("#vekUiSupportPerf details").waitFor();
  expect(await tool.locator("#vekUiSupportControlTree").textContent()).toContain("vek.m.Button save");
  expect(await tool.locator("#vekUiSupportTrace").textContent()).toContain("<b>bad</b>");
});

test("the open-source notices show each licence, and no entry can bring markup or script", async () => {
  const page = await newPage();
  await page.goto("/resources/vek/ui/thirdparty/readme.html");
  await page.frameLocator("iframe[title=jquery]").getByText("Permission is hereby granted").waitFor();
  expect(await page.locator("#thirdparty h4").allTextContents()).toEqual(
    expect.arrayContaining(["antlr3", "barcode-detector", "idb", "Unicode CLDR", "zxing-wasm"]),
  );

  const license = { url: "javascript:alert(1)", type: "<b>", file: "x" };
  await page.route("**/thirdparty.json", (route) =>
    route.fulfill({ json: { libs: [{ displayName: "<b>", homepage: '"><b>', license }] } }),
  );
  await page.reload();
  await page.getByRole("heading", { name: "<b>" }).waitFor();
  expect(await page.locator("#thirdparty :is(a, b)").count()).toBe(0);
});

test("older metadata brings includes and components; a manifest, roots, services and the error hook", async () => {
  const dataSources = { main: { uri: "/service/?vek-server=own", settings: { odataVersion: "4.0" } } };
  const pelto = { models: { "": "main" }, resourceRoots: { near: "lib", far: "https://other.example/" } };
  const { page } = await frameworkPage({
    query: "?vek-client=100&vek-server=page",
    files: {
      "Component.js": 'vek.ui.core.Component.extend("app.Component", { metadata: "json" });',
      "component.json": JSON.stringify({ includes: ["a.js", "a.css"], dependencies: { components: ["app.part"] } }),
      "a.js": "window.included = typeof app.part.Component;",
      "a.css": "html { order: 7 }",
      "part/Component.js": `vek.ui.core.Component.extend("app.part.Component", {
        metadata: { manifest: ${JSON.stringify({ "vek.app": { dataSources }, "vek.pelto": pelto })} },
        onWindowError(message) { window.heard = message; } });`,
    },
  });
  await page.evaluate(
    `vek.ui.component({ name: "app" }); window.part = vek.ui.component({ name: "app.part" }); reportError("oops")`,
  );
  await page.waitForFunction("getComputedStyle(document.documentElement).order === '7'");
  expect(await page.evaluate("[included, heard, part.getModel().mUriParameters]")).toEqual([
    "function",
    expect.stringContaining("oops"),
    { "vek-client": "100", "vek-server": "own" },
  ]);
  expect(
    await page.evaluate(`["near", "far"].map((name) => new URL(vek.util.getModulePath(name, "/"), location).pathname)`),
  ).toEqual(["/app/part/lib/", "/resources/far/"]);
});

test("a templated view takes in an extension's fragment, and binds the texts that it names", async () => {
  const namespaces = 'xmlns="vek.m" xmlns:mvc="vek.ui.core.mvc" xmlns:core="vek.ui.core"';
  const { page } = await frameworkPage({
    attributes: 'data-vek-ui-libs="vek.m" data-vek-ui-rootComponent="app"',
    files: {
      "Component.js": `vek.ui.core.UIComponent.extend("app.Component", {
        metadata: { customizing: { "vek.ui.viewExtensions": { "app.Main": {
          more: { className: "vek.ui.core.Fragment", type: "XML", fragmentName: "app.More" } } } } },
        createContent: () => vek.ui.xmlview({ viewName: "app.Main",
          preprocessors: { xml: { models: { meta: new vek.ui.model.json.JSONModel({ key: "{texts>save}" }) } } } }) });`,
      "Main.view.xml": `<mvc:View ${namespaces} resourceBundleName="app.texts" resourceBundleAlias="texts"><core:ExtensionPoint name="more"/></mvc:View>`,
      "More.fragment.xml": `<Button ${namespaces} text="{meta>/key}"/>`,
      "texts.properties": "save=Save",
    },
  });
  expect(await page.evaluate("vek.ui.getCore().getRootComponent().getRootControl().getContent()[0].getText()")).toBe(
    "Save",
  );
});

test("a root component that fills its place fills the page, and scrolls within it", async () => {
  const { page } = await frameworkPage({
    attributes: `data-vek-ui-libs="vek.m,vek.qiv" data-vek-ui-rootComponent="app" data-vek-ui-xx-rootComponentNode="content"`,
    files: {
      "index.html": '<body class="vekUiBody" id="content">',
      "Component.js": `vek.ui.core.UIComponent.extend("app.Component", { createContent: () => new vek.qiv.FlexibleColumnLayout({
        beginColumn: new vek.m.Page({ content: new vek.m.VBox({ height: "9000px" }) }) }) });`,
    },
  });
  await page.locator(".vekMPage").waitFor();
  const fits = `[document.documentElement.scrollHeight, document.querySelector(".vekMPage").offsetHeight].every((height) => height === innerHeight)`;
  await expect.poll(() => page.evaluate(fits)).toBe(true);
});
