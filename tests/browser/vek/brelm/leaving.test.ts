// An app with unsaved work ends only when its user agrees, whatever leads away from it.
import Container from "vek/brelm/Container";
import Shell from "vek/brelm/Shell";
import Input from "vek/m/Input";
import MessageBox from "vek/m/MessageBox";
import NavContainer from "vek/m/NavContainer";
import Page from "vek/m/Page";
import UIComponent from "vek/ui/core/UIComponent";
import JSONModel from "vek/ui/model/json/JSONModel";
import sentChanges from "vek/ui/model/sentChanges";
import Integer from "vek/ui/model/type/Integer";
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { show } from "../../show";

interface App extends UIComponent {
  field: Input;
  isChanged: boolean;
}

const started: App[] = [];

vek.ui.define("leaving/Component", [], () =>
  UIComponent.extend("leaving.Component", {
    metadata: {},
    createContent(this: App) {
      const value = { path: "/pallets", type: new Integer(undefined, { maximum: 40 }) };
      this.field = new Input({ value, models: new JSONModel({ pallets: 4 }) });
      started.push(this);
      return new Page({ content: this.field });
    },
    hasUnsavedWork(this: App) {
      return this.isChanged || this.field.getModel()?.getProperty("/pallets") !== 4;
    },
  }),
);
vek.ui.requireSync("leaving/Component");

const buttons = () => [...document.querySelectorAll<HTMLElement>(".vekMDialog button")];
/** A question that is fading has the same buttons. */
const answer = (text: string) =>
  buttons()
    .findLast(({ textContent }) => textContent === text)
    ?.click();
const isAsked = () => buttons().length > 0;
const settled = () => new Promise((resolve) => setTimeout(resolve, 100));

/** @param link The address that the launchpad is opened with. */
async function openApp(userKnown?: Promise<unknown>, link = ""): Promise<App> {
  history.pushState(null, "", `#${link}`);
  const pages = show(new NavContainer({ height: "20rem", pages: [new Page({ title: "Home" })] }));
  const shell = new Shell(pages, {
    "Order-show": { title: "Orders", component: "leaving" },
    "Order-list": { title: "List", component: "leaving" },
  });
  onTestFinished(async () => {
    shell.destroy();
    history.replaceState(null, "", location.pathname + location.search);
  });
  // The last test has ended while its next app was still being made.
  started.length = 0;
  shell.start(userKnown);
  location.hash = "Order-show";
  await expect.poll(() => started.length).toBe(1);
  await settled();
  return started[0];
}

/** Which the browser does some time later. */
function goBack(): Promise<Event> {
  const hasGone = new Promise<Event>((gone) => window.addEventListener("popstate", gone, { once: true }));
  history.back();
  return hasGone;
}

const toList = { target: { semanticObject: "Order", action: "list" } };
const WAYS: [string, () => unknown, string][] = [
  ["the browser's Back", goBack, ""],
  ["the shell's Back", () => document.querySelector<HTMLElement>(".vekMPageHeader button")?.click(), ""],
  ["a typed address or a link", () => Object.assign(location, { hash: "Order-list" }), "#Order-list"],
  ["an app's navigation", () => Container.getService("CrossApplicationNavigation").toExternal(toList), "#Order-list"],
];

test.each(WAYS)("%s asks about unsaved work, with the address and the page as they were", async (_way, leave, next) => {
  const app = await openApp();
  const entries = history.length;
  app.isChanged = true;
  leave();
  await expect.poll(isAsked).toBe(true);
  await expect.poll(() => location.hash).toBe("#Order-show");
  const question = document.querySelector("[role=alertdialog]");
  answer("Cancel");
  // While the question still fades.
  await leave();
  await expect.poll(() => location.hash).toBe("#Order-show");
  await expect.poll(() => document.querySelector("[role=alertdialog]") ?? question).not.toBe(question);
  await settled();
  // Pressing once more changes nothing.
  await leave();
  await settled();
  await expect.poll(() => [app.bIsDestroyed, location.hash]).toEqual([undefined, "#Order-show"]);
  answer("Leave");
  await expect.poll(() => [app.bIsDestroyed, location.hash]).toEqual([true, next]);
  // The browser keeps no more than 50, and other test files have left theirs.
  expect(history.length).toBe(next ? Math.min(entries + 1, 50) : entries);
});

test.each(WAYS)("%s asks nothing where nothing would be lost", async (_way, leave, next) => {
  const app = await openApp();
  location.hash = "Order-show&/details";
  await settled();
  await goBack();
  await settled();
  leave();
  await expect.poll(() => [app.bIsDestroyed, location.hash]).toEqual([true, next]);
  expect(isAsked()).toBe(false);
});

test.each([...WAYS, ["a reload", () => window.dispatchEvent(new Event("beforeunload")), "#Order-show"] as const])(
  "%s right after the user has confirmed something waits for what that does",
  async (_way, leave, next) => {
    const app = await openApp();
    const onClose = vi.fn(() => [app.bIsDestroyed, document.querySelector(".vekMDialog")]);
    MessageBox.confirm("Delete SO-20430?", { onClose });
    await expect.poll(isAsked).toBe(true);
    await settled();
    answer("OK");
    leave();
    if (next === "#Order-show") expect(onClose).toHaveBeenCalled();
    await expect.poll(() => location.hash).toBe(next);
    await expect.poll(() => onClose.mock.results).toEqual([{ type: "return", value: [undefined, null] }]);
  },
);

test("the shell's Back, also by a double click, goes through the pages of an app opened by a link, then home", async () => {
  const app = await openApp(undefined, "Order-show");
  location.hash = "Order-show&/details";
  await settled();
  const back = document.querySelector(".vekMPageHeader button") as HTMLElement;
  await userEvent.dblClick(back, { delay: 150 });
  await expect.poll(() => location.hash).toBe("#Order-show");
  await settled();
  expect([app.bIsDestroyed, location.hash]).toEqual([undefined, "#Order-show"]);
  back.click();
  await expect.poll(() => [app.bIsDestroyed, location.hash]).toEqual([true, ""]);
});

test.each([["12"], ["99"]])("half-typed text counts as unsaved work, and stays: %s", async (text) => {
  const { field } = await openApp();
  await userEvent.fill(field.getFocusDomRef() as HTMLElement, text);
  const event = new Event("beforeunload", { cancelable: true });
  window.dispatchEvent(event);
  expect([event.defaultPrevented, document.activeElement]).toEqual([true, field.getFocusDomRef()]);
  history.back();
  await expect.poll(isAsked).toBe(true);
  answer("Cancel");
  await expect.poll(isAsked).toBe(false);
  expect([field.getValue(), document.activeElement]).toEqual([text, field.getFocusDomRef()]);
});

test("the browser asks before it cuts short what is still being sent", async () => {
  await openApp();
  const isHeldUp = () => !window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
  expect(isHeldUp()).toBe(false);
  let answered = () => {};
  sentChanges.follow(
    new Promise<void>((resolve) => {
      answered = resolve;
    }),
  );
  expect(isHeldUp()).toBe(true);
  answered();
  await expect.poll(isHeldUp).toBe(false);
});

test("a sign-out asks first about what the launchpad's own pages would lose, and the browser doesn't ask again", async () => {
  const app = await openApp();
  const keepNote = (event: Event) => event.preventDefault();
  window.addEventListener("beforeunload", keepNote);
  onTestFinished(() => window.removeEventListener("beforeunload", keepNote));
  const isHeldUp = () => !window.dispatchEvent(new Event("beforeunload", { cancelable: true }));
  for (const [choice, mayLeave] of [
    ["Cancel", false],
    ["Leave", true],
  ] as const) {
    const answered = Container.mayLeave();
    await expect.poll(isAsked).toBe(true);
    answer(choice);
    expect([await answered, isHeldUp()]).toEqual([mayLeave, !mayLeave]);
    await expect.poll(isAsked).toBe(false);
  }
  expect(app.bIsDestroyed).toBe(undefined);
});

test("a sign-out asks also about pages that only hand the browser a text", async () => {
  await openApp();
  window.onbeforeunload = () => "Stay?";
  onTestFinished(() => void Object.assign(window, { onbeforeunload: null }));
  const answered = Container.mayLeave();
  await expect.poll(isAsked).toBe(true);
  answer("Cancel");
  expect(await answered).toBe(false);
});

test("what is refused after its app has gone is told in one message", async () => {
  const app = await openApp();
  const model = app.field.getModel();
  history.back();
  await expect.poll(() => app.bIsDestroyed).toBe(true);
  for (const entries of ['Phone "12"', 'Name ""']) {
    sentChanges.losses.fireEvent("loss", { model, entries, reason: "Closed for the day" });
  }
  const texts = () => [...document.querySelectorAll(".vekMDialog .vekMText")].map(({ textContent }) => textContent);
  await expect.poll(texts).toEqual(['Orders: Phone "12"\nClosed for the day\nOrders: Name ""']);
  answer("Close");
  await expect.poll(isAsked).toBe(false);
});

test("an app starts only once it is known who its user is", async () => {
  let know = () => {};
  const userKnown = new Promise<void>((resolve) => {
    know = resolve;
  });
  const opened = openApp(userKnown);
  await settled();
  expect(started).toEqual([]);
  know();
  await opened;
});
