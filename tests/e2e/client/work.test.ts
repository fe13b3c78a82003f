/*
 * Uses the sample launchpad's approvals, tasks and leave requests while requests fail, answers get
 * lost and sessions end. The tests open an app by its tile, change something and then compare the
 * figures on the home page's tiles, which should agree with what the server has. Routes decide
 * what is lost, and whether they are set or removed before a click determines which request they
 * hit. Pages that get an empty container.js run without the client and work as a guest, while
 * registered users have figures of their own.
 */
import type { Page, Route } from "playwright-core";
import { expect, test } from "vitest";
import { newPage } from "../page";
import { registeredUser } from "./user";

const press = (page: Page, name: string) => page.getByRole("button", { name, exact: true }).click();

/**
 * The tiles are on the home page, so the hash is emptied first to get there from whichever app is
 * open.
 */
async function open(page: Page, name: string) {
  await page.evaluate("location.hash = ''");
  await page.click(`#tile-${name}`);
}

async function decide(page: Page, title: string, decision: string) {
  await open(page, "approvals");
  await page.getByText(title).click();
  await press(page, decision);
}

/** The server has the change, but its answer is lost. */
async function loseAnswer(route: Route) {
  await route.fetch();
  await route.abort();
}

/**
 * Gives the texts in the order approvals, tasks, leave, so ["4", "3", "18"] stands for four
 * approvals, three tasks and 18 for leave.
 */
const figures = (page: Page) =>
  Promise.all(["approvals", "tasks", "leave"].map((name) => page.innerText(`#tile-${name} .sampleTileFigure`)));

test("what is approved, added, ticked and requested is kept for its user alone, and told only once the server has it", async () => {
  const user = await registeredUser();
  const { page } = user;
  const notice = page.getByRole("alertdialog", { name: "The server doesn't answer" });
  const guest = await newPage();
  await guest.route("**/container.js", (route) => route.fulfill({ body: "" }));
  // The first look comes too early.
  await guest.route("**/work/**", (route) => route.abort(), { times: 1 });
  await guest.goto("/launchpad/index.html");
  await expect.poll(() => figures(guest)).toEqual(["4", "3", "18"]);

  // These requests never reach the server, so the page must not claim "Approved" until the second
  // try has gone through.
  await page.route("**/work/**", (route) => route.abort());
  await decide(page, "Two pallet trucks", "Approve");
  await notice.waitFor();
  expect(await page.getByText("Approved").count()).toBe(0);
  await page.unroute("**/work/**");
  await press(page, "Try again");
  await page.getByText("Approved").waitFor();
  // The client signs its user on again.
  await page.context().clearCookies({ name: "session-basic" });
  await decide(page, "Trade fair in Lyon", "Reject");
  await page.getByText("Rejected").waitFor();

  await open(page, "tasks");
  await page.getByText("Check the quarter's stock count").click();
  // Moves from the task just ticked to the next one, which is then ticked by key.
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("Space");
  await page.getByPlaceholder("New task").fill("Order labels");
  await page.keyboard.press("Enter");
  // The field has been emptied by the first Enter, so the second must add nothing.
  await page.keyboard.press("Enter");
  await page.getByText("Order labels").waitFor();
  await page.getByRole("alert").getByText("Added").waitFor();

  await page.route("**/work/**", loseAnswer);
  await page.getByPlaceholder("New task").fill("Call Mei");
  await page.keyboard.press("Enter");
  await notice.waitFor();
  // Cancel is followed by one more request, whose answer is lost as well. The route may be removed
  // only after that has failed.
  await Promise.all([page.waitForEvent("requestfailed"), press(page, "Cancel")]);
  await page.unroute("**/work/**");
  await page.getByPlaceholder("New task").fill("Call Lars");
  await page.keyboard.press("Enter");
  // The server has had "Call Mei" all along, so it must turn up beside the new task although its
  // answer never came.
  for (const title of ["Call Lars", "Call Mei"]) await page.getByText(title).waitFor();

  await page.route("**/work/account/leave/*", loseAnswer, { times: 1 });
  await open(page, "leave");
  // A double click and a repeat after a lost answer must still make only one request for leave.
  await page.getByRole("button", { name: "Send request" }).dblclick();
  await press(page, "Try again");
  await page.getByText("Request sent").waitFor();
  // Who works by keys is still there, and hears what the next request lacks.
  await page.keyboard.press("Enter");
  await page.locator("input:focus[aria-invalid=true]").waitFor();

  // The server has forgotten its sessions.
  await page.context().clearCookies({ name: "session-basic" });
  await page.reload();
  await user.unlock();
  await user.arrives();
  const { page: otherDevice } = await registeredUser();
  // Approvals go from 4 to 2 by one approval and one rejection. Tasks go from 3 to 4, with two
  // ticked and three added, and leave goes from 18 to 17. Anything counted twice would show here.
  for (const place of [page, otherDevice]) await expect.poll(() => figures(place)).toEqual(["2", "4", "17"]);
  await guest.reload();
  await expect.poll(() => figures(guest)).toEqual(["4", "3", "18"]);

  await open(otherDevice, "approvals");
  // The other device has this approval open before it is decided elsewhere, so its own decision
  // comes too late and must be answered with what has already happened.
  await otherDevice.getByText("Packaging for spring").click();
  await decide(page, "Packaging for spring", "Approve");
  await page.getByRole("alert").getByText("Approved").waitFor();
  await press(otherDevice, "Reject");
  await otherDevice.getByText("has already been approved").waitFor();
  await press(otherDevice, "Close");
  await expect.poll(() => otherDevice.getByText("Packaging for spring").count()).toBe(0);
}, 120_000);

test("a launchpad that asks while its user is still being signed on shows its figures, too", async () => {
  const page = await newPage();
  await page.route("**/container.js", (route) => route.fulfill({ body: "" }));
  // Only the first request is refused, so the figures appear only if the page asks again by
  // itself.
  await page.route("**/work/**", (route) => route.fulfill({ status: 401 }), { times: 1 });
  await page.goto("/launchpad/index.html");
  await expect.poll(() => figures(page)).toEqual(["4", "3", "18"]);
});

test("a tick that is lost on the way is given up once it has been taken back", async () => {
  const page = await newPage();
  await page.route("**/container.js", (route) => route.fulfill({ body: "" }));
  await page.goto("/launchpad/index.html");
  await open(page, "tasks");
  const tick = (title: string) => page.getByText(title).click();
  // Clicks the task again while its first request is still held, so the tick is already taken back
  // when that request fails.
  const takeBack = async (route: Route) => {
    await tick("Check the quarter's stock count");
    await route.abort();
  };
  await page.route("**/work/guest/tasks/*", takeBack, { times: 1 });
  await tick("Check the quarter's stock count");
  // The aborted request has no response, so this waits for another one that got through.
  await page.waitForResponse("**/work/guest/tasks/*");
  // A question would lie over it.
  await tick("Prepare Thursday's supplier review");
  // Three open tasks become two: the second task counts as ticked and the first is open again.
  await expect.poll(() => figures(page)).toEqual(["4", "2", "18"]);
});

test("the home page's figures are read again for who comes back to it", async () => {
  const page = await newPage();
  await page.route("**/container.js", (route) => route.fulfill({ body: "" }));
  await page.goto("/launchpad/index.html");
  await expect.poll(() => figures(page)).toEqual(["4", "3", "18"]);
  // Changes the task directly at the server, so the page still shows 3 until the focus event makes
  // it read again.
  await page.request.put("/launchpad/work/guest/tasks/1", { data: { title: "Call Halvorsen Freight", done: true } });
  await page.evaluate(() => dispatchEvent(new Event("focus")));
  await expect.poll(() => figures(page)).toEqual(["4", "2", "18"]);
});
