/*
 * Adapts a sample page in a real browser as a key user would, with mouse and keyboard. keyUser
 * opens the page, checks its original state, enters adaptation mode and returns the gestures that
 * the tests are made of. The tests read the page as one line of text, its outline, and wait after
 * a change until that contains the expected part. Each ends a session with findsItAgain, which
 * undoes and redoes everything, leaves, reloads and compares.
 */
import type { Locator } from "playwright-core";
import { expect, test } from "vitest";
import { newPage } from "./page";

/**
 * The tests press Control, where a page that tells systems apart by the user agent may expect
 * Command on a Mac.
 */
const WINDOWS = "Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 Chrome/140.0.0.0 Safari/537.36";
/**
 * Written as outline() gives it: "# " marks a section, and the titles of groups and the labels of
 * fields follow in one flat row. Certificates has neither.
 */
const ORIGINAL = [
  ...[
    "# General",
    "Master data",
    "Company",
    "Name",
    "Supplier number",
    "Country",
    "Contact",
    "Contact person",
    "Phone",
    "Email",
  ],
  ...["Payment", "Terms", "Currency", "Bank"],
  ...["# Delivery", "Shipping", "Incoterm", "Carrier", "Lead time", "Receiving", "Dock", "Opening hours"],
  "# Certificates",
].join(", ");

/** The sample app in adaptation mode, and what a key user can do there. */
async function keyUser() {
  const viewport = { width: 1280, height: 1500 };
  const page = await newPage({ userAgent: WINDOWS, viewport, reducedMotion: "reduce" });
  // Gathers errors from the opening of the page on; findsItAgain expects none.
  const problems: string[] = [];
  page.on("pageerror", (error) => problems.push(String(error.stack)));
  page.on("console", (message) => message.type() === "error" && problems.push(message.text()));

  // Leaves out a layout that sits inside an overlay, so the outline doesn't count copies.
  const app = page.locator(".vekUxAPObjectPageLayout:not(.vekUiDtOverlay *)");
  const button = (name: string) => page.getByRole("button", { name, exact: true });
  // The match is exact, so "Contact" doesn't find "Contact person"; of several equal captions the
  // first is taken.
  const caption = (text: string) =>
    app.locator(".vekUiFormTitle, .vekMLabel, .vekUxAPObjectPageSectionTitle").getByText(text, { exact: true }).first();
  const outline = () =>
    app
      .locator(".vekUxAPObjectPageSection")
      .evaluateAll((sections) =>
        sections
          .flatMap((section) => [
            `# ${section.ariaLabelledByElements?.[0]?.textContent}`,
            ...[...section.querySelectorAll(".vekUiFormTitle, .vekMLabel")].map((node) => node.textContent),
          ])
          .join(", "),
      );
  /** Once the overlays have followed the last change. */
  const pointAt = async (target: Locator) => {
    await target.waitFor();
    // After two frames and a task, work queued for the next frame is done. A position read sooner
    // could be the one before the change.
    await page.evaluate(
      () => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(() => setTimeout(done)))),
    );
    const box = await target.boundingBox();
    // Near the left edge, since a caption's box can be much wider than its text.
    await page.mouse.move((box?.x ?? 0) + 20, (box?.y ?? 0) + (box?.height ?? 0) / 2);
  };
  // Uses the bare mouse: Playwright's own click would wait until the caption itself receives it,
  // but in adaptation mode an overlay lies above.
  const click = async (text: string, mouseButton: "left" | "right" = "left") => {
    await pointAt(caption(text));
    await page.mouse.down({ button: mouseButton });
    await page.mouse.up({ button: mouseButton });
  };
  const choose = async (text: string, entry: string) => {
    await click(text, "right");
    await page.getByRole("menuitem", { name: entry, exact: true }).click();
  };
  const user = {
    page,
    problems,
    button,
    click,
    choose,
    outline,
    // Polls, because a change shows up some time after the gesture. The text has to be there
    // without a gap: "Company, Supplier number" also proves that Name between them has gone.
    sees: (text: string) => expect.poll(outline).toContain(text),
    hasFocusOn: (text: string) =>
      expect.poll(() => page.evaluate(() => document.activeElement?.ariaLabel ?? "")).toContain(text),
    async adapt() {
      await button("Adapt page").click();
      await page.locator(".vekUiDtOverlayMovable").first().waitFor();
    },
    async type(text: string) {
      // The keys go to whatever has the focus, so the text box must be there first.
      await page.getByRole("textbox", { name: "New label" }).waitFor();
      await page.keyboard.type(text);
      await page.keyboard.press("Enter");
    },
    async drag(from: string, to: string) {
      await pointAt(caption(from));
      await page.mouse.down();
      // In one go: each place that the pointer passes would take the element.
      const [start, end] = [await caption(from).boundingBox(), await caption(to).boundingBox()];
      // A short move with the button down starts the dragging, and the placeholder shows that it
      // has begun. Both boxes were measured before, while everything was still in its place.
      await page.mouse.move((start?.x ?? 0) + 30, (start?.y ?? 0) + 8);
      await page.locator(".vekUiRtaOverlayPlaceholder").waitFor();
      await page.mouse.move((end?.x ?? 0) + 20, (end?.y ?? 0) + 8);
      await page.mouse.up();
    },
    async add(at: string, entry: string, ...names: string[]) {
      await choose(at, entry);
      for (const name of names) await page.getByRole("dialog").getByText(name, { exact: true }).click();
      await button("OK").click();
      // The next gesture would otherwise meet the dialog instead of the page.
      await page.getByRole("dialog").waitFor({ state: "hidden" });
    },
    /** Undoes all, redoes all, and then looks at the next start. */
    async findsItAgain(steps: number, leave: "Publish" | "Exit") {
      const adapted = await outline();
      for (let step = 0; step < steps; step++) await button("Undo").click();
      await expect.poll(outline).toBe(ORIGINAL);
      await expect.poll(() => button("Undo").isDisabled()).toBe(true);
      for (let step = 0; step < steps; step++) await button("Redo").click();
      await expect.poll(outline).toBe(adapted);
      // Either way of leaving has its own sign that it is done. A reload before that could cut off
      // the saving.
      await button(leave).click();
      if (leave === "Exit")
        await page.locator("#RTA-Toolbar, #overlay-container").first().waitFor({ state: "detached" });
      else await page.getByText("Your changes are saved and released.").first().waitFor();
      await page.reload();
      await expect.poll(outline).toBe(adapted);
      expect(problems).toEqual([]);
    },
  };
  // Must be set before goto, which then gets the page from this file.
  await page.route("**/adaptation.html", (route) => route.fulfill({ path: "tests/e2e/adaptation.html" }));
  await page.goto("/adaptation.html");
  // Changes left over from elsewhere would show here, before they could confuse a test.
  await expect.poll(outline).toBe(ORIGINAL);
  await user.adapt();
  return user;
}

test("a smart form is renamed, rearranged, grouped and added to with the mouse, and stays so", async () => {
  const user = await keyUser();
  const { page, click, choose, sees } = user;
  // The first click selects the field, the second opens its label for renaming.
  await click("Currency");
  await click("Currency");
  // The braces have to arrive as plain text; taken for a binding, they would disappear from the
  // label.
  await user.type("Invoice {currency}");
  await sees("Terms, Invoice {currency}, Bank");
  await user.drag("Country", "Phone");
  await sees("Supplier number, Contact, Contact person, Country, Phone");
  await choose("Name", "Remove");
  await user.button("Remove").click();
  await sees("Company, Supplier number");
  // The confirmation must be gone before the next gesture points at the page.
  await page.getByRole("alertdialog").waitFor({ state: "hidden" });
  await user.add("Supplier number", "Add field", "Tax number", "City");
  await sees("Supplier number, Tax number, City, Contact");
  await click("Phone");
  // With Control held down, Email joins Phone in the selection, and the menu then acts on both.
  // The new row is called "Phone/Email".
  await page.keyboard.down("Control");
  await click("Email");
  await page.keyboard.up("Control");
  await choose("Phone", "Group fields");
  await sees("Country, Phone/Email, Payment");
  await choose("Payment", "Add group");
  await user.type("Notes");
  await sees("Bank, Notes");
  // Name was removed from Master data above, so it is on offer again for another group.
  await user.add("Notes", "Add field", "Name");
  await sees("Notes, Name, # Delivery");
  await choose("Master data", "Rename");
  await user.type("Profile");
  await sees("# General, Profile, Company");
  await user.findsItAgain(9, "Publish");
  // After the reload an added field must also show its value, not just its label.
  expect(await page.getByRole("textbox", { name: "Tax number" }).inputValue()).toBe("DK 2841 7730");

  // A second session builds on the published changes. Here Exit is used, and the ungrouping must
  // outlast the reload as well.
  await user.adapt();
  await choose("Phone/Email", "Ungroup fields");
  await sees("Country, Phone, Email, Payment");
  await user.button("Exit").click();
  await page.locator("#RTA-Toolbar").waitFor({ state: "detached" });
  await page.reload();
  await sees("Country, Phone, Email, Payment");
});

test("a simple form and the page's sections are adapted, and stay so until the original is restored", async () => {
  const user = await keyUser();
  const { page, choose, sees } = user;
  await choose("Carrier", "Rename");
  await user.type("Forwarder");
  await user.drag("Incoterm", "Lead time");
  await sees("Shipping, Forwarder, Lead time, Incoterm, Receiving");
  // Moves a field into another group; it lands before the field it is dropped on.
  await user.drag("Forwarder", "Opening hours");
  await sees("Shipping, Lead time, Incoterm, Receiving, Dock, Forwarder, Opening hours");
  await choose("Receiving", "Add group");
  await user.type("Returns");
  // Lead time and Incoterm go with their group, which is why Incoterm can be added to Returns
  // below.
  await choose("Shipping", "Remove");
  await sees("# Delivery, Receiving, Dock");
  await user.add("Returns", "Add field", "Packaging", "Incoterm");
  await sees("Opening hours, Returns, Packaging, Incoterm");
  await choose("Packaging", "Rename");
  await user.type("Crates");
  // A cut group takes its fields along, here Crates and Incoterm, and lands before the group where
  // it is pasted.
  await choose("Returns", "Cut");
  await choose("Receiving", "Paste");
  await sees("# Delivery, Returns, Crates, Incoterm, Receiving, Dock");
  await user.add("Delivery", "Add section", "Risk assessment");
  await sees("Opening hours, # Risk assessment, # Certificates");
  await choose("Certificates", "Cut");
  await choose("Delivery", "Paste");
  await sees("Bank, # Certificates, # Delivery");
  await choose("Certificates", "Remove");
  await sees("Bank, # Delivery");
  await user.findsItAgain(12, "Exit");

  await user.adapt();
  await user.button("Restore").click();
  await user.button("OK").click();
  // Reading can fail while the page is starting anew. The error then becomes a text unlike the
  // original, and polling goes on.
  await expect.poll(() => user.outline().catch(String)).toBe(ORIGINAL);
  // Restoring leads back into adaptation mode, so the toolbar must return.
  await page.locator("#RTA-Toolbar .vekUiRTAToolBar").waitFor();
});

test("the keyboard alone reaches a field, and renames, moves and removes it", async () => {
  const user = await keyUser();
  const press = async (...keys: string[]) => {
    for (const key of keys) await user.page.keyboard.press(key);
  };
  // Past Restore, Publish and Exit to the page, and down through its section, form and group.
  await user.button("Publish").waitFor();
  await press("Tab", "Tab", "Tab", "Tab", "ArrowDown", "ArrowDown", "ArrowDown", "ArrowRight", "ArrowDown");
  await user.hasFocusOn("Contact person");
  // Shift+F10 opens the context menu and Enter takes its first entry, after which the new label
  // can be typed.
  await press("Shift+F10", "Enter");
  await user.type("Buyer");
  await user.hasFocusOn("Buyer");
  // ArrowRight goes on to Phone, and pasting there puts the field behind it.
  await press("Control+x", "ArrowRight", "Control+v");
  await user.sees("Contact, Phone, Buyer, Email");
  await user.hasFocusOn("Buyer");
  // Goes back to Phone, selects it and removes it; the focus must then move on to Buyer rather
  // than get lost.
  await press("ArrowLeft", "Enter", "Delete");
  await user.sees("Contact, Buyer, Email");
  await user.hasFocusOn("Buyer");
  // Three steps: the renaming, the move and the removal. Cut and paste count as one.
  await user.findsItAgain(3, "Exit");
});
