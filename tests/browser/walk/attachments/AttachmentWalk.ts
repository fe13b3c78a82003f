import MessageBox from "vek/m/MessageBox";
import UploadCollection from "vek/m/UploadCollection";
import UploadCollectionItem from "vek/m/UploadCollectionItem";
import JSONModel from "vek/ui/model/json/JSONModel";
import clock from "../clock";
import Network from "../Network";
import tellStory from "../tellStory";
import user from "../user";
import type { Step } from "./steps";

/** Long enough for a dialog, and for what follows from it. */
const MOMENT = 400;
const ROOT = "/attachments/";

/** A file that the user has chosen, as long as only the page has it. */
interface Chosen {
  order: number;
  isSent: boolean;
  hasFailed?: boolean;
  replaces?: string;
}

/** A user who steps through orders and attaches files to them, the app, and a slow line. */
export default class AttachmentWalk {
  private readonly network = new Network(ROOT);
  private readonly chosen = new Map<string, Chosen>();
  /** What the server has of each order. */
  private readonly stored = [["old 0.txt"], ["old 1.txt", "older 1.txt"], []];
  /** An order has no files until they have been read. */
  private readonly model = new JSONModel({ orders: [{ key: 0 }, { key: 1 }, { key: 2 }] });
  private readonly collection: UploadCollection;
  private readonly host = document.body.appendChild(document.createElement("div"));
  readonly story: string[] = [];
  private readonly faults: string[] = [];
  /** What has failed out of sight, until the user is told. */
  private readonly untold = new Set<string>();
  private readonly tellUser = MessageBox.error;
  private order = 0;
  private count = 0;

  /** Takes the steps until a file is lost or goes astray. @returns The story that led there. */
  static take(isInstant: boolean, steps: Step[]): Promise<string | undefined> {
    return tellStory(() => new AttachmentWalk(isInstant), steps);
  }

  private constructor(private readonly isInstant: boolean) {
    const template = new UploadCollectionItem({ fileName: "{name}", documentId: "{id}" });
    const items = { path: "files", template, templateShareable: false };
    this.collection = new UploadCollection({ items, instantUpload: isInstant, uploadUrl: `${ROOT}files` });
    this.collection.setModel(this.model).bindElement("/orders/0").placeAt(this.host);
    this.collection.attachUploadComplete((event) => {
      const { success, item, replacedItem, fileName } = event.getParameters();
      this.hearsOfEnd(fileName, success, item.getBindingContext()?.getProperty("key"), replacedItem?.getFileName());
    });
    this.collection.attachUploadTerminated((event) => this.chosen.delete(event.getParameter("fileName")));
    this.collection.attachFileDeleted((event) => this.store(this.order, [], event.getParameter("item").getFileName()));
    MessageBox.error = (message) => {
      for (const line of String(message).split("\n")) this.untold.delete(line);
    };
    this.network.connect({ handle: () => ({ status: 201 }) }, { onCarriedOut: () => () => {}, onFailed() {} });
    this.network.slowDown();
  }

  async run(steps: Step[]): Promise<string | undefined> {
    await clock.pass(MOMENT);
    const end = [0, 1, 2].flatMap((order): Step[] => [{ do: "open", order }, { do: "read" }]);
    for (const step of [...steps, ...end]) {
      try {
        const told = await this.carryOut(step);
        if (!told) continue;
        this.story.push(told + (step.isHasty ? ", and at once:" : ""));
        await clock.pass(step.isHasty ? 1 : MOMENT);
        if (!step.isHasty) this.look();
      } catch (error) {
        this.faults.push((error as Error).stack ?? String(error));
      }
      if (this.faults.length) return this.faults[0];
    }
    return undefined;
  }

  private async carryOut(step: Step): Promise<string | undefined> {
    const { collection, network, order } = this;
    switch (step.do) {
      case "open":
        return this.open(step.order);
      case "read":
        this.list(order);
        return `the files of order ${order} are read`;
      case "choose":
        return this.choose();
      case "choose a new version": {
        const replaced = collection.getItems().find((item) => item.getDocumentId() && collection._oFileRows.of(item));
        if (!replaced) return undefined;
        this.openChooser(replaced);
        return this.choose(replaced.getFileName());
      }
      case "take a photo": {
        this.openChooser();
        const opened = this.open(step.next);
        const taken = this.choose();
        if (order === step.next) return taken;
        const file = [...this.chosen.values()].at(-1);
        Object.assign(file ?? {}, { order, isSent: false, hasFailed: true });
        this.untold.add(`${order}: new ${this.count}.txt`);
        return `${opened}, while "new ${this.count}.txt" is taken for order ${order}`;
      }
      case "upload":
        collection.upload();
        for (const file of this.chosen.values())
          if (file.order === order) Object.assign(file, { isSent: true, hasFailed: false });
        return `"Upload" is pressed`;
      case "answer":
        if (!network.isBusy) return undefined;
        network.deliver(step.which);
        return `the ${step.which} upload ends`;
      case "fail":
        network.failNext("is refused");
        return "the next upload is to fail";
      case "remove":
        return this.remove(step.row);
    }
  }

  private open(order: number): string {
    this.order = order;
    this.collection.bindElement(`/orders/${order}`);
    return `order ${order} is opened`;
  }

  private openChooser(toReplace?: UploadCollectionItem): void {
    // The browser would open its own.
    this.collection._oUploads.uploader
      ?._getFileInput()
      ?.addEventListener("click", (event) => event.preventDefault(), { once: true });
    this.collection.openFileDialog(toReplace);
  }

  private choose(replaces?: string): string {
    const { order } = this;
    const name = `new ${++this.count}.txt`;
    this.chosen.set(name, { order, replaces, isSent: this.isInstant });
    this.collection._oUploads.uploader?.fireChange({ files: [new File([], name)] });
    return `"${name}" is chosen for order ${order}${replaces ? `, in place of "${replaces}"` : ""}`;
  }

  private async remove(row: number): Promise<string | undefined> {
    const shown = this.shownRows[row];
    const name = shown && nameIn(shown);
    // Of the others, the app hears only with instant uploads.
    if (!name || !(this.isInstant || this.chosen.has(name))) return undefined;
    const button = shown.querySelector("[id$=-deleteButton], [id$=-terminateButton]");
    if (!button) return undefined;
    user.click(button);
    await clock.pass(MOMENT);
    const [ok] = document.querySelectorAll("[role=dialog] footer button, [role=alertdialog] footer button");
    // A double click asks nothing.
    if (!ok) return undefined;
    if (!this.isInstant || this.chosen.get(name)?.hasFailed) this.chosen.delete(name);
    user.click(ok);
    return `"${name}" is removed`;
  }

  /** The app adds what has arrived to the order that the event names. */
  private hearsOfEnd(name: string, hasArrived: boolean, order: number, replaced?: string): void {
    const file = this.chosen.get(name);
    if (!file) return void this.faults.push(`"${name}" has been sent, although the user has removed it`);
    if (order !== file.order) this.faults.push(`"${name}" is said to be order ${order}'s`);
    if (replaced !== file.replaces) this.faults.push(`"${name}" is said to replace "${replaced}"`);
    if (hasArrived) this.chosen.delete(name);
    else Object.assign(file, { isSent: false, hasFailed: true });
    if (!hasArrived && order !== this.order) this.untold.add(`${order}: ${name}`);
    if (hasArrived) this.store(order, [name], replaced);
  }

  private store(order: number, added: string[], removed?: string): void {
    this.stored[order] = [...this.stored[order].filter((name) => name !== removed), ...added];
    if (this.filesOf(order)) this.list(order);
  }

  private list(order: number): void {
    // Ids are an order's own, as the numbers of its attachments.
    const files = this.stored[order].map((name, index) => ({ name, id: name.replace(/old \d/, `${index}`) }));
    this.model.setProperty(`/orders/${order}/files`, files);
  }

  private filesOf(order: number): { name: string }[] | undefined {
    return this.model.getProperty(`/orders/${order}/files`);
  }

  private get shownRows(): Element[] {
    return [...this.host.querySelectorAll(".vekMUCItem")];
  }

  private look(): void {
    const { order } = this;
    const own = [...this.chosen].filter(([, file]) => file.order === order);
    const replaced = own.map(([, file]) => !file.hasFailed && file.replaces);
    const listed = (this.filesOf(order) ?? []).map(({ name }) => name).filter((name) => !replaced.includes(name));
    const expected = [...own.map(([name]) => name), ...listed];
    const shown = this.shownRows.map(nameIn);
    // Until the files are read, one that has just arrived may stay.
    const isKnown = (name: string) => expected.includes(name) || (!listed.length && this.stored[order].includes(name));
    for (const name of expected) if (!shown.includes(name)) this.faults.push(`"${name}" is missing in order ${order}`);
    for (const [index, name] of shown.entries()) {
      if (!isKnown(name)) this.faults.push(`"${name}" is listed in order ${order}`);
      if (shown.indexOf(name) !== index) this.faults.push(`"${name}" is listed twice`);
    }
    for (const [name, { hasFailed }] of own) {
      const row = this.shownRows.find((one) => nameIn(one) === name);
      if (row && Boolean(hasFailed) !== row.textContent?.includes("Not saved"))
        this.faults.push(`"${name}" does${hasFailed ? " not" : ""} look as if it had failed`);
    }
    for (const name of this.untold) this.faults.push(`nobody has told the user of "${name}"`);
    const count = this.host.querySelector(".vekMTitle")?.textContent;
    if (!count?.includes(`(${shown.length})`)) this.faults.push(`${shown.length} files are "${count}"`);
  }

  async end(): Promise<void> {
    MessageBox.error = this.tellUser;
    this.collection.destroy();
    vek.ui.getCore().getUIArea(this.host)?.destroy();
    this.host.remove();
    this.model.destroy();
    await clock.pass(1000);
    this.network.close();
  }
}

const nameIn = (row: Element) => row.querySelector(".vekMUCFileName")?.textContent ?? "";
