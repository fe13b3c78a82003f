/*
 * Presses a button twice in quick succession while its first press puts another button in the same
 * place. The page notes each press in a list, and the test empties that list after each kind of
 * input. At first the second press must not reach the button that has just appeared. After a pause
 * the same input is given to that button, which stays where it is, and then both presses count,
 * save for a key that is held.
 */
import type { Locator } from "playwright-core";
import { expect, test } from "vitest";
import { frameworkPage } from "./frameworkPage";

/** "Edit" gives way to "Save", which gets its place and the focus. */
const TOOLBAR = `<body><script>
  const pressed = [];
  vek.ui.getCore().attachInit(() => {
    const save = new vek.m.Button({ text: "Save", visible: false, press: () => pressed.push("Save") });
    const edit = new vek.m.Button({ text: "Edit", press() {
      pressed.push("Edit");
      edit.setVisible(false);
      save.setVisible(true);
      vek.ui.getCore().applyChanges();
      save.focus();
    } });
    for (const button of [edit, save]) button.placeAt(document.body);
  });
</script>`;

const ENTER = { key: "Enter", code: "Enter", windowsVirtualKeyCode: 13, text: "\r" };

/** Twice, a fifth of a second apart. On a busy machine it takes longer, but the events tell these times. */
async function twice(button: Locator, press: "Input.dispatchTouchEvent" | "Input.dispatchKeyEvent", events: object[]) {
  const page = button.page();
  const browser = await page.context().newCDPSession(page);
  const start = Date.now() / 1000;
  // The protocol takes its times in seconds, hence the division by 1000 above. The second press is
  // stamped 0.2 later, however long sending the first has taken.
  for (const timestamp of [start, start + 0.2]) {
    for (const event of events) await browser.send(press, { ...event, timestamp } as never);
  }
}

test.each<[string, (button: Locator) => Promise<void>, number]>([
  ["a double click", (button) => button.dblclick(), 2],
  [
    "a double tap",
    async (button) => {
      // Measured once, before the first tap, so both taps land 9 pixels inside the same corner,
      // even when Save stands there by then.
      const { x, y } = (await button.boundingBox()) as { x: number; y: number };
      await twice(button, "Input.dispatchTouchEvent", [
        { type: "touchStart", touchPoints: [{ x: x + 9, y: y + 9 }] },
        { type: "touchEnd", touchPoints: [] },
      ]);
    },
    2,
  ],
  [
    "Enter twice",
    async (button) => {
      await button.focus();
      await twice(button, "Input.dispatchKeyEvent", [
        { ...ENTER, type: "keyDown" },
        { ...ENTER, type: "keyUp" },
      ]);
    },
    2,
  ],
  [
    "a held Enter",
    async (button) => {
      await button.focus();
      const { keyboard } = button.page();
      // A second down without an up in between is sent as a repetition of the held key, and not as
      // a new press.
      for (let count = 0; count < 2; count++) await keyboard.down("Enter");
      await keyboard.up("Enter");
    },
    1,
  ],
])("%s means what it has hit first, and not what came in its place", async (_name, press, count) => {
  const files = { "index.html": TOOLBAR };
  const { page } = await frameworkPage({ files, attributes: 'data-vek-ui-libs="vek.m"', hasTouch: true });
  const button = (name: string) => page.getByRole("button", { name });
  // Reads the list and empties it in one step, so presses on Edit don't turn up among those on
  // Save.
  const pressed = () => page.evaluate("pressed.splice(0)");
  await press(button("Edit"));
  // One entry although the input came twice: Save had the place and the focus by then, but must
  // not have been pressed.
  expect(await pressed()).toEqual(["Edit"]);
  // By now the user has seen what stands there.
  await page.waitForTimeout(600);
  await press(button("Save"));
  // A real double press gives ["Save", "Save"], while the held key gives ["Save"], as its
  // repetition doesn't press again.
  expect(await pressed()).toEqual(Array(count).fill("Save"));
});
