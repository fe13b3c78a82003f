import type { Answer, Change, Part, Request, Told } from "vek/ui/model/odata/sync/types";
import createDice from "./createDice";
import { FIELDS, KEYS, ownersOf } from "./order";
import Service from "./Service";
import Trust from "./Trust";

/** A request of the heart, or of a list or form that reads by itself. */
interface Travelling {
  name: string;
  carryOut(): Answer["kind"];
  arrive(isLost: boolean): void;
  isCarriedOut?: boolean;
}

/** A user on a bad line, and a colleague, who is at the service at once. */
export default class Walk {
  private readonly dice;
  private readonly story: string[] = [];
  private readonly line: Travelling[] = [];
  private readonly service;
  private readonly trust;
  private readonly page;
  private readonly heart;
  /** The order's form has a list of its items. */
  private readonly showsItems;
  /** The model makes a save of whatever leaves by itself. */
  private readonly hasOwnSaves;
  /** Has what is being typed entered. */
  private leaveField?: () => void;

  constructor(seed: number) {
    this.dice = createDice(seed);
    this.showsItems = this.dice.next(2) === 0;
    this.hasOwnSaves = this.dice.next(2) === 0;
    this.service = new Service(seed, this.showsItems, this.dice);
    this.trust = new Trust(this.service);
    this.page = this.trust.page;
    this.heart = this.trust.heart;
    // As models do when an application saves once more at once.
    if (seed % 4 === 0) this.trust.onEnded = () => this.sendDue();
  }

  get released(): number {
    return this.trust.released;
  }

  take(steps: number): string {
    if (this.showsItems) this.heart.read("order", true);
    else for (const key of KEYS) if (this.dice.next(3)) this.heart.read(key);
    this.calmDown();
    for (let step = 1; step <= steps; step++) {
      this.look();
      this.step(step);
    }
    // Behind its items, the order is read by itself, which may tell no ETag.
    this.leaveField?.();
    if (this.service.eTags !== "lists" && !this.dice.next(10)) this.deleteAll();
    else if (!this.dice.next(10)) this.loseAll();
    if (!this.dice.next(2)) this.breakLine();
    this.service.lockElsewhere();
    this.readAgain();
    const rounds = this.service.eTags === "lists" ? 16 : 8;
    for (let round = 0; round < rounds; round++) {
      this.calmDown();
      // Only lists tell its ETags, so he has to have them read again.
      if (this.service.eTags === "lists") this.refresh(this.service.keys);
      this.calmDown();
      this.look();
      this.correct(round);
      this.save();
    }
    this.trust.checkOwn();
    for (const key of [...this.service.keys, ...this.page.known.keys()]) this.heart.read(key);
    this.calmDown();
    this.trust.checkEnd();
    const faults = [...this.trust.faults, ...this.service.faults];
    return faults.length ? [...faults, ...this.story].join("\n  ") : "";
  }

  /** As models do when the service can be reached again. */
  private readAgain(): void {
    for (const key of this.trust.unread) this.heart.read(key);
  }

  /** For a while, nobody is reached. What is given up then may be stored all the same, as he sees later. */
  private breakLine(): void {
    this.calmDown(true);
    for (const change of this.heart.changes)
      if (change.what === "edit" && change.state === "doubtful" && !this.dice.next(4)) {
        this.discard(change.key, change.path);
        this.trust.givenUpLast.add(change);
      }
  }

  private step(step: number): void {
    const keys = [...new Set([...KEYS, ...this.page.known.keys()])];
    const [key, field, kind] = [this.dice.of(keys), this.dice.of(FIELDS), this.dice.next(25)];
    if (kind < 6 || [8, 9, 12, 14, 16, 17].includes(kind)) this.leaveField?.();
    if (kind === 0) this.enterBoth(key, `m${step}`);
    else if (kind < 6) {
      const value = `${this.dice.next(8) ? "m" : "x"}${step}`;
      if (this.dice.next(3)) this.enter(key, field, value, kind === 1);
      else this.type(key, field, value, kind === 1);
    } else if (kind < 8) {
      this.story.push(`colleague enters ${key}/${field} = c${step}`);
      this.service.changeElsewhere(key, { [field]: `c${step}` });
    } else if (kind < 10) this.save();
    else if (kind < 12) this.heart.read(this.dice.of(KEYS));
    else if (kind === 12 && key !== "order" && !this.dice.next(3)) this.delete(key);
    else if (kind === 13 && key !== "order" && !this.dice.next(3)) {
      this.story.push(`colleague deletes ${key}`);
      this.service.deleteElsewhere(key);
    } else if (kind === 13 && !this.dice.next(3)) {
      this.story.push("colleague adds an item");
      this.service.addElsewhere(`c${step}`);
    } else if (kind === 19 && key !== "order" && !this.dice.next(3)) {
      this.story.push(`colleague puts ${key} into another order`);
      this.service.moveElsewhere(key);
    } else if (kind === 18 && !this.dice.next(3)) {
      this.story.push("colleague releases the order");
      this.service.releaseElsewhere();
    } else if (kind === 20 && !this.dice.next(6)) {
      this.story.push(`colleague locks ${key}`);
      this.service.lockElsewhere(key);
    } else if (kind === 21) this.service.lockElsewhere();
    else if (kind === 14) this.release(!this.dice.next(3), this.dice.next(3) ? undefined : `m${step}`);
    else if (kind === 15) this.refresh(this.dice.next(2) ? KEYS : [key], this.dice.next(2) ? undefined : [field]);
    else if (kind === 16 && !this.dice.next(3)) this.discard(key, field);
    else if (kind === 17 && !this.dice.next(3)) this.create(`item(new${step})`, this.hasOwnSaves && !this.dice.next(2));
    else this.travel();
  }

  // What the user does

  private look(): void {
    this.trust.look(() => !this.dice.next(3));
  }

  private create(key: string, isAlone: boolean): void {
    this.story.push(`user creates ${key}${isAlone ? ", which leaves by itself" : ""}`);
    this.trust.created.add(key);
    this.page.put(key, { a: "", b: "" });
    this.leave(this.heart.create(key, isAlone ? undefined : "form"));
  }

  private delete(key: string): void {
    if (!FIELDS.some((field) => this.trust.isOnShow(`${key}/${field}`))) return;
    this.story.push(`user deletes ${key}`);
    this.trust.toDelete.add(key);
    const deletion = this.heart.delete(key, "form");
    if (!this.trust.hasView(deletion)) this.trust.noteView(deletion, key);
  }

  /** With the order go its items. */
  private deleteAll(): void {
    this.look();
    if (!FIELDS.some((field) => this.trust.isOnShow(`order/${field}`))) return;
    const isElsewhere = (key: string) => key !== "order" && !this.service.ownersOf(this.service.find(key)).length;
    for (const key of [...this.page.known.keys(), ...this.service.keys])
      if (!isElsewhere(key)) this.trust.toDelete.add(key);
    this.delete("order");
  }

  /** While he types in an item's field, and waits for a save. */
  private loseAll(): void {
    this.look();
    const keys = [...this.page.known.keys()];
    if (keys.length) this.type(this.dice.of(keys), "a", "m typed", false);
    this.story.push("colleague deletes the order");
    this.service.deleteElsewhere("order");
    this.readAgain();
    this.save();
    for (let i = this.dice.next(20); i > 0; i--) {
      this.travel();
      this.look();
    }
    this.leaveField?.();
  }

  private release(isAlone: boolean, entry?: string): void {
    if (!this.page.known.has("order")) return;
    this.story.push(`user releases the order${isAlone ? "" : " with the next save"}`);
    const release = this.heart.act("order", isAlone ? undefined : "form");
    this.trust.noteView(release);
    if (isAlone && entry) {
      // An application sends both as one.
      const edit = this.enter("order", "a", entry, true, true) as Change;
      this.trust.bound.set(edit, release);
      this.heart.save([edit, release]);
    } else this.leave(release);
  }

  private enter(
    key: string,
    field: string,
    value: string,
    isAlone: boolean,
    isPart = false,
    begunWith?: readonly string[],
  ): Change | undefined {
    const place = `${key}/${field}`;
    if (this.isDeleted(key)) return undefined;
    this.story.push(`user enters ${place} = ${value}${isAlone ? ", which leaves by itself" : ""}`);
    this.trust.noteEntry(place, value, this.story.length);
    const group = isAlone ? undefined : "form";
    const edit = this.heart.enter(key, field, value, group, begunWith ?? (this.trust.isOnShow(place) ? undefined : []));
    // As models do, to mark its field.
    this.heart.findHidden(edit);
    if (!isPart) this.leave(edit);
    return edit;
  }

  /** Its row is no longer there. */
  private isDeleted(key: string): boolean {
    return this.heart.changesOf(key).some(({ what }) => what === "deletion");
  }

  /** Meanwhile, he sees no news in that field. */
  private type(key: string, field: string, value: string, isAlone: boolean): void {
    if (this.isDeleted(key)) return;
    this.story.push(`user begins to type in ${key}/${field}`);
    const { heart, page, trust } = this;
    const { found, state } = heart.editAt(key, field) ?? {};
    const typed = { key, field, isMarked: !!found && state === "refused" };
    const isThere = page.known.has(key);
    const begunWith = heart.editAt(key, field) || trust.isOnShow(`${key}/${field}`) ? heart.knownAt(key, field) : [];
    trust.typed = typed;
    this.leaveField = () => {
      this.leaveField = undefined;
      // Its row may have gone with its record.
      if (page.known.has(typed.key) || !isThere) this.enter(typed.key, field, value, isAlone, false, begunWith);
      trust.typed = undefined;
    };
    trust.onLosing = (keys) => keys.includes(typed.key) && this.leaveField?.();
    // Letters may leave one by one.
    if (isAlone && !this.dice.next(2)) this.enter(key, field, `${value} half`, true, false, begunWith);
  }

  /** An amount and its currency. */
  private enterBoth(key: string, value: string): void {
    const [amount, currency] = FIELDS.map((field) => this.enter(key, field, value, true, true));
    if (!amount || !currency) return;
    this.trust.bound.set(amount, currency);
    this.leave(amount, currency);
  }

  /** What waits for no save leaves when the model asks for it, or in saves of its own. */
  private leave(...changes: Change[]): void {
    if (this.hasOwnSaves && changes.every(({ group }) => group === undefined)) this.heart.save(changes);
  }

  private discard(key: string, field: string): void {
    this.story.push(`user gives up ${key}/${field}`);
    this.trust.entered.delete(`${key}/${field}`);
    for (const change of this.heart.changesOf(key).filter(({ path }) => path === field)) {
      this.trust.givenUp.add(change);
      this.trust.inDoubt.add(`${key}/${field} = ${change.value}`);
      this.heart.discard(change);
    }
  }

  private save(): void {
    this.story.push("user saves");
    const changes = this.heart.changes.filter(({ group }) => group);
    // What is on its way was decided upon before, and isn't sent again.
    for (const change of changes)
      if (change.what === "call" && change.state !== "sent") this.trust.noteView(change);
      else if (change.what === "deletion" && this.trust.isTold(change)) this.trust.noteView(change, change.key);
    this.trust.saves.push(this.heart.save(changes));
  }

  /** He enters anew what is wrong, or has been turned down. */
  private correct(round: number): void {
    for (const { key, what, path, value, state, group, failure } of this.heart.changes)
      if (what === "edit" && (value.startsWith("x") || state === "refused"))
        this.enter(key, path, `m${round}!`, group === undefined);
      else if (what === "creation" && failure && group === undefined) this.enter(key, "a", `m${round}!`, true);
  }

  // The line

  /** @param isDead Whether every answer is lost. */
  private calmDown(isDead = false): void {
    for (let i = 0; i < 300 && this.travel(true, isDead); i++);
    if (this.travel(true, isDead)) this.trust.faults.push("it never ends");
    this.trust.checkTold();
  }

  private travel(isCalm = false, isDead = false): boolean {
    this.sendDue();
    if (!this.line.length) return false;
    const at = isCalm ? 0 : this.dice.next(this.line.length);
    const travelling = this.line[at];
    const { name, isCarriedOut } = travelling;
    const isLost = isDead || (!isCalm && !this.dice.next(8));
    if (!isCarriedOut && !isLost) {
      travelling.isCarriedOut = true;
      this.story.push(`service: ${name} -> ${travelling.carryOut()}`);
      if (!isCalm) return true;
    }
    this.line.splice(at, 1);
    this.story.push(`answer: ${name}${isLost ? " is lost" : ""}`);
    travelling.arrive(isLost);
    return true;
  }

  private sendDue(): void {
    if (!this.hasOwnSaves) this.heart.leave();
    for (const request of this.heart.due()) this.send(request);
  }

  private send(request: Request): void {
    let answer: Answer;
    const parts = request.kind === "save" ? request.parts : [];
    const changes = parts.flatMap((part) => part.changes);
    this.trust.noteSent(parts);
    this.line.push({
      name: nameOf(request),
      carryOut: () => {
        this.trust.checkSent(parts);
        answer =
          request.kind === "read" ? this.service.read(request.key, request.isWhole) : this.service.carryOut(parts);
        if (answer.kind === "conflict" || answer.kind === "gone") this.trust.noteGone(changes);
        return answer.kind;
      },
      arrive: (isLost) => {
        if (isLost) this.noteLost(request);
        else if (request.kind === "read") {
          this.noteCrossed(request.key);
          this.trust.unread.delete(request.key);
        }
        this.heart.take(request, isLost ? { kind: "silence" } : answer);
        if (!isLost && answer.kind === "stored") this.trust.checkStored(changes);
      },
    });
  }

  /** What the service has made of his change is told before he knows that it is his: also an order's total, by one of an item. */
  private noteCrossed(key: string): void {
    const isAbout = (change: Change) => change.key === key || ownersOf(change.key).includes(key);
    if (this.heart.changes.some((change) => change.state === "sent" && isAbout(change))) this.trust.noteUntold(key);
  }

  private noteLost(request: Request): void {
    const parts = request.kind === "read" ? [] : request.parts;
    if (request.kind === "read") this.trust.unread.add(request.key);
    for (const { key } of request.kind === "read" ? [request] : parts) this.trust.noteUntold(key);
    for (const { key, path, value } of parts.flatMap(({ changes }) => changes))
      this.trust.inDoubt.add(`${key}/${path} = ${value}`);
  }

  /** A list or a form shows some fields of some records. */
  private refresh(keys: readonly string[], fields?: readonly string[]): void {
    const leftAt = this.heart.tick();
    let answers: [key: string, told: Told][];
    this.line.push({
      name: `list of ${keys} with ${fields ?? "all"}`,
      carryOut: () => {
        answers = keys.flatMap((key) => (this.service.has(key) ? [[key, this.service.tellInList(key, fields)]] : []));
        this.trust.noteListed(leftAt);
        return "record";
      },
      arrive: (isLost) => {
        for (const [key, { values = {}, eTag }] of isLost ? [] : answers) {
          this.noteCrossed(key);
          this.heart.tell(key, values, leftAt, eTag);
          const known = this.page.known.get(key)?.values;
          if (known && !Object.keys(values).every((field) => field in known))
            this.trust.faults.push(`${key} has been read, and isn't on show`);
        }
      },
    });
  }
}

function nameOf(request: Request): string {
  if (request.kind === "read") return `read ${request.key}${request.isWhole ? " as a whole" : ""}`;
  const tell = ({ key, eTag, changes }: Part) =>
    `${key}@${eTag}:${changes.map(({ what, path, value }) => (path ? `${path}=${value}` : what))}`;
  return `save ${request.parts.map(tell).join(" ")}`;
}
