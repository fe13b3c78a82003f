import JSONModel from "vek/ui/model/json/JSONModel";
import clock from "../clock";
import user from "../user";
import FieldPage from "./FieldPage";
import FieldReference, { tell } from "./FieldReference";
import hand from "./hand";
import { ITEMS, type Kind } from "./kinds";
import { choices, type Start, type Step } from "./steps";

/** Long enough for a popup, and for what follows from it. */
const MOMENT = 400;

type Record = { key: string; value: unknown; note: string };

/** A user, an app and other users, all at one field. */
export default class FieldWalk {
  private readonly model;
  private readonly page;
  private readonly reference = new FieldReference();
  private readonly story: string[] = [];
  private readonly isBoundByPlace: boolean;

  /** Takes the steps until something happens that nobody could trust in. @returns The story that led there. */
  static async take(kind: Kind, steps: Step[]): Promise<string | undefined> {
    clock.start();
    const { phone } = vek.ui.Device.system;
    vek.ui.Device.system.phone = steps.some((step) => step.do === "be on a phone");
    const walk = new FieldWalk(kind, steps);
    try {
      return await walk.run(steps);
    } finally {
      await walk.end();
      vek.ui.Device.system.phone = phone;
      clock.stop();
    }
  }

  private constructor(
    private readonly kind: Kind,
    steps: Step[],
  ) {
    const find = <Kind extends Start["do"]>(kind: Kind) =>
      steps.filter((step): step is Extract<Step, { do: Kind }> => step.do === kind);
    const rows: Record[] = [1, 2, 3].map((number) => ({ key: `${number}`, value: undefined, note: `note ${number}` }));
    for (const { place, value } of find("hold")) rows[place].value = value;
    this.model = new JSONModel({ rows });
    this.isBoundByPlace = find("bind by place").length > 0;
    this.page = new FieldPage(this.model, kind, (member) => (this.isBoundByPlace ? `/rows/0/${member}` : member));
    this.page.choices.setData(choices[find("begin with")[0]?.choices ?? "are all there"]);
    if (!this.isBoundByPlace) this.page.form.bindElement("/rows/0");
  }

  private get rows(): Record[] {
    return this.model.getProperty("/rows");
  }

  private get held(): Map<string, unknown> {
    return new Map(this.rows.map(({ key, value }) => [key, value]));
  }

  private async run(steps: Step[]): Promise<string | undefined> {
    const { reference, story } = this;
    reference.takes(this.held);
    await clock.pass(MOMENT);
    await this.look();
    const end: Step[] = [
      { do: "turn", turn: "is put back" },
      { do: "turn", turn: "is shown" },
      { do: "leave" },
      { do: "press", key: "Escape" },
      { do: "leave" },
    ];
    for (const step of [...steps, ...end]) {
      if (reference.faults.length) break;
      await this.take(step);
    }
    return reference.faults.length ? [...story, `* ${reference.faults[0]}`].join("\n  ") : undefined;
  }

  private async take(step: Step): Promise<void> {
    try {
      const told = await this.carryOut(step);
      if (!told) return;
      this.story.push(told + (step.isHasty ? ", and at once:" : ""));
      await clock.pass(step.isHasty ? 1 : MOMENT);
      await this.look(step.isHasty);
    } catch (error) {
      this.reference.faults.push((error as Error).stack ?? String(error));
    }
  }

  private async look(isHasty = false): Promise<void> {
    const { page, reference } = this;
    reference.looksAt(this.held);
    if (isHasty || !page.isAtRest || !page.isInForm) return;
    const { isMarked, shownKey: key } = page;
    const shown = page.look();
    const shownAnew = await page.lookAnew(() => clock.pass(MOMENT));
    reference.looksAt(this.held);
    const typed = page.textFields[0]?.value.trim().toLowerCase();
    const isFreeText = this.kind.takesFreeText && !ITEMS.some(({ text }) => text.toLowerCase() === typed);
    reference.rests({ key, isMarked, isFreeText, shown, shownAnew });
  }

  /** @returns What has happened, unless that was nothing. */
  private async carryOut(step: Step): Promise<string | undefined> {
    const { page, reference } = this;
    switch (step.do) {
      case "hold":
        return `at first record ${step.place + 1} holds ${tell(step.value)}`;
      case "begin with":
        return `at first the choices ${step.choices}`;
      case "be on a phone":
        return "on a phone";
      case "bind by place":
        return "the field shows what stands at the first place";
      case "enter": {
        const field = page.input;
        if (!field) return undefined;
        if (!isWithin(document.activeElement, page.field.getDomRef())) user.click(field);
        await clock.pass(MOMENT);
        if (!document.activeElement?.matches("input, textarea")) return undefined;
        const { text } = step;
        reference.acts(page.shownKey, this.entryOf(text));
        if (step.way === "types") hand.type(text);
        else if (step.way === "pastes") hand.paste(text);
        else if (step.way === "composes") await hand.compose(text);
        else hand.acceptProposal(text);
        return `the user ${step.way} "${text}"`;
      }
      case "type on":
        if (!this.isInField()) return undefined;
        reference.acts(page.shownKey);
        hand.typeOn(step.text);
        return `the user types on: "${step.text}"`;
      case "fill in": {
        if (!page.isAtRest || !page.input) return undefined;
        reference.acts(page.shownKey, this.entryOf(step.text));
        for (const each of page.textFields) hand.fillIn(each, step.text);
        return `the browser fills in "${step.text}" everywhere`;
      }
      case "press": {
        if (!this.isInField()) return undefined;
        const isText = document.activeElement?.matches("input, textarea") ?? false;
        if (step.key === "Escape") reference.escapes(isText && !page.popups.length);
        else if (step.key !== "Tab" && step.key !== "Enter") {
          const isKnown = step.key in (this.kind.keys ?? {}) && document.activeElement?.role === "slider";
          const expected = { holds: this.kind.keys?.[step.key], because: `${step.key} was pressed` };
          reference.acts(page.shownKey, isKnown ? expected : undefined);
        }
        hand.press(step.key);
        if (step.key === "Tab" || step.key === "Enter") reference.confirms();
        return `the user presses ${step.key === " " ? "the space bar" : step.key}`;
      }
      case "click":
      case "tap": {
        const part = page.parts[step.part % page.parts.length];
        if (!part) return undefined;
        reference.acts(page.shownKey, this.choiceOf(part));
        if (step.do === "tap") hand.tap(part, step.share);
        else user.click(part, step.share);
        return `the user ${step.do}s ${nameOf(part)}, at ${step.share * 100} %`;
      }
      case "drag": {
        const part = page.parts.find((one) => one.matches("[role=slider]"))?.parentElement;
        if (!part) return undefined;
        reference.acts(page.shownKey);
        user.drag(part, step.from, step.to);
        return `the user drags from ${step.from * 100} to ${step.to * 100} %`;
      }
      case "choose": {
        const row = page.rows[step.row % page.rows.length];
        if (!row) return undefined;
        reference.acts(page.shownKey, this.choiceOf(row));
        user.click(row);
        return `the user clicks ${nameOf(row)} in the popup`;
      }
      case "leave":
        if (page.isAtRest) return undefined;
        user.click(document.documentElement);
        user.leave();
        reference.confirms();
        return "the user clicks beside the field";
      case "show":
        if (this.isBoundByPlace) return undefined;
        page.form.bindElement(`/rows/${step.place}`);
        return `the app shows record ${page.shownKey}`;
      case "rearrange":
        return this.replace(([first, ...others]) => [...others, first], "another record comes to each place");
      case "refresh":
        return this.replace((rows) => rows, "the app reads all records anew");
      case "change":
        return this.replace(
          (rows) => rows.map((row, index) => (index === step.place ? { ...row, value: step.value } : row)),
          `somebody else has record ${this.rows[step.place].key} hold ${tell(step.value)}`,
        );
      case "offer":
        page.choices.setData(choices[step.choices]);
        return `the choices ${step.choices}`;
      case "turn":
        return this.turn(step.turn) ? `the field ${step.turn}` : undefined;
    }
  }

  /** What the record is to hold once the text has been entered, if that is known. */
  private entryOf(text: string) {
    const entry = this.kind.texts?.[text] ?? {};
    return "holds" in entry ? { holds: entry.holds, because: `"${text}" was entered` } : undefined;
  }

  /** The same for the press of a node. */
  private choiceOf(node: Element) {
    const items = this.page.choices.getData();
    const item = items.find(({ text }: { text: string }) => text === node.textContent?.trim());
    // Pressing a closed list only opens it.
    if (!item || !this.kind.pressed || node.closest("[role=combobox]")) return undefined;
    return { holds: this.kind.pressed(item, items), because: `"${item.text}" was chosen` };
  }

  private replace(change: (rows: Record[]) => Record[], told: string): string {
    this.reference.looksAt(this.held);
    const rows = change(structuredClone(this.rows));
    this.reference.takes(new Map(rows.map(({ key, value }) => [key, value])));
    this.model.setData({ rows });
    return told;
  }

  private turn(turn: Extract<Step, { do: "turn" }>["turn"]): boolean {
    const { field, form } = this.page;
    const isIn = field.getParent() === form;
    if (turn === "is drawn anew") field.invalidate();
    else if (turn === "is hidden" && field.getVisible()) field.setVisible(false);
    else if (turn === "is shown" && !field.getVisible()) field.setVisible(true);
    else if (turn === "is taken out" && isIn) form.removeItem(field);
    else if (turn === "is put back" && !isIn) form.insertItem(field, 0);
    else return false;
    return true;
  }

  /** Or in what it has opened. */
  private isInField(): boolean {
    const { activeElement } = document;
    return [this.page.field.getDomRef(), ...this.page.popups].some((node) => isWithin(activeElement, node));
  }

  private async end(): Promise<void> {
    this.page.close();
    this.model.destroy();
    await clock.pass(1000);
  }
}

const isWithin = (node: Element | null, outer: Element | null) => Boolean(node && outer?.contains(node));

const nameOf = (node: Element) =>
  `"${node.textContent?.trim() || node.ariaLabel || node.getAttribute("title") || node.role || node.tagName.toLowerCase()}"`;
