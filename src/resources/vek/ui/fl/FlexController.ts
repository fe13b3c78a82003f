import type Element from "vek/ui/core/Element";
import type UIComponent from "vek/ui/core/UIComponent";
import log from "vek.util.log";
import script from "vek.util.script";
import Change, { type ChangeDefinition, type ChangeRecord } from "./Change";
import type { ChangeHandler } from "./changeHandler/Base";
import modifier from "./changeHandler/JsControlTreeModifier";
import connection from "./connection";
import ChangeRegistry from "./registry/ChangeRegistry";
import Utils from "./Utils";

/** Makes, applies and stores the changes of one running app. */
export default class FlexController {
  private readonly name: string;
  private queue: Change[] = [];
  /** The names of the changes that the app shows already, or has had to skip. */
  private readonly handled = new Set<string>();

  constructor(private readonly appComponent?: UIComponent) {
    this.name = Utils.getComponentClassName(appComponent);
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
    if (!this.queue.includes(change)) this.queue.push(change);
    this.handled.add(change.getId());
    return change;
  }

  /** Empties the queue, also when it fails: the caller knows what is still wanted, and queues that again. */
  async saveAll(): Promise<void> {
    const queued = this.queue;
    this.queue = [];
    if (queued.length === 0) return;
    if (!this.name) throw new Error("Only the changes of a component can be stored.");
    const stored = await this.getComponentChanges();
    let position = stored.at(-1)?.getDefinition().position ?? 0;
    const fresh = queued.filter((change) => !stored.some((other) => other.getId() === change.getId()));
    await connection
      .get()
      .create(fresh.map((change) => Object.assign(change.getDefinition(), { position: ++position })));
  }

  /** The stored changes, oldest first. */
  async getComponentChanges(): Promise<Change[]> {
    const { changes } = await connection.get().loadChanges(this.name);
    return (changes.changes ?? [])
      .filter((definition) => isComplete(definition) && definition.reference === this.name)
      .sort((a, b) => (a.position ?? 0) - (b.position ?? 0))
      .map((definition) => Object.assign(new Change(definition), { selector: { id: this.idOf(definition) } }));
  }

  private idOf({ selector: { id, idIsLocal } = { id: "" } }: ChangeDefinition): string {
    return idIsLocal && this.appComponent ? this.appComponent.createId(id) : id;
  }

  /** A record becomes a change and is queued. A stored change is only applied, unless the app has had it already. */
  createAndApplyChange(given: ChangeRecord | Change, control: Element): void {
    if (given instanceof Change) {
      if (!this.handled.has(given.getId())) this.apply(given, control);
      return;
    }
    const change = this.createChange(given, control);
    this.apply(change, control);
    this.addPreparedChange(change);
  }

  /** Applies those that belong to the view, or to no view. One that fails is logged, and the others go on. */
  applyStoredChanges(changes: Change[], view?: Element): void {
    for (const change of changes) {
      const { viewSelector } = change.getDefinition();
      if (viewSelector ? !view || modifier.bySelector(viewSelector, this.appComponent) !== view : view) continue;
      try {
        this.apply(change, modifier.bySelector(change.getSelector(), this.appComponent));
      } catch (error) {
        log.error(`The change ${change.getId()} could not be applied and was skipped`, String(error));
      }
    }
  }

  private apply(change: Change, control: Element | undefined): void {
    this.handled.add(change.getId());
    if (!control) throw new Error(`There is no control "${change.getSelector()?.id}"`);
    const bag = { modifier, appComponent: this.appComponent, view: Utils.getViewForControl(control) };
    handlerFor(control, change.getChangeType()).applyChange(change, control, bag);
  }

  /** Newest first, so that what is left after a failure still makes sense. The app stays as it is until it restarts. */
  async discardChanges(changes: Change[]): Promise<void> {
    for (const change of changes.toReversed()) {
      await connection.get().deleteChange({ sChangeName: change.getId(), sChangelist: change.request });
    }
  }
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
