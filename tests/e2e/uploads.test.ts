import type UploadCollection from "vek/m/UploadCollection";
import type UploadCollectionItem from "vek/m/UploadCollectionItem";
import type sentChanges from "vek/ui/model/sentChanges";
import { expect, test } from "vitest";
import { Buffer, otherServer } from "../http.js";
import { frameworkPage } from "./frameworkPage";

interface Post {
  headers: Record<string, string>;
  body: string;
  isBrokenOff: boolean;
  answer(status: number, page?: string): void;
}

/** A page with one control, whose uploads go to a server that answers when the test tells it to. */
async function uploading(className: string, settings: object) {
  const posts: Post[] = [];
  const uploadUrl = await otherServer(async (request, response) => {
    response.setHeader("Access-Control-Allow-Origin", "*").setHeader("Access-Control-Allow-Headers", "*");
    if (request.method === "OPTIONS") return response.end();
    const answer = (status: number, page?: string) =>
      response.writeHead(status, page ? { "Content-Type": "text/html" } : {}).end(page ?? "stored");
    const post = { headers: request.headers, body: "", isBrokenOff: false, answer };
    response.on("close", () => (post.isBrokenOff = !response.writableEnded));
    for await (const chunk of request) post.body += chunk;
    posts.push(post);
  });
  const { page } = await frameworkPage({
    attributes: 'data-vek-ui-libs="vek.m"',
    files: { "index.html": "<div id=host></div>" },
  });
  page.on("pageerror", (error) => expect.soft(error).toBeUndefined());
  // A page that the test has supplied does not count as one of this machine.
  await page.context().grantPermissions(["local-network-access"]);
  const notes: string[] = [];
  await page.exposeFunction("report", (text: string) => notes.push(text));
  const control = await page.evaluateHandle(
    ([name, given]) => {
      const made = new (vek.ui.requireSync(name as string) as typeof UploadCollection)(given as object);
      for (const event of ["uploadComplete", "uploadTerminated", "typeMismatch", "fileSizeExceed", "fileDeleted"]) {
        made.attachEvent(event, (fired) => {
          const { fileName, status, documentId } = fired.getParameters();
          (window as unknown as { report(text: string): void }).report(
            [event, fileName ?? documentId, status].join(" ").trim(),
          );
        });
      }
      return made.placeAt("host");
    },
    [className, { uploadUrl, ...settings }],
  );
  const choose = async (names: string[], open = () => page.locator(".vekUiFup button:visible").click()) => {
    const [chooser] = await Promise.all([page.waitForEvent("filechooser"), open()]);
    await chooser.setFiles(names.map((name) => ({ name, mimeType: "text/plain", buffer: Buffer.from(`in ${name}`) })));
  };
  const postOf = async (name: string) => {
    await expect.poll(() => posts.some(({ body }) => body.includes(`in ${name}`))).toBe(true);
    return posts.splice(
      posts.findIndex(({ body }) => body.includes(`in ${name}`)),
      1,
    )[0];
  };
  const names = () => page.locator(".vekMUCFileName").allTextContents();
  const confirm = () => page.getByRole("button", { name: "OK" }).click();
  return { page, control, posts, notes, choose, postOf, names, confirm };
}

test("a file uploader checks the choice, and posts a form with its parameters", async () => {
  const { page, notes, choose, postOf } = await uploading("vek/ui/unified/FileUploader", {
    uploadOnChange: true,
    fileType: ["TXT"],
    maximumFileSize: 15 / 1024 / 1024,
    parameters: [{ name: "folder", value: "Q3" }],
    headerParameters: [{ name: "X-Token", value: "t1" }],
  });
  await choose(["run.exe"]);
  await choose(["far too much.txt"]);
  await choose(["größe.txt"]);
  const post = await postOf("größe.txt");
  expect(post.headers["x-token"]).toBe("t1");
  expect(post.body).toMatch(/name="folder"\s+Q3.*name="file"; filename="größe.txt"/s);
  post.answer(201);
  const expected = ["typeMismatch run.exe", "fileSizeExceed far too much.txt", "uploadComplete größe.txt 201"];
  await expect.poll(() => notes).toEqual(expected);
  const field = page.getByRole("textbox");
  expect([await field.inputValue(), await field.getAttribute("aria-invalid")]).toEqual(["größe.txt", null]);
  await choose(["lost.txt"]);
  (await postOf("lost.txt")).answer(500);
  await page.locator("input[aria-invalid=true]").waitFor();
});

test("an upload that a logon page answers has not arrived, and lets the user sign on", async () => {
  const { page, control, notes, choose, postOf, names } = await uploading("vek/m/UploadCollection", { multiple: true });
  await control.evaluate((collection) => {
    const Item = vek.ui.requireSync("vek/m/UploadCollectionItem") as typeof UploadCollectionItem;
    collection.attachUploadComplete((event) => {
      const { success, fileName } = event.getParameters();
      if (success) collection.addItem(new Item({ fileName }));
    });
    // Whoever can have the user sign on listens.
    const { report } = window as unknown as { report(text: string): void };
    addEventListener("vekServiceSilent", () => report("to sign on"));
  });
  const pages = {
    "a.txt": '<form method=post><input name=user><input name=key type="password"></form>',
    "b.txt":
      '<body onload="forms[0].submit()"><form method=post><input type="hidden" name="SAMLRequest" value="x"></form>',
    "c.txt": "<p>Thank you for the password list</p>",
  };
  await choose(Object.keys(pages));
  for (const [name, answer] of Object.entries(pages)) (await postOf(name)).answer(200, answer);
  await expect.poll(() => notes.length).toBe(5);
  expect(notes.filter((note) => note === "to sign on")).toHaveLength(2);
  await expect.poll(names).toEqual(["a.txt", "b.txt", "c.txt"]);
  expect(await page.getByText("Not saved").count()).toBe(2);
});

test("instant uploads are listed while they run, and each ends by itself", async () => {
  const { page, notes, choose, postOf, names, confirm } = await uploading("vek/m/UploadCollection", {
    multiple: true,
    headerParameters: [{ name: "X-Token", value: "t1" }],
  });
  await choose(["報告.txt", "stopped.txt", "refused.txt"]);
  const [good, stopped, refused] = [await postOf("報告"), await postOf("stopped"), await postOf("refused")];
  expect([good, stopped, refused].map(({ headers }) => headers["x-token"])).toEqual(["t1", "t1", "t1"]);
  await expect.poll(() => page.locator(".vekMUCProgress").first().textContent()).toBe("Uploading: 100 %");
  await page.locator("[id$=-terminateButton]").nth(1).click();
  await confirm();
  await expect.poll(() => [stopped.isBrokenOff, good.isBrokenOff]).toEqual([true, false]);
  refused.answer(500);
  await expect.poll(names).toEqual(["報告.txt", "refused.txt"]);
  good.answer(200);
  const expected = ["uploadTerminated stopped.txt", "uploadComplete refused.txt 500", "uploadComplete 報告.txt 200"];
  await expect.poll(() => notes).toEqual(expected);
});

test.each([
  [200, ["fileDeleted new"]],
  [500, []],
])("stopping an upload that has ended with %i never deletes an older file of that name", async (status, deleted) => {
  const settings = { items: [{ fileName: "a.txt", documentId: "old" }] };
  const { page, control, notes, choose, postOf, names, confirm } = await uploading("vek/m/UploadCollection", settings);
  await control.evaluate((collection) => {
    const Item = vek.ui.requireSync("vek/m/UploadCollectionItem") as typeof UploadCollectionItem;
    const list = () => collection.addItem(new Item({ fileName: "a.txt", documentId: "new" }));
    collection.attachUploadComplete((event) => event.getParameter("success") && list());
  });
  await choose(["a.txt"]);
  await page.locator("[id$=-terminateButton]").click();
  (await postOf("a.txt")).answer(status);
  await expect.poll(() => notes.length).toBe(1);
  await confirm();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  expect([notes.slice(1), await names()]).toEqual([deleted, ["a.txt"]]);
});

test("the user is told of an upload whose control ends, but not of one that he has stopped", async () => {
  const { control, choose, postOf } = await uploading("vek/m/UploadCollection", { multiple: true });
  await choose(["stopped.txt", "lost.txt"]);
  const [stopped, lost] = [await postOf("stopped.txt"), await postOf("lost.txt")];
  const told = await control.evaluate(async (collection) => {
    const { losses } = vek.ui.requireSync("vek/ui/model/sentChanges") as typeof sentChanges;
    const names: string[] = [];
    losses.attachEvent("loss", (event) => names.push(event.getParameter("entries")));
    collection._oUploads.abort(collection.aItems[0]);
    collection.destroy();
    await new Promise((resolve) => setTimeout(resolve, 100));
    return names;
  });
  expect(told).toEqual(["lost.txt"]);
  await expect.poll(() => [stopped.isBrokenOff, lost.isBrokenOff]).toEqual([true, true]);
});

test("a new version takes the place of its file until the upload has ended", async () => {
  const settings = { items: [{ fileName: "v1.txt" }] };
  const { page, control, choose, postOf, names } = await uploading("vek/m/UploadCollection", settings);
  await page.getByText("Attachments (1)").click();
  await choose(["v2.txt"], () =>
    control.evaluate((collection) => void collection.openFileDialog(collection.getItems()[0])),
  );
  await expect.poll(names).toEqual(["v2.txt"]);
  expect(await page.getByText("Attachments (1)").count()).toBe(1);
  (await postOf("v2.txt")).answer(500);
  await expect.poll(names).toEqual(["v2.txt", "v1.txt"]);
});

test("an instant upload that fails stays, marked, until it is sent again or taken out", async () => {
  const { page, control, posts, notes, choose, postOf, names, confirm } = await uploading("vek/m/UploadCollection", {
    multiple: true,
    items: [{ fileName: "old.txt", documentId: "1" }],
  });
  await choose(["a.txt", "b.txt"]);
  const marks = page.getByText("Not saved");
  for (const name of ["a.txt", "b.txt"]) (await postOf(name)).answer(413);
  await expect.poll(() => marks.count()).toBe(2);
  await page.locator("[id$=-deleteButton]").nth(1).click();
  await confirm();
  await expect.poll(names).toEqual(["a.txt", "old.txt"]);
  await page.getByRole("button", { name: "Try again" }).click();
  (await postOf("a.txt")).answer(500);
  // The former mark may still be there.
  await expect.poll(() => notes).toHaveLength(3);
  await expect.poll(() => marks.count()).toBe(1);
  // The user may also choose the same file once more.
  await control.evaluate((collection) => {
    const { uploader, files } = collection._oUploads;
    uploader?.fireChange({ files: files.failed.map((item) => item._oUpload?.file) });
  });
  const again = await postOf("a.txt");
  expect([await marks.count(), await names()]).toEqual([0, ["a.txt", "old.txt"]]);
  again.answer(201);
  await expect.poll(() => notes.slice(3)).toEqual(["uploadComplete a.txt 201"]);
  // Until the app lists it.
  expect(await names()).toEqual(["a.txt", "old.txt"]);
  expect(posts).toEqual([]);
});

test("waiting files are sent on demand, without the deleted ones, and again after a failure", async () => {
  const settings = { instantUpload: false, multiple: true, fileType: ["txt"] };
  const { page, control, posts, notes, choose, postOf, names, confirm } = await uploading(
    "vek/m/UploadCollection",
    settings,
  );
  await choose(["a.txt", "b.txt"]);
  await expect.poll(names).toEqual(["a.txt", "b.txt"]);
  await choose(["c.txt"]);
  await page.locator("[id$=-deleteButton]").nth(2).click();
  await confirm();
  await expect.poll(names).toEqual(["c.txt", "a.txt"]);
  expect(posts).toEqual([]);

  await control.evaluate((collection) => collection.upload());
  (await postOf("a.txt")).answer(200);
  (await postOf("c.txt")).answer(503);
  await expect.poll(() => notes.length).toBe(2);
  await control.evaluate((collection) => collection.upload());
  (await postOf("c.txt")).answer(200);
  await expect.poll(() => notes.length).toBe(3);
  const hiddenUploaders = control.evaluate(
    (collection) =>
      collection._oList
        .getHeaderToolbar()
        ?.getContent()
        .filter((child) => !child.getVisible()).length,
  );
  expect([posts, await hiddenUploaders, await page.locator(".vekUiFup").count()]).toEqual([[], 0, 1]);
});
