/*
 * Follows a select dialog from opening through search and selection to its answer, with a JSON
 * model and with both OData versions. The open helper gathers each answer in one array, as joined
 * names or as "cancel", and the tests poll that array because answers may arrive after the dialog
 * has begun to close. Several tests act in exactly that interval: they search, reopen or press
 * another button while the dialog fades. Remembered selections are checked by opening the dialog
 * again and confirming or cancelling.
 */
import Button from "vek/m/Button";
import SelectDialog from "vek/m/SelectDialog";
import StandardListItem from "vek/m/StandardListItem";
import VBox from "vek/m/VBox";
import Filter from "vek/ui/model/Filter";
import JSONModel from "vek/ui/model/json/JSONModel";
import type ListBinding from "vek/ui/model/ListBinding";
import type Model from "vek/ui/model/Model";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import V4Model from "vek/ui/model/odata/v4/ODataModel";
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { startService } from "../../../odata/client";
import { own, show } from "../../show";

function open(multiSelect: boolean) {
  const answers: string[] = [];
  const dialog: SelectDialog = new SelectDialog(null, {
    multiSelect,
    items: { path: "/", template: new StandardListItem({ title: "{name}" }) },
    // The dialog does not filter by itself here; it hands over its binding and the typed value,
    // and the handler sets the filter. An empty value brings all rows back.
    search: (event) =>
      event.getParameter("itemsBinding").filter(new Filter("name", "Contains", event.getParameter("value"))),
    confirm: (event) =>
      answers.push(
        event
          .getParameter("selectedContexts")
          .map((one) => one.getProperty("name"))
          .join(),
      ),
    cancel: () => answers.push("cancel"),
  });
  own(dialog)
    .setModel(new JSONModel([{ name: "Oslo" }, { name: "Porto" }]))
    .open();
  return { dialog, answers };
}

test("one tap confirms once; the next opening starts afresh and Escape cancels", async () => {
  const { dialog, answers } = open(false);
  // The microtask runs after the handlers of this confirm event, so the dialog is asked to open
  // again as soon as its answer is given, while the closing may still be under way.
  dialog.attachEventOnce("confirm", () => queueMicrotask(() => dialog.open()));
  await page.getByText("Porto").click();
  await expect.poll(() => answers).toEqual(["Porto"]);
  await expect.poll(() => document.activeElement?.tagName).toBe("INPUT");
  expect(dialog.getItems().some((item) => item.getSelected())).toBe(false);
  await userEvent.keyboard("{Escape}");
  await expect.poll(() => answers).toEqual(["Porto", "cancel"]);
});

test("what a search hides stays picked", async () => {
  const { dialog, answers } = open(true);
  await page.getByText("Oslo").click();
  // From here the filter hides Oslo, which was picked before. Its context has to be kept apart
  // from the visible rows, or the answer would be Porto alone.
  dialog._oSearchField.focus();
  await userEvent.keyboard("Por{Enter}");
  await expect.poll(() => dialog.getItems()).toHaveLength(1);
  await page.getByText("Porto").click();
  await page.getByRole("button", { name: "Select" }).click();
  await expect.poll(() => answers).toEqual(["Oslo,Porto"]);
});

test("a remembered selection outlives a search and a cancelled look", async () => {
  const { dialog, answers } = open(true);
  dialog.setRememberSelections(true);
  await page.getByText("Porto").click();
  await page.getByRole("button", { name: "Select" }).click();
  await expect.poll(() => answers).toEqual(["Porto"]);
  // Each round picks Oslo, cancels, and confirms in a fresh opening, where Porto has to be the
  // answer again. With "Os" the remembered row is out of the list at the moment of cancelling;
  // with an empty search it is there.
  for (const search of ["Os", ""]) {
    dialog.open();
    await userEvent.fill(page.getByRole("searchbox"), search);
    await userEvent.keyboard("{Enter}");
    await page.getByText("Oslo").click();
    await page.getByRole("button", { name: "Cancel" }).click();
    await expect.poll(() => answers.at(-1)).toBe("cancel");
    dialog.open();
    await page.getByRole("button", { name: "Select" }).click();
    await expect.poll(() => answers.at(-1)).toBe("Porto");
  }
});

test.each([
  ["2", "Products(1)", [1, 2, 3]],
  ["4", "EMPLOYEES('1')", ["1", "2", "3"]],
])("version %s: a remembered selection outlives a late answer, but not what others close", async (...given) => {
  // The three ids play different parts: the first record later drops out of the filter, the second
  // stays selected throughout, and the third is what the search finds.
  const [version, record, [closed, kept, found]] = given;
  const service = startService(`v${version}`);
  const model: Model =
    version === "4"
      ? new V4Model({ serviceUrl: service.url, synchronizationMode: "None", operationMode: "Server" })
      : new ODataModel(service.url, { useBatch: false, defaultCountMode: "Inline" });
  const { dialog, answers } = open(true);
  const filters = [new Filter("Name", "GT", "A")];
  const template = new StandardListItem({ title: "{ID}" });
  dialog.bindAggregation("items", { path: `/${record.split("(")[0]}`, filters, template });
  dialog.setRememberSelections(true).setModel(own(model));
  const titles = () => dialog.getItems().map((item) => (item as StandardListItem).getTitle());
  const binding = () => dialog.getBinding("items") as ListBinding;
  const picked = () =>
    dialog._oList
      .getSelectedContexts(true)
      .map((context) => context.getProperty("ID"))
      .join();
  await expect.poll(titles).toContain(`${found}`);
  // The first two rows are the ones to be remembered, closed and kept; found is not selected.
  for (const item of dialog.getItems().slice(0, 2)) item.setSelected(true);

  // With the answer held back, Select is pressed while the search is still pending. Its result
  // then arrives after the confirmation and contains neither of the selected records.
  await service.hold("$skip");
  binding().filter([...filters, new Filter("ID", "EQ", found)]);
  await page.getByRole("button", { name: "Select" }).click();
  await service.release();
  await expect.poll(titles).toEqual([`${found}`]);
  binding().filter(filters);
  await expect.poll(titles).toContain(`${closed}`);
  expect(picked()).toBe(`${closed},${kept}`);

  // The name "0" sorts before "A", so the filter Name GT "A" no longer admits this record. Unlike
  // a search, this loss is lasting, and cancelling the next opening must restore the other id
  // alone.
  await service.call("edit", record, { Name: "0" });
  binding().refresh();
  await expect.poll(titles).not.toContain(`${closed}`);
  dialog.open();
  await page.getByRole("button", { name: "Cancel" }).click();
  await expect.poll(() => answers.at(-1)).toBe("cancel");
  expect(picked()).toBe(`${kept}`);
});

test("a picked row is confirmed though the answer to a search takes it away", async () => {
  const { dialog } = open(false);
  const confirmed = new Promise((resolve) =>
    dialog.attachConfirm((event) => resolve((event.getParameter("selectedItem") as StandardListItem)?.getTitle())),
  );
  await expect.element(page.getByText("Porto")).toBeVisible();
  // A direct DOM click runs synchronously, so the filter below is set in the same task, before the
  // dialog can finish closing. The confirmed item must still have its title although its row is
  // about to go.
  (page.getByText("Porto").element() as HTMLElement).click();
  dialog._describeSearch().itemsBinding?.filter(new Filter("name", "EQ", "Oslo"));
  expect(await confirmed).toBe("Porto");
  await expect.poll(() => dialog.getItems().length).toBe(1);
});

test("who has scrolled on still sees how many are picked", async () => {
  const { dialog } = open(true);
  dialog.getModel<JSONModel>()?.setData(Array.from({ length: 90 }, (_, index) => ({ name: `Town ${index}` })));
  // The exact match is needed because Town 1 is also the beginning of Town 10 to Town 19.
  await page.getByText("Town 1", { exact: true }).click();
  const last = dialog.getItems().at(-1)?.getDomRef();
  last?.scrollIntoView();
  const { left, top } = page.getByText("Selected: 1").element().getBoundingClientRect();
  // The point is looked up on the screen because the text would be found in the DOM even if it
  // were scrolled away or covered by rows.
  expect(document.elementFromPoint(left + 5, top + 5)?.textContent).toContain("Selected: 1");
  await userEvent.keyboard("{Escape}");
});

test("a pick counts though the dialog is opened again while it still fades", async () => {
  const { dialog, answers } = open(false);
  await expect.element(page.getByText("Porto")).toBeVisible();
  (page.getByText("Porto").element() as HTMLElement).click();
  dialog.open();
  // No await separates the click, the reopening and this check. The pending answer therefore has
  // to be delivered by the time open returns, not at the end of the fade.
  expect([answers, dialog._oDialog.isOpen()]).toEqual([["Porto"], true]);
  await userEvent.keyboard("{Escape}");
  await expect.poll(() => answers).toEqual(["Porto", "cancel"]);
});

test.each([
  ["mouse", (save: Button) => userEvent.click(save.$()[0], { delay: 90 })],
  [
    "keyboard",
    (save: Button) => {
      save.focus();
      return userEvent.keyboard("{Enter}");
    },
  ],
])("a pick counts for a button that is pressed while the dialog still fades: %s", async (_, press) => {
  const { dialog, answers } = open(false);
  const notes = show(new VBox());
  const save = show(new Button({ text: "Save", press: () => answers.push("saved") }));
  // They move the button.
  dialog.attachConfirm(() => notes.setHeight("5rem"));
  // The closing animation becomes a function that does nothing, not even report its end, so the
  // answer cannot depend on the fade being over. The expected order shows that Porto has to be
  // answered before the press is handled.
  dialog._oDialog.oPopup.setAnimations(undefined, () => {});
  await page.getByText("Porto").click();
  await press(save);
  expect(answers).toEqual(["Porto", "saved"]);
});
