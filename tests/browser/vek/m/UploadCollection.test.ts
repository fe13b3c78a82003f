/*
 * Takes a list of files through renaming, deleting and uploading, and checks at each stage which
 * names are shown. Uploads are simulated: the uploader's events are fired by hand, so a test
 * decides when a file is chosen, arrives or fails. Much of the code is about files that belong to
 * one record while the collection already shows another, or that the app's model does not list
 * yet. The names are read through namesIn, which draws first, and the answer to a deletion comes
 * from the real box or from a mocked one.
 */
import type Button from "vek/m/Button";
import type Dialog from "vek/m/Dialog";
import MessageBox, { type MessageBoxOptions } from "vek/m/MessageBox";
import Toolbar from "vek/m/Toolbar";
import UploadCollection from "vek/m/UploadCollection";
import UploadCollectionItem from "vek/m/UploadCollectionItem";
import Placeholder from "vek/m/UploadCollectionToolbarPlaceholder";
import type { VekEvent } from "vek/ui/base/Event";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import JSONModel from "vek/ui/model/json/JSONModel";
import type FileUploader from "vek/ui/unified/FileUploader";
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { draw, show } from "../../show";
import { connect as connectV2 } from "../ui/model/odata/v2/shop";
import { connect as connectV4 } from "../ui/model/odata/v4/company";
import { nodeOf, record } from "./fieldHelpers";

/**
 * The names are plain strings in the model, so these files have no ids and can be told apart by
 * name or position alone.
 */
function collectionOf(names: string[], settings = {}) {
  const template = new UploadCollectionItem({ fileName: "{}" });
  const items = { path: "/names", template, templateShareable: false };
  return show(new UploadCollection({ items, ...settings }).setModel(new JSONModel({ names })));
}

function namesIn(collection: UploadCollection): string[] {
  // Drawing first makes the DOM catch up with pending changes, so callers may change the model and
  // read the names at once.
  draw();
  return [...nodeOf(collection).querySelectorAll(".vekMUCFileName")].map((link) => link.textContent);
}

test("on a phone, names of photos show the ends in which they differ", () => {
  const items = ["143012", "143547"].map((time) => new UploadCollectionItem({ fileName: `IMG_20261228_${time}.jpg` }));
  const collection = show(new UploadCollection({ items, width: "300px" } as object));
  const ends = [...nodeOf(collection).querySelectorAll(".vekMUCFileName span:last-child")].map((node) => {
    const { width, right } = node.getBoundingClientRect();
    // A text is returned only if the last part of the name has a width and ends inside its link.
    // An end that is cut off gives false and fails the comparison.
    return width > 0 && right <= (node.closest("a")?.getBoundingClientRect().right ?? 0) && node.textContent;
  });
  expect(ends).toEqual(["143012.jpg", "143547.jpg"]);
});

test("a rename stays open while the name is empty or taken, and keeps the extension", async () => {
  const collection = collectionOf(["a.txt", "b.txt"], { maximumFilenameLength: 20 });
  const [first, second] = collection.getItems();
  const notes = record(collection, { fileRenamed: "fileName" });
  const input = () => nodeOf(first, "ta_editFileName-inner") as HTMLInputElement;
  const message = () => document.querySelector(".vekMInputBaseMessage")?.textContent;
  await userEvent.click(nodeOf(first, "editButton"));
  // The limit of 20 includes the extension, which is not edited: 20 less the 4 characters of
  // ".txt" leaves 16.
  await expect.poll(() => document.activeElement === input() && input().maxLength).toBe(16);
  await userEvent.keyboard(" {Enter}");
  await expect.poll(message).toContain("Enter a name for the file.");
  await userEvent.keyboard("b{Enter}");
  await expect.poll(message).toContain("Another file has this name already.");
  // While a name is being edited, the other file's delete button and the uploader are disabled.
  expect([nodeOf(second, "deleteButton").matches(":disabled"), collection._oUploads.uploader?.getEnabled()]).toEqual([
    true,
    false,
  ]);
  // The c replaces the refused name, as the result is c.txt and not bc.txt. The redraw that
  // follows must not lose what has been typed before OK is pressed.
  await userEvent.keyboard("c");
  collection.invalidate();
  await userEvent.click(nodeOf(first, "okButton"));
  expect([namesIn(collection), document.activeElement]).toEqual([["c.txt", "b.txt"], nodeOf(first, "cli")]);

  await userEvent.click(nodeOf(second, "editButton"));
  await userEvent.keyboard("z{Escape}");
  expect([namesIn(collection), notes]).toEqual([["c.txt", "b.txt"], ["fileRenamed c.txt"]]);
});

test.each(["{id}", ""])("a rename goes on with its file when a binding moves that (id '%s')", async (documentId) => {
  const file = { id: "1", name: "a.txt" };
  const model = new JSONModel([file]);
  const template = new UploadCollectionItem({ fileName: "{name}", documentId });
  const collection = show(
    new UploadCollection({ items: { path: "/", template, templateShareable: false } }).setModel(model),
  );
  await userEvent.click(nodeOf(collection.getItems()[0], "editButton"));
  await userEvent.keyboard("b");
  // The new record comes first, so the file being renamed moves from index 0 to index 1. The c
  // typed afterwards has to join the b in the row of the same file, which gives bc.txt and leaves
  // new.txt alone.
  model.setData([{ id: "2", name: "new.txt" }, file]);
  draw();
  await userEvent.keyboard("c{Enter}");
  expect(namesIn(collection)).toEqual(["new.txt", "bc.txt"]);
});

test("a thumbnail that does not load gives way to the icon of the file's type", async () => {
  // The data URL contains no image data, so loading it fails and the icon has to take its place.
  const item = new UploadCollectionItem({ fileName: "a.png", thumbnailUrl: "data:image/png," });
  show(new UploadCollection({ items: [item] }));
  await expect.poll(() => item.getDomRef("ia_iconHL")).toBeTruthy();
});

test("a confirmed deletion hides that file alone, also among files without ids whose items move", async () => {
  const collection = collectionOf(["a", "b", "c"]);
  const deleted: string[] = [];
  collection.attachFileDeleted((event) => deleted.push(event.getParameter("item").getFileName()));
  // Button 1 declines and button 0 confirms. The first round must therefore change nothing, and
  // the second deletes b.
  for (const answer of [1, 0]) {
    await userEvent.click(nodeOf(collection.getItems()[1], "deleteButton"));
    await userEvent.click(nodeOf((ElementRegistry.byId("messageBoxDeleteFile") as Dialog).getButtons()[answer]));
    // The box has a fixed id, so the next round waits until the old one is gone from the registry.
    await expect.poll(() => ElementRegistry.byId("messageBoxDeleteFile")).toBeFalsy();
  }
  expect([deleted, namesIn(collection)]).toEqual([["b"], ["a", "c"]]);
  // The item of b is hidden but still in the aggregation, which is why c, the next file to take
  // the focus, is found at index 2.
  expect(document.activeElement).toBe(nodeOf(collection.getItems()[2], "cli"));
  // Once the app removes b, the item at index 1 stands for c. The hiding has to belong to the file
  // and not to the item, or c would vanish now.
  (collection.getModel() as JSONModel).setProperty("/names", ["a", "c"]);
  expect(namesIn(collection)).toEqual(["a", "c"]);
});

test("a file is asked about although the box about another one still fades", async () => {
  const collection = collectionOf(["a", "b", "c"]);
  const deleted: string[] = [];
  collection.attachFileDeleted((event) => deleted.push(event.getParameter("item").getFileName()));
  const box = () => ElementRegistry.byId("messageBoxDeleteFile") as Dialog | undefined;
  const [first, second] = collection.getItems();
  // The three clicks follow each other synchronously, so the question about b is asked while the
  // box about a has not gone yet. It must neither be dropped nor show the old text.
  nodeOf(first, "deleteButton").click();
  nodeOf(box()?.getButtons()[0] as Button).click();
  nodeOf(second, "deleteButton").click();
  await expect.poll(() => box()?.$("cont").text()).toContain("“b”");
  expect(deleted).toEqual(["a"]);
  // Declining the second question must leave the count at the one deletion that was confirmed for
  // a.
  nodeOf(box()?.getButtons()[1] as Button).click();
  await expect.poll(box).toBeFalsy();
  expect(deleted).toEqual(["a"]);
});

test.each([
  ["V2", connectV2, "/Suppliers(1)/Products"],
  ["V4", connectV4, "/EMPLOYEES"],
])("over OData %s, files stay in view while they are read again, and if that fails", async (_, connect, path) => {
  const { model, service } = connect();
  const template = new UploadCollectionItem({ fileName: "{Name}" });
  const collection = show(
    new UploadCollection({ items: { path, template, templateShareable: false } }).setModel(model),
  );
  const list = collection.getBinding("items");
  await expect.poll(() => namesIn(collection).length).toBeGreaterThan(1);
  const names = namesIn(collection);
  // The answer is held back so that the list is checked in the middle of the reading. Polling the
  // requests makes sure that the refresh has really gone out first.
  await service.hold(path.slice(1));
  list?.refresh();
  await expect.poll(async () => JSON.stringify((await service.requests()).slice(-1))).toContain(path.slice(1));
  expect(namesIn(collection)).toEqual(names);
  await service.release();
  await service.lose(path.slice(1));
  list?.refresh();
  // Waiting for dataReceived means that the failed request has been dealt with before the names
  // are compared again.
  await new Promise((resolve) => list?.attachEvent("dataReceived", resolve));
  expect(namesIn(collection)).toEqual(names);
});

test("the selection is the files', and the uploader stands in the app's toolbar", async () => {
  const toolbar = new Toolbar({ content: [new Placeholder()] });
  const collection = collectionOf(["a", "b"], { mode: "SingleSelectMaster", toolbar });
  const [first, second] = collection.getItems();
  first.setSelected(true);
  await userEvent.click(nodeOf(second, "cli"), { position: { x: 2, y: 2 } });
  // The first file was selected through the API and the second by a click. In this single
  // selection mode the click has to replace the earlier choice.
  expect(collection.getSelectedItems()).toEqual([second]);
  expect([collection.getToolbar(), toolbar.getContent()[0]]).toEqual([toolbar, collection._oUploads.uploader]);
  expect(show(collection.clone()).getToolbar()?.getContent()).toHaveLength(2);
  // The mode Delete is not taken over but ends as None.
  expect(collection.setMode("Delete").getMode()).toBe("None");
});

test.each(["its list is read again", "the app stays silent"])(
  "a file that is not deleted comes back when %s",
  (how) => {
    const collection = collectionOf(["a.txt", "b.txt"]);
    vi.useFakeTimers();
    onTestFinished(() => void vi.useRealTimers());
    const [item] = collection.getItems();
    // The mock answers OK straight away, so the deletion is confirmed synchronously and no box has
    // to be found while the timers are faked.
    vi.spyOn(MessageBox, "show").mockImplementation((...args) => (args[1] as MessageBoxOptions).onClose?.("OK"));
    (ElementRegistry.byId(`${item.getId()}-deleteButton`) as Button).firePress();
    expect(namesIn(collection)).toEqual(["b.txt"]);
    // The app never removes the file from its model. After ten seconds without a reaction the
    // hidden file has to return, and a forced refresh of the model brings it back without that
    // wait.
    if (how === "the app stays silent") vi.advanceTimersByTime(10_000);
    else collection.getModel()?.refresh(true);
    expect(namesIn(collection)).toEqual(["a.txt", "b.txt"]);
  },
);

/**
 * A relative path such as "files" follows the record bound to the collection, whereas an absolute
 * one names the record itself.
 */
const filesAt = (path: string) => ({
  path,
  template: new UploadCollectionItem({ fileName: "{name}", documentId: "{id}" }),
  templateShareable: false,
});

/** Two orders, each with a file, at a collection that shows those of the first. */
function ordersWith(settings: object) {
  // Both files have the id "1", so an id alone does not identify a file; the order it belongs to
  // is needed too.
  const model = new JSONModel({
    orders: ["a.txt", "b.txt"].map((name, index) => ({ title: `Order ${index}`, files: [{ id: "1", name }] })),
  });
  const collection = show(new UploadCollection({ items: filesAt("files"), ...settings }).setModel(model));
  collection.bindElement("/orders/0");
  draw();
  const uploader = collection._oUploads.uploader as FileUploader;
  const sent: string[] = [];
  // Nothing is really sent. The mock notes each name and reports the start, and the end is left to
  // the test, which fires uploadComplete itself.
  vi.spyOn(uploader, "upload").mockImplementation((files) => {
    for (const file of files ?? []) {
      sent.push(file.name);
      uploader.fireUploadStart({ fileName: file.name, file, requestHeaders: [], requestParameters: [] });
    }
  });
  return { collection, model, sent, uploader };
}

test("files that wait for their upload stay with their record, and are sent once that is shown again", () => {
  const { collection, model, sent, uploader } = ordersWith({ instantUpload: false, multiple: true });
  const files = [new File([], "new.txt"), new File([], "other.txt")];
  uploader.fireChange({ files });
  // The app changes its own list while two files wait. The waiting ones stay in front, and the
  // app's new file appears behind them.
  model.setProperty("/orders/0/files", [{ name: "a.txt" }, { name: "late.txt" }]);
  expect(namesIn(collection)).toEqual(["new.txt", "other.txt", "a.txt", "late.txt"]);
  collection.bindElement("/orders/1");
  expect(namesIn(collection)).toEqual(["b.txt"]);
  // With the other order shown, nothing may be sent, as the files would go to the wrong record.
  collection.upload();
  expect(sent).toEqual([]);
  collection.bindElement("/orders/0");
  expect(namesIn(collection)).toEqual(["new.txt", "other.txt", "a.txt", "late.txt"]);
  collection.upload();
  expect(sent).toEqual(["new.txt", "other.txt"]);
  // One arrives and one fails while another record is shown.
  collection.bindElement("/orders/1");
  uploader.fireUploadComplete({ file: files[0], success: true });
  uploader.fireUploadComplete({ file: files[1], success: false });
  // The outcomes were reported while the second order was shown, but they apply to the first one:
  // new.txt has arrived and no longer waits, and other.txt has failed and stays.
  collection.bindElement("/orders/0");
  expect(namesIn(collection)).toEqual(["other.txt", "a.txt", "late.txt"]);
});

test.each(["is taken", "fails"])(
  "a photo that %s once the next order is shown stays with its own, and is told of",
  async (what) => {
    const { collection, sent, uploader } = ordersWith({});
    const tell = vi.spyOn(MessageBox, "error").mockImplementation(() => {});
    const file = new File([], "photo.jpg");
    const choose = () => uploader.fireChange({ files: [file] });
    const input = uploader._getFileInput();
    // Preventing the default keeps the browser's file window closed, while the click still marks
    // the order from which the choice was started.
    input?.addEventListener("click", (event) => event.preventDefault());
    input?.click();
    if (what === "fails") choose();
    // The order changes either between the click and the choice, or between the start of the
    // upload and its failure. In both cases the photo belongs to the first order.
    collection.bindElement("/orders/1");
    if (what === "fails") uploader.fireUploadComplete({ file, success: false });
    else choose();
    // In the failing case the upload had started once; in the other nothing is sent, since the
    // record had changed before the file came. The splice empties the notes, so the last check
    // counts the later upload alone.
    expect([namesIn(collection), sent.splice(0).length]).toEqual([["b.txt"], what === "fails" ? 1 : 0]);
    await expect.poll(() => tell.mock.calls).toEqual([["Order 0: photo.jpg", { title: "Not saved" }]]);
    collection.bindElement("/orders/0");
    expect(namesIn(collection)).toEqual(["photo.jpg", "a.txt"]);
    collection.upload();
    expect(sent).toEqual(["photo.jpg"]);
  },
);

test.each(["a context", "a path"])("a file on its way is listed with its record alone, known by %s", (how) => {
  const { collection, uploader } = ordersWith({});
  // The same change of order is made in two ways: by binding the collection to the record, or by
  // giving the items an absolute path.
  const open = (order: number) => {
    if (how === "a context") collection.bindElement(`/orders/${order}`);
    else collection.bindItems(filesAt(`/orders/${order}/files`));
  };
  open(0);
  draw();
  const file = new File([], "new.txt");
  const notes: string[] = [];
  collection.attachUploadComplete((event) => {
    const { item, replacedItem } = event.getParameters();
    notes.push(`${item.getBindingContext()?.getPath()} ${replacedItem?.getFileName()}`);
  });
  // The dialog is opened for an existing file, so the chosen one is meant to replace it. That is
  // why new.txt is listed instead of a.txt and not beside it.
  collection.openFileDialog(collection.getItems()[0]);
  uploader.fireChange({ files: [file] });
  expect(namesIn(collection)).toEqual(["new.txt"]);
  open(1);
  expect(namesIn(collection)).toEqual(["b.txt"]);
  expect(collection._oList.getHeaderToolbar()?.getContent()[0]).toMatchObject({
    mProperties: { text: "Attachments (1)" },
  });
  open(0);
  expect(namesIn(collection)).toEqual(["new.txt"]);
  open(1);
  uploader.fireUploadComplete({ file, success: true });
  // The upload ends under the second order, but the event still names the context of the first and
  // the file that was replaced. The list on show is not touched.
  expect([notes, namesIn(collection)]).toEqual([["/orders/0 a.txt"], ["b.txt"]]);
  open(0);
  // The model was not changed, so the app's own a.txt is what the first order shows again.
  expect(namesIn(collection)).toEqual(["a.txt"]);
});

test("where one list is filled for all records, a file that has failed is neither shown with another one nor sent there", () => {
  const { collection, sent, uploader } = ordersWith({ uploadUrl: "/files/0" });
  // The path is the same for every record, so it cannot tell whose files are listed. The bound
  // element and the upload URL remain as signs.
  collection.bindItems(filesAt("/shown"));
  const file = new File([], "new.txt");
  uploader.fireChange({ files: [file] });
  uploader.fireUploadComplete({ file, success: false });
  const open = (order: number, url: string) => {
    collection.bindElement(`/orders/${order}`).setUploadUrl(url);
    collection.getBinding("items")?.refresh(true);
    return namesIn(collection);
  };
  // An app changes the element and the URL one after the other. While just one of them differs the
  // failed file stays in view; once both do, it is hidden and is not sent either.
  expect([open(1, "/files/0"), open(0, "/files/1")]).toEqual([["new.txt"], ["new.txt"]]);
  expect(open(1, "/files/1")).toEqual([]);
  collection.upload();
  // The one entry is the automatic upload at the beginning; the upload call under the other record
  // has added none.
  expect(sent).toEqual(["new.txt"]);
  expect(open(0, "/files/0")).toEqual(["new.txt"]);
});

test("files that have arrived stay in the list until the app lists them, and those that failed are sent again at once", () => {
  const { collection, model, sent, uploader } = ordersWith({ multiple: true });
  // All three files have the same name, so they have to be followed as File objects and not by
  // name.
  const photos = [1, 2, 3].map(() => new File([], "image.jpg"));
  const end = (index: number, success: boolean) => {
    uploader.fireUploadComplete({ file: photos[index], success });
    return namesIn(collection).length;
  };
  uploader.fireChange({ files: photos });
  // The list has a.txt and three photos. The one that has arrived stays as a row, because the
  // model does not contain it yet and it would otherwise disappear for a while.
  expect([namesIn(collection).length, end(0, true)]).toEqual([4, 4]);
  model.setProperty("/orders/0/files", [{ name: "a.txt" }, { name: "image.jpg" }]);
  // The app now lists one image.jpg, which takes the place of the arrived photo: two files of the
  // app and two still on their way make four again.
  expect([namesIn(collection).length, end(1, false), end(2, false)]).toEqual([4, 4, 4]);
  const retry = collection._oList.getHeaderToolbar()?.getContent().at(-1) as Button;
  expect(retry.getText()).toBe("Try again (2)");
  retry.firePress();
  // Three uploads at first and two repeated ones make five. With nothing left to repeat, the
  // button hides.
  expect([sent.length, end(1, true), end(2, true), retry.getVisible()]).toEqual([5, 4, 4, false]);
  // The service has given one of them another name.
  model.setProperty("/orders/0/files", [
    { name: "a.txt" },
    { name: "image.jpg" },
    { name: "image.jpg" },
    { name: "2.jpg" },
  ]);
  // The two arrived photos give way to two new entries of the app, though one is now called 2.jpg.
  // Matching by name alone would leave a fifth row.
  expect(namesIn(collection)).toHaveLength(4);
});

test("where uploads wait, the deletion of the app's own file is told to the app", () => {
  const { collection, uploader } = ordersWith({ instantUpload: false });
  uploader.fireChange({ files: [new File([], "new.txt")] });
  const deleted: string[] = [];
  collection.attachFileDeleted((event) => deleted.push(event.getParameter("documentId")));
  vi.spyOn(MessageBox, "show").mockImplementation((...args) => (args[1] as MessageBoxOptions).onClose?.("OK"));
  draw();
  // Both rows are deleted, but just the app's file has an id to report. The waiting new.txt is
  // dropped without an event, as the app has not heard of it.
  for (const item of collection.getItems()) collection._handleDelete({} as VekEvent, item);
  expect([deleted, namesIn(collection)]).toEqual([["1"], []]);
});

test("a question about a file is not answered for another record's file of the same id", async () => {
  const { collection } = ordersWith({});
  const deleted = vi.fn();
  collection.attachFileDeleted(deleted);
  await userEvent.click(nodeOf(collection.getItems()[0], "deleteButton"));
  // The order changes while the question is open. The file now shown also has the id "1", so the
  // OK that follows must not be applied to b.txt.
  collection.bindElement("/orders/1");
  draw();
  await userEvent.click(nodeOf((ElementRegistry.byId("messageBoxDeleteFile") as Dialog).getButtons()[0]));
  await expect.poll(() => ElementRegistry.byId("messageBoxDeleteFile")).toBeFalsy();
  expect([deleted.mock.calls.length, namesIn(collection)]).toEqual([0, ["b.txt"]]);
});
