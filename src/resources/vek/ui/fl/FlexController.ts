import type Element from "vek/ui/core/Element";
import type UIComponent from "vek/ui/core/UIComponent";
import log from "vek.util.log";
import script from "vek.util.script";
import Change, { type ChangeDefinition, type ChangeRecord } from "./Change";
import type { ChangeHandler } from "./changeHandler/Base";
import modifier, { type Selector } from "./changeHandler/JsControlTreeModifier";
import ModifierRecorder from "./changeHandler/ModifierRecorder";
import connection, { type LoadedChanges } from "./connection";
import ResetNote from "./ResetNote";
import ChangeRegistry from "./registry/ChangeRegistry";
import ShownSteps, { type Step } from "./ShownSteps";
import startChanges from "./startChanges";
import Utils from "./Utils";

interface StepPart {
  change: Change;
  takeBack(): void;
}

/** Makes, applies and stores the changes of one running app. */
export default class FlexController {
  private readonly name: string;
  private queue: StepPart[][] = [];
  /** By view; those that belong to none are applied when the component starts. */
  private readonly shown = new Map<Element | undefined, ShownSteps>([[undefined, new ShownSteps()]]);
  private resetEnd: Promise<void> | undefined;
  /** Those that were read ahead, until the content that the app starts with is complete. */
  changesAtStart: Change[] | undefined;
  /** The store has not answered in time. */
  isOutOfReach = false;

  constructor(private readonly appComponent?: UIComponent) {
    this.name = Utils.getComponentClassName(appComponent);
    const ahead = startChanges.take(this.name);
    // Some of them may be left of a reset that was cut short.
    if (ahead?.loaded && !new ResetNote(this.name).read()) this.changesAtStart = this.toChanges(ahead.loaded);
  }

  /** A record without a selector is about the control. */
  createChange(record: ChangeRecord, control: Element): Change {
    const { appComponent } = this;
    const view = Utils.getViewForControl(control);
    const change = new Change({
      // Random too, since other windows write to the same store.
      fileName: `${script.uid()}-${Math.random().toString(36).slice(2, 8)}-${record.changeType}`,
      fileType: "change",
      changeType: record.changeType,
      reference: this.name,
      namespace: `apps/${this.name}/changes`,
      layer: Utils.getCurrentLayer(),
      packageName: Change.LOCAL_PACKAGE,
      selector: { ...record.selector, ...modifier.getSelector(record.selector?.id ?? control, appComponent) },
      viewSelector: view && Utils.checkControlId(view) ? modifier.getSelector(view, appComponent) : undefined,
    });
    handlerFor(control, record.changeType).completeChangeContent(change, record, { modifier, appComponent });
    return change;
  }

  addChange(record: ChangeRecord, control: Element): Change {
    return this.addPreparedChange(this.createChange(record, control));
  }

  /** Queues a change that the app shows already. */
  addPreparedChange(change: Change, _control?: Element | null): Change {
    if (!this.queue.flat().some((part) => part.change === change)) this.addStep([{ change, takeBack() {} }]);
    return change;
  }

  /** Queues what the user has done in one go, and the app shows already. */
  addStep(parts: StepPart[]): void {
    const step = parts.length > 1 ? { id: parts[0].change.getId(), size: parts.length } : undefined;
    for (const { change } of parts) change.getDefinition().step = step;
    this.queue.push(parts);
  }

  /** Empties the queue, also when it fails: the caller knows what is still wanted, and queues that again. */
  async saveAll(): Promise<void> {
    const queued = this.queue;
    this.queue = [];
    if (queued.length === 0) return;
    if (!this.name) throw new Error("Only the changes of a component can be stored.");
    const stored = await this.getComponentChanges();
    let position = stored.reduce((last, change) => Math.max(last, change.getDefinition().position ?? 0), 0);
    const fresh = queued.flat().filter(({ change }) => !stored.some((other) => other.getId() === change.getId()));
    const without = [...this.shown.values()].flatMap((shown) => shown.skipped);
    const more = without.length ? { without } : {};
    await connection
      .get()
      .create(fresh.map(({ change }) => Object.assign(change.getDefinition(), { position: ++position, ...more })));
    for (const shown of this.shown.values()) shown.forget(without);
    for (const parts of queued) this.noteShown(parts);
  }

  private noteShown(parts: StepPart[]): void {
    for (const [view, shown] of this.shown) {
      const own = parts.filter(({ change }) => this.belongsTo(change, view));
      const takeBack = () => {
        for (const part of own.toReversed()) part.takeBack();
      };
      for (const step of stepsOf(own.map(({ change }) => change))) shown.add({ ...step, takeBack });
    }
  }

  /** The stored changes in their order: the vendor's, and on top of them the customer's. */
  async getComponentChanges(): Promise<Change[]> {
    return this.toChanges(await connection.get().loadChanges(this.name));
  }

  private toChanges({ changes }: LoadedChanges): Change[] {
    return (changes.changes ?? [])
      .filter((definition) => isComplete(definition) && definition.reference === this.name)
      .map((definition) => Object.assign(new Change(definition), { selector: { id: this.idOf(definition) } }))
      .sort(byOrder);
  }

  private idOf({ selector: { id, idIsLocal } = { id: "" } }: ChangeDefinition): string {
    return idIsLocal && this.appComponent ? this.appComponent.createId(id) : id;
  }

  /** A record becomes a change and is queued. A stored change is only applied, unless the app has had it already. */
  createAndApplyChange(given: ChangeRecord | Change, control: Element): void {
    const change = given instanceof Change ? given : this.createChange(given, control);
    if (given instanceof Change && [...this.shown.values()].some((shown) => shown.find(change))) return;
    const recorder = new ModifierRecorder();
    this.apply(change, control, recorder);
    const part = { change, takeBack: () => recorder.takeBack() };
    if (given instanceof Change) this.noteShown([part]);
    else this.addStep([part]);
  }

  /** Whether the running app shows just these, in this order. */
  showsStoredChanges(changes: Change[]): boolean {
    return [...this.shown].every(([view, shown]) => shown.isLike(this.stepsFor(changes, view)));
  }

  /** Whether the change did not fit the page, with what has been stored before it. */
  leavesOut(change: Change): boolean {
    return [...this.shown.values()].some((shown) => shown.find(change)?.isSkipped);
  }

  /** Brings all that the app has started up to what it would show at its next start. */
  catchUp(changes: Change[]): void {
    for (const view of [...this.shown.keys()]) this.applyStoredChanges(changes, view);
  }

  /** Applies those that belong to the view, or to no view. A step that fails is logged, and the others go on. */
  applyStoredChanges(changes: Change[], view?: Element): void {
    const shown = this.shownIn(view);
    const steps = this.stepsFor(changes, view);
    const common = shown.countCommon(steps);
    shown.keepOnly(common);
    for (const step of steps.slice(common)) {
      const recorder = new ModifierRecorder();
      let isSkipped = false;
      try {
        if (!isWhole(step, changes)) throw new Error("Another part of its step is missing");
        for (const change of step.changes) {
          this.apply(change, this.findControl(change), recorder);
        }
      } catch (error) {
        isSkipped = true;
        recorder.takeBack();
        const ids = step.changes.map((change) => change.getId()).join(", ");
        log.error(`The change ${ids} could not be applied and was skipped`, String(error));
      }
      shown.add({ ...step, isSkipped, takeBack: () => recorder.takeBack() });
    }
  }

  private shownIn(view: Element | undefined): ShownSteps {
    let shown = this.shown.get(view);
    if (!shown) {
      shown = new ShownSteps();
      this.shown.set(view, shown);
      view?.lifetime.own(() => this.shown.delete(view));
    }
    return shown;
  }

  private stepsFor(changes: Change[], view: Element | undefined): Step[] {
    const skipped = new Set(changes.flatMap((change) => change.getDefinition().without ?? []));
    return stepsOf(changes.filter((change) => this.belongsTo(change, view))).filter(({ id }) => !skipped.has(id));
  }

  private belongsTo(change: Change, view: Element | undefined): boolean {
    const { viewSelector } = change.getDefinition();
    return viewSelector ? Boolean(view) && modifier.bySelector(viewSelector, this.appComponent) === view : !view;
  }

  /** A move needs only the place that it leads to: the app's new version may have renamed the one that it came from. */
  private findControl(change: Change): Element | undefined {
    const find = (selector: Selector | undefined) => selector && modifier.bySelector(selector, this.appComponent);
    return find(change.getSelector()) ?? find(change.getContent().target?.selector);
  }

  private apply(change: Change, control: Element | undefined, recorder: ModifierRecorder): void {
    if (!control) throw new Error(`There is no control "${change.getSelector()?.id}"`);
    const bag = {
      mustApply: true,
      modifier: recorder.modifier,
      appComponent: this.appComponent,
      view: Utils.getViewForControl(control),
    };
    handlerFor(control, change.getChangeType()).applyChange(change, control, bag);
  }

  /** The app stays as it is until it restarts. */
  async discardChanges(changes: Change[]): Promise<void> {
    const note = new ResetNote(this.name);
    note.write(Object.fromEntries(changes.map((change) => [change.getId(), change.request ?? null])));
    await deleteAll(changes).finally(() => note.clear());
  }

  /** Deletes what is left of a reset that was cut short. */
  finishReset(): Promise<void> {
    this.resetEnd ??= this.deleteNoted().catch((error) =>
      log.error("A reset could not be finished, and is tried again at the next start", String(error)),
    );
    return this.resetEnd;
  }

  private async deleteNoted(): Promise<void> {
    const note = new ResetNote(this.name);
    const noted = note.read();
    if (!noted) return;
    const left = (await this.getComponentChanges()).filter((change) => Object.hasOwn(noted, change.getId()));
    await deleteAll(left.map((change) => Object.assign(change, { request: noted[change.getId()] ?? undefined })));
    note.clear();
  }
}

/** Newest first, so that what is left after a failure still makes sense. */
async function deleteAll(changes: Change[]): Promise<void> {
  for (const change of changes.toReversed()) {
    await connection.get().deleteChange({ sChangeName: change.getId(), sChangelist: change.request });
  }
}

/** In the order of their first changes. */
function stepsOf(changes: Change[]): Step[] {
  const steps = new Map<string, Change[]>();
  for (const change of changes) {
    const id = change.getDefinition().step?.id ?? change.getId();
    steps.set(id, [...(steps.get(id) ?? []), change]);
  }
  return [...steps].map(([id, own]) => ({ id, changes: own }));
}

/** The page may have ended while the step was written, and a part of it may be unreadable. */
function isWhole({ id, changes: [first] }: Step, stored: Change[]): boolean {
  const { size = 1 } = first.getDefinition().step ?? {};
  return size === 1 || stored.filter((change) => change.getDefinition().step?.id === id).length === size;
}

/** Two users who save at the same moment may use a position twice. */
function byOrder(a: Change, b: Change): number {
  const isOnTop = (change: Change) => Number(change.getLayer() !== Utils.VENDOR_LAYER);
  const positionOf = (change: Change) => change.getDefinition().position ?? 0;
  return isOnTop(a) - isOnTop(b) || positionOf(a) - positionOf(b) || (a.getId() < b.getId() ? -1 : 1);
}

function handlerFor(control: Element, changeType: string): ChangeHandler {
  const controlType = modifier.getControlType(control);
  const handler = ChangeRegistry.getInstance().getChangeHandler(controlType, changeType);
  if (!handler) throw new Error(`No '${changeType}' change handler for ${controlType} registered`);
  return handler;
}

/** Checks what is read of a change before its handler gets it: a fault there would cost the other changes too. */
function isComplete(definition: Partial<ChangeDefinition> | null): boolean {
  const needed = [definition?.fileName, definition?.changeType, definition?.selector?.id];
  if (definition?.viewSelector) needed.push(definition.viewSelector.id);
  if (needed.every((field) => typeof field === "string") && Number.isSafeInteger(definition?.position ?? 0))
    return true;
  log.error("A stored change is incomplete and was skipped", definition?.fileName);
  return false;
}
