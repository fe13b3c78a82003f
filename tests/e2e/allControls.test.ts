import { expect, test } from "vitest";
import { builtModules } from "../../tools/output.js";
import { frameworkPage } from "./frameworkPage";

/** Parts of other controls, which only their owner can make. */
const INNER = /\/(list\/RowMark|ovp\/ui\/DashboardLayout|upload\/FileRow|form\/responsive\/\w+)$/;
const modules: string[] = builtModules();
const classes = modules.filter((name) => /\/[A-Z]\w*$/.test(name) && !INNER.test(name));
const libraries = modules.flatMap((name) => /^(.*)\/library$/.exec(name)?.[1].replaceAll("/", ".") ?? []);

test("every element can be made without settings, drawn, cloned and destroyed, and leaves nothing behind", async () => {
  // Without their libraries' bundles, a thousand modules would be fetched one after the other.
  const attributes = `data-vek-ui-libs="${libraries}"`;
  const { page } = await frameworkPage({ attributes, files: { "index.html": "<body>" } });
  const faults = await page.evaluate(async (names) => {
    // biome-ignore lint/suspicious/noExplicitAny: the classes are known only by their names.
    const load = (name: string): any => vek.ui.requireSync(name);
    const [Element, Control, registry] = ["Element", "Control", "ElementRegistry"].map((name) =>
      load(`vek/ui/core/${name}`),
    );
    const core = vek.ui.getCore();
    const found: string[] = [];
    let current = "";
    addEventListener("error", ({ message }) => found.push(`${current} (or one before it): ${message}`));

    const tryOut = (Class: typeof Control) => {
      const original = new Class();
      const copy = original.clone();
      for (const element of [original, copy]) {
        if (element instanceof Control && element.getMetadata().getRendererName()) element.placeAt(document.body);
      }
      core.applyChanges();
      for (const element of [original, copy]) element.destroy();
    };

    for (const name of names) {
      current = name;
      try {
        const Class = load(name);
        if (!(Class?.prototype instanceof Element) || Class.getMetadata().isAbstract()) continue;
        // Views are made from a definition.
        if (Class.prototype instanceof load("vek/ui/core/mvc/View") || name.endsWith("/View")) continue;
        // The first of a kind may make texts that all of them share.
        tryOut(Class);
        const before = new Set(Object.values(registry.mElements));
        tryOut(Class);
        const left = Object.values(registry.mElements).filter((element) => !before.has(element));
        if (left.length) found.push(`${name} leaves ${left}`);
        if (core.oResizeHandler?.aResizeListeners.splice(0).length) found.push(`${name} goes on watching a size`);
      } catch (error) {
        found.push(`${name}: ${error}`);
      }
      await new Promise((resolve) => setTimeout(resolve));
    }
    return found;
  }, classes);
  expect(faults).toEqual([]);
});

// The menu is made of the members for submenus, and those recognise menus. Neither is part of the bootstrap file.
test.each(["Menu", "menu/submenus"])("an import circle is complete when %s loads first", async (first) => {
  const { page } = await frameworkPage({ attributes: 'data-vek-ui-preload="off"' });
  const states = await page.evaluate(`[
    typeof vek.ui.require("vek/ui/unified/Menu"),
    vek.ui.requireSync("vek/ui/unified/${first}") && typeof vek.ui.require("vek/ui/unified/Menu")?.prototype.openSubmenu,
  ]`);
  expect(states).toEqual(["undefined", "function"]);
});
