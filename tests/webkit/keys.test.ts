/*
 * Types real keys into small forms in WebKitGTK and checks in which field each character ends up
 * while the focus moves, fields appear or a form is busy. One server and one browser start as the
 * module loads and serve all cases. Each case loads a fresh page, waits for the core, builds its
 * form, types, and then compares the values of the inputs.
 */
import { afterAll, expect, test, vi } from "vitest";
import { serve } from "../../tools/serve.js";
import { WebKit } from "./WebKit.js";

const server = await serve(0);
/**
 * Awaited here because skipIf needs the outcome while the tests are being declared; it is
 * undefined where the browser doesn't start.
 */
const started = await WebKit.open();
afterAll(async () => {
  await started?.close();
  server.close();
});

const HEAD = `<!doctype html><body>
  <script id="vek-ui-bootstrap" src="/resources/vek-ui-core.js" data-vek-ui-libs="vek.m"></script>`;

/** What the pages' scripts have in common. Enter leads from field to field. */
const FORM = `
  const { Button, Dialog, Input, Link, NavContainer, Page, VBox } = vek.m;
  const fields = Array.from({ length: 4 }, (_, at) => new Input({ submit: () => fields[at + 1]?.focus() }));
  const show = (content) => {
    content.placeAt(document.body);
    vek.ui.getCore().applyChanges();
    fields[0].focus();
  };
  const onFull = (leadOn) => fields[0].attachLiveChange((event) => event.getParameter("value").length === 4 && leadOn());`;

const [TAB, ENTER] = ["\uE004", "\uE006"];

// A row holds a name, a script that runs after FORM and can use its constants, the keys, and the
// values expected in document order. With onFull, "123456" moves the focus at the fourth
// character, which leaves "1234" and "56".
test.skipIf(!started).each<[string, string, string, string[]]>([
  [
    "a link and a disabled field between the others, which the first entry brings",
    `const link = new Link({ text: "Stock", visible: false });
    fields[1].setEnabled(false);
    fields[0].attachChange(() => fields[1].setEnabled(true) && link.setVisible(true));
    show(new VBox({ items: [fields[0], link, ...fields.slice(1)] }));`,
    `50${TAB}N${TAB}12${TAB}30`,
    ["50", "N", "12", "30"],
  ],
  [
    "a scanner",
    "show(new VBox({ items: fields }));",
    `4006381333931${ENTER}4006381333948${ENTER}${ENTER}7`,
    ["4006381333931", "4006381333948", "", "7"],
  ],
  [
    "a code that leads to another field",
    "onFull(() => fields[1].focus()); show(new VBox({ items: fields }));",
    "123456",
    ["1234", "56", "", ""],
  ],
  [
    "a code that leads to another page",
    `const pages = [0, 1].map((at) => new Page({ content: fields[at] }));
    const container = new NavContainer({ height: "300px", pages });
    onFull(() => container.to(pages[1]));
    show(container);`,
    "123456",
    ["1234", "56"],
  ],
  [
    "a form that is busy for a while in the middle of a number",
    `const form = new VBox({ items: fields, busyIndicatorDelay: 0 });
    onFull(() => {
      form.setBusy(true);
      setTimeout(() => form.setBusy(false), 300);
    });
    show(form);`,
    "1234567",
    ["1234567", "", "", ""],
  ],
])("what is typed without looking is in its field: %s", async (_name, script, keys, expected) => {
  const browser = started as WebKit;
  await browser.show(`${server.url}/resources/vek-ui-core.js`, HEAD);
  // A rejected promise makes evaluate throw, as does a missing vek, so waitFor asks again.
  await vi.waitFor(() => browser.evaluate("return vek.ui.getCore().isInitialized() || Promise.reject()"), 60_000);
  await browser.evaluate(`${FORM}${script}`);
  // The lookbehind splits after a Tab and keeps it: 50, Tab, N, Tab gives two parts. Keys without
  // a Tab, such as a scanner's, go in one burst.
  for (const part of keys.split(/(?<=\uE004)/)) {
    await browser.type(part);
    // No human types the next letter before the page has had its turn.
    await browser.evaluate("return new Promise((resolve) => setTimeout(() => setTimeout(resolve)))");
  }
  expect(await browser.evaluate("return [...document.querySelectorAll('input')].map(({ value }) => value)")).toEqual(
    expected,
  );
});
