// Opening a select with 500 items must not hold up the page: no task may take longer than 50 ms.
const [Select, Item] = await vek.ui.requireAsync("vek/m/Select", "vek/ui/core/Item");
// An app has the renderers from the library's bundle, and the texts from its first page.
await vek.ui.requireAsync("vek/m/PopoverRenderer", "vek/m/SelectListRenderer");
vek.ui.getCore().getLibraryResourceBundle("vek.m").getText("SELECT_OPTIONS");
const RUNS = 15;

export const cases = [];

export async function notes() {
  const core = vek.ui.getCore();
  while (!core.isThemeApplied()) await new Promise(requestAnimationFrame);
  const times = [];
  for (let run = 0; run < RUNS; run++) times.push(await openOnce(core));
  const medianOf = (list) => list.toSorted((a, b) => a - b)[RUNS >> 1].toFixed(1);
  const [first, later] = [0, 1].map((opening) => times.map((openings) => openings[opening]));
  return [
    `open a select with 500 items, longest task (aim: 50): first ${first[0].toFixed(1)}, median ${medianOf(first)}, again ${medianOf(later)}`,
  ];
}

async function openOnce(core) {
  const host = document.body.appendChild(document.createElement("div"));
  const items = Array.from({ length: 500 }, (_, index) => new Item({ key: `k${index}`, text: `Cost centre ${index}` }));
  const select = new Select({ items, selectedKey: "k250" }).placeAt(host);
  core.applyChanges();
  await new Promise((resolve) => setTimeout(resolve, 50));

  const stateOf = () => select.getPicker().oPopup.getOpenState();
  const open = () =>
    longestTask(
      () => select.getDomRef().click(),
      () => stateOf() === "OPEN",
    );
  const longest = [await open()];
  select.close();
  while (stateOf() !== "CLOSED") await new Promise(requestAnimationFrame);
  longest.push(await open());
  if (select.getList().getDomRef().children.length !== 500) throw new Error("the select shows something else");
  core.getUIArea(host).destroy();
  host.remove();
  return longest;
}

/** The longest gap between messages that follow each other as fast as the page lets them, drawing included. */
async function longestTask(start, isDone) {
  const { port1, port2 } = new MessageChannel();
  let last = performance.now();
  let longest = 0;
  const earliestEnd = last + 300;
  start();
  do {
    await new Promise((resolve) => {
      port1.onmessage = resolve;
      port2.postMessage(null);
    });
    const now = performance.now();
    longest = Math.max(longest, now - last);
    last = now;
  } while (!isDone() || last < earliestEnd);
  return longest;
}
