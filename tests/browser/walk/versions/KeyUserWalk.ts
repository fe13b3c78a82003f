/*
 * Takes a key user through a list of steps and stops at the first fault. run opens the app, then
 * lets each step enter a text, restart the app or adapt the form, and checks the form after each.
 * A restart saves the adaptations, changes the release and opens the app anew with a fresh
 * service, so entered texts don't last, while the release and the story go on. end deletes the
 * locally stored changes, so that they don't reach another walk.
 */
import LocalStore from "vek/ui/fl/local/LocalStore";
import clock from "../clock";
import Network from "../Network";
import tellStory from "../tellStory";
import user from "../user";
import KeyUser, { MOMENT, OWN_NAME } from "./KeyUser";
import type { Start, Step } from "./keyUserSteps";
import Release, { CHANGES, type Field } from "./Release";

const ROOT = "/odata/adapted/";

/** A key user who adapts an app's form, and works with it, while the app and its service get one version after another. */
export default class KeyUserWalk {
  private readonly network = new Network(ROOT);
  private readonly release = new Release();
  readonly story: string[] = [];
  private readonly keyUser = new KeyUser(this.release, (text) => this.story.push(text));
  private order: Record<string, string> = {};
  private count = 0;

  /** @returns The story, if it ends in a fault. */
  static take(steps: Step[]): Promise<string | undefined> {
    return tellStory(() => new KeyUserWalk(), steps);
  }

  async run(steps: Step[]): Promise<string | undefined> {
    await this.open("sync");
    for (const step of steps) {
      // The form is checked only if the step itself has found no fault. seen is read after the
      // step, as a restart replaces it.
      const fault = (await this.carryOut(step)) ?? this.seen.findFault(OWN_NAME);
      const { outline } = this.seen;
      // A negative start searches the last two entries only. After [outline, "undo"] an unchanged
      // outline isn't told again, but one from further back is.
      if (!this.story.includes(outline, -2)) this.story.push(outline);
      if (fault) return fault;
    }
    return undefined;
  }

  private get seen() {
    return this.keyUser.seen;
  }

  private async open(start: Start): Promise<void> {
    // A new address for each start, so nothing kept for an earlier one can stand in for the new
    // metadata.
    const root = `${ROOT}${crypto.randomUUID()}/`;
    const { service, order } = this.release.startService(root);
    this.order = order;
    // Takes off the UUID of 36 characters that open has put into the root: "<uuid>/Orders" becomes
    // "Orders".
    this.network.connect(
      { handle: (request) => service.handle({ ...request, url: request.url.replace(/^[\w-]{36}\//, "") }) },
      { onCarriedOut: () => () => {}, onFailed() {} },
    );
    await this.keyUser.open(root, start);
  }

  private async carryOut(step: Step): Promise<string | undefined> {
    if (step.do === "enter") return this.enter(step.row);
    if (step.do === "restart") return this.restart(step);
    await this.keyUser.adapt(step);
    return undefined;
  }

  /**
   * Texts are numbered, so an earlier one can't pass for the one just entered. The check reads the
   * order that the service was started with, under the name that the field is bound to.
   */
  private async enter(at: number): Promise<string | undefined> {
    const { inputs } = this.seen;
    if (!inputs.length) return undefined;
    const { input, path } = inputs[at % inputs.length];
    const text = `Text ${++this.count}`;
    this.story.push(`"${text}" is entered as ${path}`);
    user.replace(input, text);
    // Leaving the field completes the entry, so it comes before the model submits its changes.
    user.leave();
    await clock.pass(100);
    this.keyUser.model.submitChanges();
    await clock.pass(MOMENT);
    return this.order[path] === text ? undefined : `the service has "${this.order[path]}" as ${path}`;
  }

  private async restart({ start, update }: Extract<Step, { do: "restart" }>): Promise<string | undefined> {
    const { release, seen } = this;
    await this.keyUser.save();
    // Both are read from the live form, so this has to happen before close destroys it.
    const [fields, outline] = [seen.fields, seen.outline];
    const names = fields.map((field) => release.nameOf(field));
    // Asked before the change, because "brings" and "joins" make the field known.
    const isNew = update && !release.hasHad(update.field);
    if (update) release.change(update.field, update.change);
    this.story.push(update ? `${CHANGES[update.change]} ${update.field}; ${start} start` : `${start} start`);
    this.keyUser.close();
    await this.open(start);
    // When the release stays the same, the labels, the fields and their order have to stay too.
    if (!update) return this.seen.outline === outline ? undefined : `the page has shown ${outline}`;
    // A field that only the key user has added is bound to the service's name of that time. If
    // Phone becomes NewPhone, it isn't expected any more, unless the app shows it itself.
    const isStill = (field: Field, at: number) => release.shows(field) || names[at] === release.nameOf(field);
    const lost = this.findLost(fields.filter(isStill));
    return lost ?? (isNew ? this.findUnseen(update.field) : undefined);
  }

  /** A row or group that the user has removed takes along what the app puts there, but not what she has added herself. */
  private isRemoved(field: Field): boolean {
    const { release, keyUser } = this;
    if (keyUser.added.has(field)) return false;
    // Any invisible group excuses the field, whichever group the field belongs to.
    if (!release.shows(field) || this.seen.groups.some((group) => !group.getVisible())) return true;
    // If Region was hidden, Plant counts as removed too while the app has both in one row.
    return [field, ...release.besides(field)].some((one) => keyUser.hidden.has(one));
  }

  private findLost(former: Field[]): string | undefined {
    const { fields } = this.seen;
    const lost = former.find((field) => !fields.includes(field) && !this.isRemoved(field));
    return lost && `${lost} is no longer there`;
  }

  /** What the app puts beside fields that are there. */
  private findUnseen(field: Field): string | undefined {
    const { fields } = this.seen;
    const besides = this.release.besides(field);
    const isExpected =
      this.release.shows(field) &&
      besides.length > 0 &&
      besides.every((one) => fields.includes(one)) &&
      !this.isRemoved(field);
    // If Phone joins Region and Plant, it is expected only when both of them are there.
    return isExpected && !fields.includes(field) ? `${field} is not there beside ${besides}` : undefined;
  }

  /**
   * Time passes between the key user's end and the network's, so requests still under way find it
   * open.
   */
  async end(): Promise<void> {
    user.leave();
    this.keyUser.end();
    await clock.pass(MOMENT);
    this.network.close();
    LocalStore.deleteChanges();
  }
}
