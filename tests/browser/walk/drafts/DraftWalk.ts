/*
 * Plays drawn steps against a draft application whose service runs in the page, and compares what
 * the page holds and says with what the service has stored. `run()` carries out one step at a time
 * and lets the clock pass; `enters()` records the texts that the fields hand over, and `follow()`
 * watches the promises that come of the steps. The checks put what they find into `faults`, of
 * which the first ends the walk. Message functions are replaced for as long as a walk lives, so
 * one walk has to reach `end()` before the next is made.
 */
import Input from "vek/m/Input";
import MessageToast from "vek/m/MessageToast";
import VBox from "vek/m/VBox";
import ApplicationController from "vek/ui/generic/app/ApplicationController";
import MessageUtil from "vek/ui/generic/app/util/MessageUtil";
import type Context from "vek/ui/model/Context";
import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import annotations from "../../../../server/odata/services/drafts/annotations.xml?raw";
import metadata from "../../../../server/odata/services/drafts/metadata.xml?raw";
import { V2Service } from "../../../../server/odata/V2Service.js";
import clock from "../clock";
import Network from "../Network";
import tellStory from "../tellStory";
import user from "../user";
import RefusingOrders from "./RefusingOrders";
import type { Step } from "./steps";

const ROOT = "/many-orders/";
/** Long enough for what was asked for, and for all that waits behind it. */
const MOMENT = 2000;
/**
 * The keys are property names and also the names of the inputs, by which `show()` and `type()`
 * tell them apart.
 */
const FIELDS = { Title: "Title", Note: "Note", Quantity: "Items" } as const;

type FieldName = keyof typeof FIELDS;

/**
 * Has to agree with what `RefusingOrders.update()` refuses: `type()` writes bad entries as "bad
 * 12" or 666.
 */
const isBad = (text: string) => /^(bad|666)/.test(text);

/** A user who works at many orders at once: edits some, approves and deletes others, while the service refuses here and there. */
export default class DraftWalk {
  private latency = 3;
  /**
   * The latency is asked for through a function, so that `run()` can change it from step to step.
   */
  private readonly network = new Network(ROOT, () => this.latency);
  private readonly service = new RefusingOrders(ROOT, metadata);
  private readonly model: ODataModel;
  private readonly application: ApplicationController;
  private readonly form: VBox;
  private readonly host = document.body.appendChild(document.createElement("div"));
  /**
   * Taken before the constructor replaces both, so that `end()` can put them back.
   */
  private readonly former = { show: MessageToast.show, handle: MessageUtil.handleTransientMessages };
  /** What the page has said. */
  private readonly told: string[] = [];
  /** The numbers of the refusals that have reached the page. */
  private readonly arrived = new Set<number>();
  /** What the user has entered for each order since it was saved last. */
  /** The orders whose draft the page shows. */
  private readonly edited = new Set<string>();
  /**
   * Holds the last text of each field, by order. `noteEnd()` drops an order's texts once its draft
   * is saved or discarded, or the order is gone.
   */
  private readonly entries = new Map<string, Map<FieldName, string>>();
  /** By order: how many texts had been typed when its draft was discarded. The answer may have been lost. */
  private readonly givenUp = new Map<string, number>();
  readonly story: string[] = [];
  private readonly faults: string[] = [];
  private order = 0;
  /**
   * Goes up with each text typed, over all orders, which makes good texts unique and lets the
   * checks trace them.
   */
  private count = 0;
  /**
   * Once set, it stays so for the rest of the walk, since a lost answer can still show its effects
   * many steps later.
   */
  private hasFailed = false;
  /** What the user has pressed for, and has yet to hear of. */
  private waiting = 0;

  /** @returns The story, if it ends in a fault. */
  static take(steps: Step[]): Promise<string | undefined> {
    return tellStory(() => new DraftWalk(), steps);
  }

  private constructor() {
    const documents: Record<string, string> = { "metadata.xml": metadata, "annotations.xml": annotations };
    const service = new V2Service(this.service, (name: string) => documents[name]);
    let answer = "";
    const handle = (request: Parameters<typeof service.handle>[0]) => {
      const given = service.handle(request);
      answer = given.body ?? "";
      return given;
    };
    this.network.connect(
      { handle },
      {
        onCarriedOut: () => {
          // The numbers are read at once, as the next request overwrites `answer`. They count as
          // arrived only when the returned function is called.
          const numbers = [...answer.matchAll(/Refusal (\d+)/g)].map(([, number]) => Number(number));
          return () => {
            for (const number of numbers) this.arrived.add(number);
          };
        },
        onFailed() {},
      },
    );
    MessageToast.show = (text) => void this.told.push(text);
    MessageUtil.handleTransientMessages = () => {
      // The texts have to be copied before the messages are removed, or `look()` would miss the
      // refusals told this way.
      this.told.push(...this.messages.filter(({ persistent }) => persistent).map(({ message }) => String(message)));
      MessageUtil.removeTransientMessages();
    };
    this.model = new ODataModel(ROOT, { annotationURI: `${ROOT}annotations`, defaultBindingMode: "TwoWay" });
    this.application = new ApplicationController(this.model);
    const fields = Object.keys(FIELDS).map((name) => new Input({ value: this.bindingOf(name as FieldName), name }));
    for (const field of fields) field.attachChange(() => this.enters(field));
    this.form = new VBox({ items: fields }).setModel(this.model).placeAt(this.host);
  }

  private bindingOf(name: FieldName) {
    // The type turns the text into a number, and it is the number 666 that the service refuses as
    // a quantity.
    return name === "Quantity" ? { path: name, type: "vek.ui.model.odata.type.Int32" } : { path: name };
  }

  private get messages() {
    return vek.ui.getCore().getMessageManager().aMessages;
  }

  /**
   * Steps name an order by its place in this list.
   */
  private get ids(): string[] {
    return ["PO-20391", "PO-20417", "PO-20452", "PO-20466", "PO-20470"];
  }

  /**
   * Finds only what the model has loaded, which is why `run()` reads all orders and waits before
   * the first step.
   */
  private contextOf(id: string, isActive: boolean): Context | undefined {
    const context = this.model.getContext(`/Orders(OrderID='${id}',IsActiveEntity=${isActive})`);
    return context.getObject() ? context : undefined;
  }

  private get draft(): Context | undefined {
    const id = this.ids[this.order];
    return this.edited.has(id) ? this.contextOf(id, false) : undefined;
  }

  async run(steps: Step[]): Promise<string | undefined> {
    this.read();
    await clock.pass(MOMENT);
    for (const step of steps) {
      // A lock is set at the service and needs no page, so it is the one step that goes through
      // while the page is covered.
      if (this.isCovered && step.do !== "is locked") continue;
      this.latency = step.latency;
      const told = this.carryOut(step);
      // A step that finds nothing to do adds nothing to the story and takes no time.
      if (!told) continue;
      if (step.latency > 3) this.story.push(`answers take ${step.latency} ms`);
      const failure = step.failure ? `, while a request ${step.failure}` : "";
      this.story.push(told + failure + (step.isHasty ? ", and at once:" : ""));
      // After 5 ms, slower answers are still on their way. The checks therefore wait for the next
      // step that isn't hasty.
      await clock.pass(step.isHasty ? 5 : MOMENT);
      if (!step.isHasty) this.look();
      if (!step.isHasty) this.checkMarks();
      if (!step.isHasty) this.checkSent();
      if (this.faults.length) break;
    }
    this.network.failNext();
    this.latency = 3;
    // Gives whatever still waits or is tried again a long time to finish before the search for
    // lost entries.
    await clock.pass(100_000);
    if (!this.faults.length) this.look();
    if (!this.faults.length) this.findLost();
    return this.faults[0];
  }

  /** Whether presses and keys reach nothing. */
  private get isCovered(): boolean {
    // A listener that holds presses back calls `preventDefault()`, which makes `dispatchEvent`
    // return false. This works only because the event is cancelable.
    const press = new PointerEvent("pointerdown", { bubbles: true, cancelable: true });
    return document.body.ariaBusy === "true" || !document.body.dispatchEvent(press);
  }

  private read(): void {
    for (const id of this.ids) {
      for (const active of [true, false]) {
        this.model.read(`/Orders(OrderID='${id}',IsActiveEntity=${active})`, { urlParameters: { $expand: "Items" } });
      }
    }
  }

  private carryOut(step: Step): string | undefined {
    const id = this.ids[this.order];
    // Leaving a field makes it hand over its text, so that `enters()` can record it before the
    // step goes on. Only a change to another order skips this: there, `show()` gives the fields a
    // new context while one may still hold a hasty text.
    if (step.do !== "opens" || step.order === this.order) user.leave();
    if (step.failure) this.network.failNext(step.failure);
    this.hasFailed ||= Boolean(step.failure);
    const drafts = this.application.getTransactionController().getDraftController();
    switch (step.do) {
      case "opens":
        this.order = step.order;
        this.show();
        return `${this.ids[step.order]} is opened`;
      case "edits":
        return this.edit();
      case "types":
        return this.type(step.field, step);
      case "saves": {
        const { draft } = this;
        if (!draft) return undefined;
        // It takes along what is still being typed.
        const saved = drafts.activateDraftEntity(draft);
        // A copy, because texts typed after the press don't belong to this save, and because
        // `noteEnd()` drops the original before `checkSaved()` compares.
        const entries = new Map(this.entries.get(id));
        this.follow([id], saved, () => this.checkSaved(id, entries));
        return `${id} is saved`;
      }
      case "discards": {
        const { draft } = this;
        if (!draft) return undefined;
        this.givenUp.set(id, this.count);
        this.follow([id], this.application.getTransactionController().deleteEntity(draft), () => {
          this.noteEnd(id);
        });
        return `the draft of ${id} is discarded`;
      }
      case "approves":
      case "deletes":
        return this.process(step.do, step.orders);
      case "is locked": {
        const { locked } = this.service;
        // `delete()` returns true if the order was locked, so this frees a locked order, and a
        // free one gets locked on the next line.
        const locks = !locked.delete(this.ids[step.order]);
        if (locks) locked.add(this.ids[step.order]);
        return `${this.ids[step.order]} is ${locks ? "locked" : "free again"}`;
      }
    }
  }

  private edit(): string | undefined {
    const id = this.ids[this.order];
    const order = this.contextOf(id, true);
    if (!order || this.draft) return undefined;
    // The order counts as edited only after success; until then `draft` is undefined and the
    // fields stay disabled.
    this.follow([id], this.application.getTransactionController().editEntity(order, false), () => {
      this.edited.add(id);
      this.show();
    });
    return `${id} is edited`;
  }

  private show(): void {
    const { draft } = this;
    // The model gives the items as a list of keys, of which the first leads to the entity that
    // holds the quantity.
    const items: string[] = draft?.getProperty("Items") ?? [];
    for (const field of this.form.getItems() as Input[]) {
      const isOfItem = field.getName() === "Quantity";
      // Without a draft, the context is null. Without items, the quantity falls back to the
      // draft's context but is disabled below.
      field.setBindingContext((isOfItem && items[0] ? this.model.getContext(`/${items[0]}`) : draft) ?? null);
      field.setEnabled(Boolean(draft) && (!isOfItem || items.length > 0));
    }
    // Renders at once, because `type()` goes on to use the input's element without waiting.
    vek.ui.getCore().applyChanges();
  }

  private type(
    name: FieldName,
    { isBad, isHasty, hasEffect }: Pick<Step & { do: "types" }, "isBad" | "isHasty" | "hasEffect">,
  ): string | undefined {
    // Typing into an order without a draft turns into editing it, and the text is not typed.
    if (!this.draft) return this.edit();
    this.show();
    const field = (this.form.getItems() as Input[]).find((one) => one.getName() === name);
    const node = field?.getFocusDomRef() as HTMLInputElement | undefined;
    if (!field?.getEnabled() || !node) return undefined;
    const number = ++this.count;
    // With the count at 12, this gives "good 12" or "bad 12", and for a quantity 12 or 666.
    const text = name === "Quantity" ? String(isBad ? 666 : number) : `${isBad ? "bad" : "good"} ${number}`;
    user.replace(node, text);
    // Whoever is in a hurry is still in the field when the next order opens.
    if (!isHasty) user.leave();
    if (hasEffect) this.follow([this.ids[this.order]], this.application.executeSideEffects(this.draft, ["SupplierID"]));
    return `"${text}" is entered as ${name} of ${this.ids[this.order]}${hasEffect ? ", which has it prepared" : ""}`;
  }

  private enters(field: Input): void {
    // From `/Orders(OrderID='PO-20417',IsActiveEntity=false)` this takes PO-20417. The ID comes
    // from the field's context and not from `this.order`, as the text may belong to an order that
    // was open before.
    const [, id] = /OrderID='([^']+)'/.exec(field.getBindingContext()?.getPath() ?? "") ?? [];
    // Where an answer was lost, the draft may have gone from under the user's hands.
    if (!id || (this.hasFailed && !this.contextOf(id, false))) return;
    // What was typed before has been given up, also if its field only hands it over now.
    if (this.givenUp.get(id) !== this.count) {
      // If 7 texts had been typed at the discard, a change is ignored while the count is 7. At 8,
      // `delete()` returns true and a new map replaces the old texts; after that it returns false
      // and entries add up again.
      const isNew = this.givenUp.delete(id);
      const entries = (!isNew && this.entries.get(id)) || new Map<FieldName, string>();
      this.entries.set(id, entries.set(field.getName() as FieldName, field.getValue()));
    }
    const binding = field.getBinding("value");
    const saved = this.application.propertyChanged("Orders", "", binding as never, { getInnerControls: () => [] });
    this.follow([id], saved);
  }

  private process(does: "approves" | "deletes", places: number[]): string | undefined {
    const ids = places.map((place) => this.ids[place]).filter((id) => this.contextOf(id, true));
    const contexts = ids.flatMap((id) => this.contextOf(id, true) ?? []);
    if (!contexts.length) return undefined;
    const work =
      does === "approves"
        ? this.application.invokeActions("/Approve", contexts)
        : this.application.getTransactionController().deleteEntities(contexts);
    // A draft goes with its order.
    const isGone = (id: string) => !this.service.sets.Orders.some((one: { OrderID: string }) => one.OrderID === id);
    this.follow(ids, work, () => ids.filter(isGone).forEach((id) => void this.noteEnd(id)));
    return `${ids.join(", ")} ${ids.length > 1 ? "are" : "is"} ${does === "approves" ? "approved" : "deleted"}`;
  }

  /** Nothing that was asked for is given up for the sake of another order. */
  private follow(ids: string[], work: Promise<unknown>, onSuccess?: () => void): void {
    const hasPressed = Boolean(onSuccess);
    // Only work with an `onSuccess` counts as pressed for. Sent entries and side effects run in
    // the background, and `look()` demands no busy sign for them.
    if (hasPressed) this.waiting++;
    const end = () => hasPressed && this.waiting--;
    // Registered first, so that `waiting` has gone down before `onSuccess` runs.
    work.then(end, end);
    work.then(onSuccess, (error) => {
      // A rejection may bring one error or a list, and each may be wrapped in an object with an
      // `error` of its own.
      const errors = [error].flat().map((one) => one?.error ?? one);
      const isHeldUp = errors.some((one) => one?.message === "Queue cancellation");
      // A cancelled request is a fault only if no failure was ordered and no refusal of its own
      // orders has arrived. If PO-20391 is refused and work on PO-20417 alone is cancelled with
      // it, that is one.
      if (isHeldUp && !this.hasFailed && !ids.some((id) => this.hasRefused(id)))
        this.faults.push(`${ids.join(", ")} is given up, though nothing of it was refused`);
    });
  }

  private hasRefused(id: string): boolean {
    return [...this.arrived].some((number) => this.service.refused[number] === id);
  }

  private noteEnd(id: string): void {
    this.entries.delete(id);
    this.edited.delete(id);
    // If the order is the open one, this disables its fields, as it no longer counts as edited.
    this.show();
  }

  private checkSaved(id: string, entries: Map<FieldName, string>): void {
    this.noteEnd(id);
    const [order, item] = ["Orders", "Items"].map((set) =>
      this.service.sets[set].find((one: Record<string, unknown>) => one.OrderID === id && one.IsActiveEntity),
    );
    for (const [name, text] of entries) {
      const stored = String((name === "Quantity" ? item : order)?.[name]);
      // Both sides are compared as strings, so a stored 12 matches "12". Bad texts count too: a
      // save that succeeds without them is a fault.
      if (stored !== text) this.faults.push(`${id} is saved with "${stored}" as ${name}, though "${text}" was entered`);
    }
  }

  /** Each refusal that has come is told once, with its order, as soon as it is known which entry it is about. */
  private look(): void {
    if (this.waiting && !this.isCovered) this.faults.push("nothing shows that something waits for its answer");
    for (const number of this.arrived) {
      // The word boundary keeps "Refusal 1" from being found in "Refusal 12".
      const texts = this.told.filter((text) => new RegExp(`Refusal ${number}\\b`).test(text));
      const id = this.service.refused[number];
      // While requests are pending, a refusal may still be untold, but one told twice is a fault
      // at any time.
      if (!texts.length && this.model.aPendingRequestHandles.length) continue;
      if (texts.length !== 1)
        this.faults.push(`refusal ${number}, of ${id}, is told ${texts.length} times: ${texts.join("; ")}`);
      else if (!texts[0].includes(id)) this.faults.push(`"${texts[0]}" doesn't say that it is about ${id}`);
    }
  }

  /** What the service refuses is marked as long as its field shows it. It looks at the order first, then at the items. */
  private checkMarks(): void {
    if (this.hasFailed || this.waiting || this.model.aPendingRequestHandles.length || !this.draft) return;
    const isRefused = (field: Input) => field.getEnabled() && isBad(field.getValue());
    const refused = (this.form.getItems() as Input[]).filter(isRefused);
    const ofOrder = refused.filter((field) => field.getName() !== "Quantity");
    // With "bad 3" as title and 666 as quantity, only the title has to be marked; the quantity's
    // turn comes once the order's own fields are good.
    for (const field of ofOrder.length ? ofOrder : refused) {
      if (field.getValueState() !== "Error")
        this.faults.push(`"${field.getValue()}" stands unmarked in ${this.ids[this.order]}, though it was refused`);
    }
  }

  /** Whatever page the user has gone on to: in the draft it is safe, unless the service refuses it. */
  private checkSent(): void {
    if (this.hasFailed || this.waiting || this.model.aPendingRequestHandles.length) return;
    for (const [id, entries] of this.entries) {
      // Takes in active orders, drafts and the items of both. If nothing is left, the order has
      // been deleted and its entries no longer matter.
      const held = [...this.service.sets.Orders, ...this.service.sets.Items].filter(({ OrderID }) => OrderID === id);
      if (!held.length) continue;
      for (const [name, text] of entries)
        if (!isBad(text) && !held.some((one) => String(one[name]) === text))
          this.faults.push(`"${text}", the ${name} of ${id}, still waits to be sent`);
    }
  }

  /** What was entered last and not saved is in the draft, or waits to be sent. Where an answer was lost, so may be the draft. */
  private findLost(): void {
    for (const [id, entries] of this.entries) {
      // Who deletes an order gives up what has been entered for it.
      if (!this.service.sets.Orders.some(({ OrderID }: { OrderID: string }) => OrderID === id)) continue;
      // After a failure it is open whether the discard was carried out, so its texts prove
      // nothing.
      if (this.hasFailed && this.givenUp.has(id)) continue;
      for (const [name, text] of entries) {
        const isStored = [...this.service.sets.Orders, ...this.service.sets.Items].some(
          (one) => one.OrderID === id && String(one[name]) === text,
        );
        // A refused text is never stored, so it has to remain among the model's unsent changes.
        // After a failure, it is also enough that a message has named it.
        const isPending = Object.values(this.model.mChangedEntities).some((change) => String(change[name]) === text);
        const isTold = this.hasFailed && this.told.some((one) => one.includes(text));
        if (!isStored && !isPending && !isTold) this.faults.push(`"${text}", the ${name} of ${id}, is lost`);
      }
    }
  }

  async end(): Promise<void> {
    await clock.pass(MOMENT);
    this.application.destroy();
    this.form.destroy();
    vek.ui.getCore().getUIArea(this.host)?.destroy();
    this.host.remove();
    this.model.destroy();
    // Work that the teardown sets off gets time to end before the network closes.
    await clock.pass(MOMENT);
    this.network.close();
    Object.assign(MessageToast, { show: this.former.show });
    Object.assign(MessageUtil, { handleTransientMessages: this.former.handle });
    vek.ui.getCore().getMessageManager().removeAllMessages();
  }
}
