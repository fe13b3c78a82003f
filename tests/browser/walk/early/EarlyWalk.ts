// biome-ignore-all lint/suspicious/noExplicitAny: the models are used as applications use them.
import Button from "vek/m/Button";
import Input from "vek/m/Input";
import VBox from "vek/m/VBox";
import unfinished from "vek/ui/base/unfinished";
import { type BackendName, backends, ROOT } from "../backends";
import clock from "../clock";
import Network, { findUnrest, type Service } from "../Network";
import tellStory from "../tellStory";
import user from "../user";
import type { Step } from "./steps";

/** Long enough to read why a field is marked. */
const LONG_WAIT = 1500;
/** Long enough for an answer. */
const MOMENT = 30;

/** What the user has entered in a field of a record, and not discarded. */
interface Entry {
  text: string;
}

/**
 * Somebody who types into forms before their records have come. What he may trust in:
 * - a save replaces nothing that he could not have seen when he asked for it;
 * - what he is told is saved is saved, and in its own record;
 * - a field shows what he has entered there, or else what its record holds.
 */
export default class EarlyWalk {
  readonly story: string[];
  private readonly backend;
  private readonly model: any;
  private readonly network = new Network(ROOT);
  private readonly host = document.body.appendChild(document.createElement("div"));
  private readonly forms: any[];
  private readonly content: any;
  private readonly faults: string[] = [];
  private opened = "";
  private count = 0;
  /** By record and field, as are all below. */
  private readonly entries = new Map<string, Entry>();
  /** The texts that the service has had. */
  private readonly past = new Map<string, string[]>();
  private readonly typed = new Map<string, Set<string>>();
  /** The texts that he has read: in a field as he began to type there, in its mark, or in a message. */
  private readonly read = new Set<string>();
  /** Those that he had read when he asked for the last save. It may replace them. */
  private replaceable = new Set<string>();

  /** @param sendsAtOnce Whether edits wait for no save. What couldn't be stored then stays marked until it is entered again. */
  static take(name: BackendName, steps: Step[], sendsAtOnce = false): Promise<string | undefined> {
    return tellStory(() => new EarlyWalk(name, sendsAtOnce), steps);
  }

  private constructor(
    private readonly name: BackendName,
    private readonly sendsAtOnce: boolean,
  ) {
    this.story = [`over ${name}`];
    this.backend = backends[name]();
    this.model = this.backend.model;
    if (sendsAtOnce) this.model.setDeferredGroups([]);
    this.note();
    this.network.connect(this.backend.service as Service, {
      onCarriedOut: () => {
        this.takeWrites();
        return () => {};
      },
      onFailed() {},
    });
    this.forms = [0, 1].map(
      () => new VBox({ items: this.backend.members.map((member) => new Input({ value: `{${member}}` })) }),
    );
    this.content = new VBox({ items: this.forms }).setModel(this.model).placeAt(this.host);
  }

  async run(steps: Step[]): Promise<string | undefined> {
    await clock.pass(100);
    for (const step of steps) {
      this.story.push(this.carryOut(step) ?? "nothing");
      this.story.push(`  ${step.pause} ms`);
      await this.pass(step.pause);
      if (this.faults.length) return this.faults[0];
    }
    this.story.push("all answers arrive, and the app saves until nothing is left");
    this.network.speedUp();
    user.leave();
    await this.pass(LONG_WAIT);
    // What is read anew later could end that.
    const unrest = await findUnrest();
    if (unrest) return unrest;
    for (let round = 0; round < 4; round++) {
      this.save();
      await this.pass(LONG_WAIT);
    }
    for (const [field, { text }] of this.sendsAtOnce ? [] : this.entries)
      if (!this.past.get(field)?.includes(text)) this.faults.push(`"${text}" was never saved in ${field}`);
    if (this.model.hasPendingChanges() && !this.sendsAtOnce) this.faults.push("there are changes that are never saved");
    this.model.refresh();
    await this.pass(LONG_WAIT, true);
    return this.faults[0];
  }

  /** He looks as soon as answers can have come. */
  private async pass(time: number, isUpToDate = false): Promise<void> {
    await clock.pass(Math.min(time, MOMENT));
    if (time < MOMENT) return;
    this.look(isUpToDate);
    await clock.pass(time - MOMENT);
    this.look(isUpToDate);
    if (time >= LONG_WAIT) this.readMark();
  }

  private carryOut(step: Step): string | undefined {
    const { backend, network } = this;
    switch (step.do) {
      case "opens": {
        this.opened = step.key;
        const { path, parameters } = backend.wayTo?.(step.key) ?? { path: "" };
        for (const form of this.forms) form.bindElement({ path, parameters });
        return `the app opens record ${step.key}`;
      }
      case "types":
        return this.type(step);
      case "leaves":
        user.leave();
        return "the user leaves the field";
      case "saves":
        this.save();
        return "the app saves";
      case "discards":
        if (network.isBusy) return undefined;
        user.leave();
        unfinished.leaveAll();
        this.model.resetChanges();
        this.entries.clear();
        return "the app discards the edits";
      case "lists":
        this.content.addItem(
          new VBox({
            items: {
              path: backend.rows.path,
              template: new Button({ text: `{${backend.id}}` }),
              templateShareable: false,
            },
          } as any),
        );
        return "the app shows a list of all records";
      case "delivers":
        network.deliver(step.which);
        return `the ${step.which} waiting answer arrives`;
      case "slows down":
        network.slowDown();
        return "from now on answers wait";
      case "speeds up":
        network.speedUp();
        return "all answers arrive";
      case "changes": {
        const text = `other${++this.count}`;
        backend.change(step.key, step.member, text);
        this.note();
        return `somebody else enters "${text}" in ${fieldOf(step.key, step.member)}`;
      }
    }
  }

  /** Over V2, a form stays with the record before until the next one has come. */
  private keyIn(form: any): string {
    const path = this.name.startsWith("v2")
      ? form.getItems()[0].getBinding("value")?.getContext()?.getPath()
      : undefined;
    return path?.replace(/\D/g, "") || this.opened;
  }

  private type({ form, member, end }: Extract<Step, { do: "types" }>): string | undefined {
    const input: HTMLInputElement | undefined = this.forms[form].getItems()[member]?.getFocusDomRef();
    if (!this.opened || !input || input.disabled || input.readOnly) return undefined;
    const text = `t${++this.count}`;
    user.click(input);
    const field = fieldOf(this.keyIn(this.forms[form]), member);
    const former = input.value;
    this.read.add(former);
    this.readMessages();
    if (this.sendsAtOnce) this.replaceable = new Set(this.read);
    input.select();
    user.type(text);
    this.entries.set(field, { text });
    entryOf(this.typed, field, () => new Set()).add(text);
    if (end === "leave") user.leave();
    else if (end) user.press(end);
    return `the user types "${text}" over "${former}" in ${field}, form ${form + 1}, ${end ?? "and stays there"}`;
  }

  private save(): void {
    unfinished.leaveAll();
    if (this.sendsAtOnce) return;
    this.replaceable = new Set(this.read);
    const meant = new Map(this.entries);
    const told = (given?: string) => {
      const message = given ?? (this.model.hasPendingChanges() ? "some is left" : undefined);
      this.story.push(message === undefined ? '  "Saved"' : `  "Not saved": ${message}`);
      for (const [field, entry] of meant) {
        if (message === undefined && this.entries.get(field) === entry && !this.past.get(field)?.includes(entry.text))
          this.faults.push(`"${entry.text}" of ${field} isn't saved, and the user is told so`);
      }
      this.readIn(message);
    };
    if (this.name.startsWith("v4")) {
      this.model.submitBatch("edit").then(
        () => told(),
        (error: Error) => told(error.message),
      );
    } else this.model.submitChanges({ success: () => told(), error: (error: any) => told(String(error.message)) });
  }

  private readIn(words = ""): void {
    for (const [, text] of words.matchAll(/“([^”]*)”/g)) this.read.add(text);
  }

  private readMessages(): void {
    for (const { message } of vek.ui.getCore().getMessageManager().getMessageModel().getData()) this.readIn(message);
  }

  /** It tells why only in the field that has the focus. */
  private readMark(): void {
    const inputs = this.forms.flatMap((form) => form.getItems());
    this.readIn(inputs.find((input) => input.getFocusDomRef() === document.activeElement)?.getValueStateText());
  }

  private note(): void {
    for (const { key, texts } of this.backend.read())
      for (const [member, text] of texts.entries()) {
        const past = entryOf(this.past, fieldOf(key, member), () => []);
        if (past.at(-1) !== text) past.push(text);
      }
  }

  private takeWrites(): void {
    for (const { key, texts } of this.backend.read()) {
      for (const [member, text] of texts.entries()) {
        const field = fieldOf(key, member);
        const former = this.past.get(field)?.at(-1) ?? "";
        if (text === former) continue;
        if (!this.typed.get(field)?.has(text))
          this.faults.push(`"${text}" was saved in ${field}, and not entered there`);
        if (former && !this.typed.get(field)?.has(former) && !this.replaceable.has(former))
          this.faults.push(`"${text}" has replaced "${former}" in ${field}, unseen`);
      }
    }
    this.note();
  }

  private look(isUpToDate = false): void {
    this.readMessages();
    if (!this.opened) return;
    for (const form of this.forms) {
      const key = this.keyIn(form);
      for (const [member, input] of form.getItems().entries()) {
        const field = fieldOf(key, member);
        const text = (input.getFocusDomRef() as HTMLInputElement).value;
        const past = this.past.get(field) ?? [];
        const entry = this.entries.get(field);
        const isRight = isUpToDate
          ? text === past.at(-1) || (this.sendsAtOnce && input.getValueState() === "Error")
          : this.typed.get(field)?.has(text) || past.includes(text) || (!text && this.network.isBusy);
        if (!isRight) this.faults.push(`${field} shows "${text}", not "${entry?.text ?? past.at(-1)}"`);
      }
    }
  }

  end(): Promise<void> {
    this.network.speedUp();
    this.content.destroy();
    vek.ui.getCore().getUIArea(this.host)?.destroy();
    this.host.remove();
    this.model.destroy();
    vek.ui.getCore().getMessageManager().removeAllMessages();
    return clock.pass(1000).then(() => this.network.close());
  }
}

const fieldOf = (key: string, member: number) => `field ${member + 1} of record ${key}`;

function entryOf<Value>(map: Map<string, Value>, key: string, create: () => Value): Value {
  const value = map.get(key) ?? create();
  map.set(key, value);
  return value;
}
