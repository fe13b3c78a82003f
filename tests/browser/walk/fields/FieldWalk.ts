import findRefusedField from "vek/ui/comp/findRefusedField";
import { ROOT } from "../backends";
import clock from "../clock";
import keyboard from "../keyboard";
import Network, { findUnrest } from "../Network";
import user from "../user";
import FieldPage from "./FieldPage";
import FieldReference, { type Target, tell } from "./FieldReference";
import hand from "./hand";
import { ITEMS, type Kind, kinds } from "./kinds";
import { type Source, sources } from "./sources";
import { choices, type Start, type Step } from "./steps";

/** Long enough for a popup, and for what follows from it. */
const MOMENT = 400;
/** What an answer takes on a slow line. */
const SLOW = 2000;

/** What was typed before counts. */
const ENDING = new Set(["is taken out", "is hidden", "is folded away", "becomes read-only", "is disabled"]);

/** What a service may be sent for each type. */
const TYPES: Record<string, (value: unknown) => boolean> = {
  Boolean: (value) => typeof value === "boolean",
  Int32: Number.isInteger,
  String: (value) => typeof value === "string",
};

const WRITABLE = ":is(input, textarea):not(:read-only)";

/** A user, an app and other users, all at one field. */
export default class FieldWalk {
  private isSlow = false;
  private isFussy = false;
  /** The service may have refused something that is marked since. */
  private hasBeenFussy = false;
  /** The user begins before the service has said what its values are. */
  private isDescribedLate = false;
  /** The places of records that others have changed since the page has read them last. */
  private readonly outdated = new Set<number>();
  private readonly network;
  private readonly source: Source;
  private readonly page;
  private readonly reference;
  private readonly story: string[] = [];
  private readonly isBoundByPlace: boolean;
  /** Of the record that the app has shown last. */
  private place = 0;

  /** Takes the steps until something happens that nobody could trust in. @returns The story that led there. */
  static async take(kind: Kind, steps: Step[]): Promise<string | undefined> {
    clock.start();
    const { phone } = vek.ui.Device.system;
    const configuration = vek.ui.getCore().getConfiguration();
    const hasMotion = configuration.getAnimation();
    // Animations take real time.
    configuration.setAnimation(false);
    vek.ui.Device.system.phone = steps.some((step) => step.do === "be on a phone");
    user.isFast = steps.some((step) => step.do === "have fast hands");
    const walk = new FieldWalk(kind, steps);
    try {
      return await walk.run(steps);
    } finally {
      user.isFast = false;
      user.rest();
      await keyboard.rest();
      await walk.end();
      vek.ui.Device.system.phone = phone;
      configuration.setAnimation(hasMotion);
      clock.stop();
    }
  }

  private constructor(
    private readonly kind: Kind,
    steps: Step[],
  ) {
    this.reference = new FieldReference(kind.isLive, kind.isChecked);
    const find = <Kind extends Start["do"]>(kind: Kind) =>
      steps.filter((step): step is Extract<Step, { do: Kind }> => step.do === kind);
    const values: unknown[] = Array.from({ length: 3 });
    for (const { place, value } of find("hold")) values[place] = value;
    this.isSlow = find("be on a slow line").length > 0;
    const [{ by } = { by: "json" as const }] = find("be served");
    // Models of one address share its metadata.
    const root = `${ROOT}${Object.values(kinds).indexOf(kind)}/`;
    this.network = new Network(root, () => (this.isSlow ? SLOW : 3));
    this.source = sources[kind.isFor ?? by](values, kind, root);
    this.isDescribedLate = find("be described late").length > 0;
    if (this.isDescribedLate) this.network.descriptionTakes = SLOW;
    const { members, model, pathTo, service } = this.source;
    if (service) this.network.connect(service, { onCarriedOut: () => () => {}, onFailed() {} });
    this.isBoundByPlace = !service && find("bind by place").length > 0;
    const pathOf = (member: keyof typeof members) => (this.isBoundByPlace ? `${pathTo(0)}/` : "") + members[member];
    this.page = new FieldPage(model, kind, pathOf, find("have a twin").length > 0);
    this.page.choices.setData(choices[find("begin with")[0]?.choices ?? "are all there"]);
    if (!this.isBoundByPlace) this.page.form.bindElement(pathTo(0));
  }

  private async run(steps: Step[]): Promise<string | undefined> {
    const { reference, story } = this;
    reference.takes(this.source.read());
    if (this.isDescribedLate) await clock.pass(MOMENT);
    else {
      await this.awaitAnswers();
      await this.look();
    }
    const end: Step[] = [
      { do: "turn", turn: "is put back" },
      { do: "turn", turn: "is shown" },
      { do: "leave" },
      { do: "save" },
      { do: "turn", turn: "is unfolded" },
      { do: "press", key: "Escape" },
      { do: "leave" },
    ];
    for (const step of [...steps, ...end]) {
      if (reference.faults.length) break;
      await this.take(step);
    }
    const fault = reference.faults[0] ?? (await findUnrest());
    return fault && [...story, `* ${fault}`].join("\n  ");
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
    if (!isHasty && (this.source.service || this.kind.isChecked)) {
      this.source.save(() => reference.hearsOfLeft());
      await this.awaitAnswers();
      await this.readChanges();
    }
    reference.looksAt(this.source.read());
    this.checkTypes();
    if (this.isInField() || !page.isInForm) return;
    const { isMarked } = page;
    const { key } = page.shown;
    const shown = page.look();
    if (isHasty || !page.isAtRest) return;
    const shownAnew = await page.lookAnew(() => this.awaitAnswers(), this.source.createModel?.());
    reference.looksAt(this.source.read());
    // A switch can't be marked, nor is what only waits for a record that is. The app knows of it as unsaved work.
    // A warning of what a save would replace is no mark but says as much, also of what goes with the same save.
    const isBesideMarks = !page.field.setValueState || page.hasWarning;
    const isKnown = isBesideMarks || (!isMarked && (await this.isHeldUp(key)));
    const isUnsaved = Boolean(isKnown && this.source.hasUnsaved?.());
    reference.rests({
      key,
      isMarked: isMarked || isUnsaved,
      shown,
      shownAnew: this.isOfLostItem() ? shown : shownAnew,
    });
  }

  /** Whether the record's edit is in order, and waits for another one's, which is marked. */
  private async isHeldUp(key = ""): Promise<boolean> {
    for (const path of this.source.findInTheWay?.(key) ?? [])
      if (await this.page.isMarkedAt(path, () => this.awaitAnswers())) return true;
    return false;
  }

  /** What nobody has read, or its type has refused, is never sent. */
  private checkTypes(): void {
    const fits = this.source.service && TYPES[this.kind.type ?? ""];
    for (const value of fits ? this.source.read().values() : [])
      if (value !== null && !fits?.(value)) this.reference.faults.push(`the service was sent ${tell(value)}`);
  }

  /** The field still has the name of an item that is gone. A new one can't know it. */
  private isOfLostItem(): boolean {
    const { page, source } = this;
    const item = ITEMS.find(({ key }) => key === source.read().get(page.shown.key ?? ""));
    return item !== undefined && !page.offered.includes(item) && page.textFields[0]?.value === item.text;
  }

  /** What others store while an edit is on its way may reach the page only with the next reading. */
  private async readChanges(): Promise<void> {
    if (!this.page.isAtRest || !this.outdated.delete(this.place)) return;
    this.refresh();
    await this.awaitAnswers();
  }

  /** By that, the app gives up what was refused, as the field says by now. */
  private refresh(): void {
    const { isInForm, isMarked } = this.page;
    if ((isMarked || !isInForm) && !this.isInField()) this.reference.hearsRefusal();
    this.letChange(() => this.source.refresh());
  }

  /** Some requests follow from the answer to another. */
  private awaitAnswers(): Promise<void> {
    return clock.pass(this.isSlow || this.isDescribedLate || this.kind.isChecked ? 4 * SLOW : MOMENT);
  }

  /** @returns What has happened, unless that was nothing. */
  private async carryOut(step: Step): Promise<string | undefined> {
    const { page, reference, source } = this;
    switch (step.do) {
      case "hold":
        return `at first record ${step.place + 1} holds ${tell(step.value)}`;
      case "begin with":
        return `at first the choices ${step.choices}`;
      case "be on a phone":
        return "on a phone";
      case "be on a slow line":
        return source.service && "on a slow line";
      case "be described late":
        return source.service && "while the service has yet to describe itself";
      case "be served":
        return `over OData ${step.by}`;
      case "bind by place":
        return this.isBoundByPlace ? "the field shows what stands at the first place" : undefined;
      case "have a twin":
        return "another such field shows the same value";
      case "enter": {
        const field = page.input;
        if (!field) return undefined;
        const isTypable = () => document.activeElement?.matches(WRITABLE) ?? false;
        // On a phone, some fields are typed into in a dialog.
        if (!isWithin(document.activeElement, page.field.getDomRef()) || !isTypable()) user.click(field);
        await clock.pass(MOMENT);
        if (!isTypable()) return undefined;
        const { text } = step;
        // Who types into the dialog of a value help searches there.
        const isSearch = this.kind.isListed && !isWithin(document.activeElement, page.field.getDomRef());
        // A phone's dialog may have been opened before the record has come.
        const { value: present } = document.activeElement as HTMLInputElement;
        reference.acts({ ...this.meant, text: present }, isSearch ? undefined : this.entryOf(text));
        if (step.way === "types") hand.type(text);
        else if (step.way === "keys in") await hand.keyIn(text);
        else if (step.way === "pastes") hand.paste(text);
        else if (step.way === "composes") await hand.compose(text);
        else await hand.acceptProposal(text);
        // A whole name in a phone's dialog is a choice, and takes the focus along.
        if (!isTypable() && page.popups.length) reference.acts(this.meant);
        else if (!isTypable()) reference.dropsText();
        return `the user ${step.way} "${text}"`;
      }
      case "have fast hands":
        return "each key is still down when the next one is pressed";
      case "paste on":
        if (!this.isInField() || !document.activeElement?.matches(WRITABLE)) return undefined;
        reference.acts(this.meant);
        hand.pasteOn(step.text);
        return `the user pastes "${step.text}" where the caret is`;
      case "type on":
        if (!this.isInField()) return undefined;
        // A blank presses a button.
        if (document.activeElement?.matches(WRITABLE)) reference.acts(this.meant);
        else reference.presses(this.meant);
        hand.typeOn(step.text);
        return `the user types on: "${step.text}"`;
      case "undo":
        if (!this.isInField() || !document.activeElement?.matches(WRITABLE)) return undefined;
        reference.acts(this.meant);
        await keyboard.undo();
        return "the user takes back the last edit";
      case "fill in": {
        // On a phone some kinds take no text but in their dialog.
        if (!page.isAtRest || !page.input?.matches(WRITABLE)) return undefined;
        reference.acts(page.shown, this.entryOf(step.text));
        reference.confirms();
        for (const each of page.textFields) hand.fillIn(each, step.text);
        return `the browser fills in "${step.text}" everywhere`;
      }
      case "press": {
        if (!this.isInField()) return undefined;
        const isText = document.activeElement?.matches("input, textarea") ?? false;
        const isConfirmed = step.key === "Enter" && !document.activeElement?.matches("textarea");
        // A slider returns to where it was before the user came.
        if (step.key === "Escape" && document.activeElement?.role === "slider") reference.presses(this.meant);
        else if (step.key === "Escape" && this.kind.isEmptiedByEscape) reference.acts(this.meant);
        else if (step.key === "Escape") reference.escapes(isText && !page.popups.length);
        else if (step.key !== "Tab" && !(isConfirmed && isText)) {
          const isKnown = step.key in (this.kind.keys ?? {}) && document.activeElement?.role === "slider";
          const expected = { holds: this.kind.keys?.[step.key], because: `${step.key} was pressed`, isFinal: true };
          // In a list the arrow keys only propose; elsewhere they are steps that count at once.
          const isStep = /Up|Down/.test(step.key) && !this.kind.pressed;
          if (isKnown || isStep) reference.presses(this.meant, isKnown ? expected : undefined);
          else reference.acts(this.meant);
        }
        const isHeld = step.isHeld && keyboard.canHold(step.key);
        if (isHeld) await keyboard.hold(step.key);
        else hand.press(step.key);
        if (step.key === "Tab" || isConfirmed) {
          reference.confirms();
        }
        return `the user ${isHeld ? "holds" : "presses"} ${step.key === " " ? "the space bar" : step.key}`;
      }
      case "click":
      case "tap": {
        const part = page.parts[step.part % page.parts.length];
        if (!part) return undefined;
        const told = `the user ${step.do}s ${nameOf(part)}, at ${step.share * 100} %`;
        reference.presses(this.meant, this.choiceOf(part));
        if (step.do === "tap") hand.tap(part, step.share);
        else user.click(part, step.share);
        return told;
      }
      case "scroll": {
        const part = page.parts[step.part % page.parts.length];
        if (!part) return undefined;
        hand.scroll(part, step.share);
        return `a finger scrolls the page over ${nameOf(part)}`;
      }
      case "drag": {
        const part = page.parts.find((one) => one.matches("[role=slider]"))?.parentElement;
        if (!part) return undefined;
        reference.presses(this.meant);
        user.drag(part, step.from, step.to);
        return `the user drags from ${step.from * 100} to ${step.to * 100} %`;
      }
      case "choose": {
        const row = page.rows[step.row % page.rows.length];
        if (!row) return undefined;
        const told = `the user clicks ${nameOf(row)} in the popup`;
        // A list that is closing takes no choice.
        reference.presses(this.meant, page.field.isOpen?.() === false ? undefined : this.choiceOf(row));
        user.click(row);
        return told;
      }
      case "leave":
        if (page.isAtRest) return undefined;
        user.click(document.documentElement);
        user.leave();
        reference.confirms();
        return "the user clicks beside the field";
      case "show":
        if (this.isBoundByPlace) return undefined;
        if (step.place === this.place) reference.isShownAnew();
        else reference.confirms();
        this.place = step.place;
        page.form.bindElement(source.pathTo(step.place));
        return `the app shows the record at place ${step.place + 1}`;
      case "rearrange":
        if (!source.rearrange) return undefined;
        this.letChange(() => source.rearrange?.());
        return "another record comes to each place";
      case "refresh":
        this.refresh();
        return "the app reads all records anew";
      case "refuse":
        if (!source.refuse) return undefined;
        this.isFussy = !this.isFussy;
        this.hasBeenFussy = true;
        source.refuse(this.isFussy, () => reference.hearsRefusal());
        return `the service ${this.isFussy ? "refuses" : "takes"} all edits from now on`;
      case "save":
        reference.confirms();
        await this.askBeforeSave();
        return "the app asks whether it can save";
      case "change":
        this.outdated.add(step.place);
        this.letChange(() => source.change(step.place, step.value), [[step.place, step.value]]);
        return `somebody else has the record at place ${step.place + 1} hold ${tell(step.value)}`;
      case "offer":
        page.choices.setData(choices[step.choices]);
        return `the choices ${step.choices}`;
      case "turn":
        if (!this.turn(step.turn)) return undefined;
        if (ENDING.has(step.turn)) reference.confirms();
        return `the field ${step.turn}`;
    }
  }

  /** Who saves is led to what is marked, wherever it is, and to nothing else. */
  private async askBeforeSave(): Promise<void> {
    const { page, reference } = this;
    const { isUnread } = this;
    // The next record may come right after that.
    const asked = findRefusedField(page.form).then((refused) => ({ refused, isMarked: page.hasMark }));
    let hasEnded = false;
    asked.finally(() => {
      hasEnded = true;
    });
    for (let waits = 0; !hasEnded && waits < 20; waits++) await clock.pass(SLOW);
    if (!hasEnded) {
      reference.faults.push("who saves waits for ever");
      return;
    }
    const { refused, isMarked } = await asked;
    if (!page.isAtRest || !page.panel.getExpanded()) return;
    // A field that has just got its record back says a moment later what that has refused.
    if (refused && !isMarked && !page.hasMark) reference.faults.push("who saves is led to a field that is not marked");
    if (refused || !page.hasMark || this.hasBeenFussy || isUnread) return;
    // A number beyond its bounds is marked and stored. It may not have reached the service yet.
    const isStored = page.look() === (await page.lookAnew(() => this.awaitAnswers()));
    if (!isStored) reference.faults.push("who saves hears nothing of a marked field");
  }

  /** An edit that leaves by itself is refused, and marked, if its record turns out to hold something else. */
  private get isUnread(): boolean {
    const { key, seen } = this.page.shown;
    return this.source.service !== undefined && (key !== String(this.place + 1) || seen === undefined);
  }

  /** What can't be marked then shows the record's value again. */
  private get isShownInstead(): boolean {
    return this.isUnread && !this.page.field.setValueState;
  }

  /** Who turns to the field means the record that has been chosen, also while the former one is still to be seen. */
  private get meant(): Target {
    if (this.isLocked) return {};
    const { shown } = this.page;
    const key = String(this.place + 1);
    return this.source.service && shown.key !== key ? { key, text: shown.text } : shown;
  }

  /** What the record is to hold once the text has been entered, if that is known. */
  private entryOf(text: string) {
    const entry = this.kind.texts?.[text] ?? {};
    if (!("holds" in entry) || this.isShownInstead) return undefined;
    const isMeant = ({ key }: (typeof ITEMS)[number]) => key === entry.holds;
    const isUnlisted = ITEMS.some(isMeant) && !this.page.offered.some(isMeant);
    return { holds: entry.holds, because: `"${text}" was entered`, isUnlisted };
  }

  /** The same for the press of a node. */
  private choiceOf(node: Element) {
    const items = this.page.choices.getData();
    const item = items.find(({ text }: { text: string }) => text === node.textContent?.trim());
    // Pressing a closed list only opens it, and a field can show the item's name beside its key.
    if (!item || !this.kind.pressed || node.closest("[role=combobox]") || node.querySelector("input")) return undefined;
    if (this.isShownInstead) return undefined;
    return { holds: this.kind.pressed(item, items), because: `"${item.text}" was chosen`, isFinal: true };
  }

  /** What the page makes of it is told apart from the change itself. */
  private letChange(change: () => void, changed: [place: number, value: unknown][] = []): void {
    const held = this.source.read();
    this.reference.looksAt(held);
    const keys = [...held.keys()];
    for (const [place, value] of changed) held.set(keys[place], this.source.service ? (value ?? null) : value);
    this.reference.takes(held, this.page.shown);
    change();
  }

  private turn(turn: Extract<Step, { do: "turn" }>["turn"]): boolean {
    const { page } = this;
    const { field, form } = page;
    const isIn = field.getParent() === form;
    if (turn === "is drawn anew") field.invalidate();
    else if (turn === "is hidden" && field.getVisible()) field.setVisible(false);
    else if (turn === "is shown" && !field.getVisible()) field.setVisible(true);
    else if (turn === "is folded away" && page.panel.getExpanded()) page.foldAway();
    else if (turn === "is unfolded" && !page.panel.getExpanded()) page.panel.setExpanded(true);
    else if (turn === "is taken out" && isIn) form.removeItem(field);
    else if (turn === "is put back" && !isIn) form.insertItem(field, 0);
    else if (turn === "becomes read-only" && field.getEditable?.()) field.setEditable(false);
    else if (turn === "is disabled" && field.getEnabled?.()) field.setEnabled(false);
    else if (turn === "can be changed again" && this.isLocked) {
      field.setEditable?.(true);
      field.setEnabled?.(true);
    } else return false;
    return true;
  }

  private get isLocked(): boolean {
    const { field } = this.page;
    return field.getEditable?.() === false || field.getEnabled?.() === false;
  }

  /** Or in what it has opened. */
  private isInField(): boolean {
    const { activeElement } = document;
    return [this.page.field.getDomRef(), ...this.page.popups].some((node) => isWithin(activeElement, node));
  }

  private async end(): Promise<void> {
    this.page.close();
    this.source.model.destroy();
    // An answer that is still under way would come into the next walk.
    await clock.pass(4 * SLOW);
    this.network.close();
  }
}

const isWithin = (node: Element | null, outer: Element | null) => Boolean(node && outer?.contains(node));

const nameOf = (node: Element) =>
  `"${node.textContent?.trim() || node.ariaLabel || node.getAttribute("title") || node.role || node.tagName.toLowerCase()}"`;
