/*
 * Turns a command name and an element into a command that is ready to execute. The name picks an
 * entry of a table, which gives the class to load or leaves that to the element's analyzer, and
 * may add a configure function. The settings are written into the new command first, because the
 * configure functions read the moved, removed or renamed element back from it. They then set the
 * change type and the handler, and the action data is prepared last, since it is built from both.
 */
import "../library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import family from "vek/ui/base/managed/family";
import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import DesignTimeMetadata from "vek/ui/dt/DesignTimeMetadata";
import type ElementDesignTimeMetadata from "vek/ui/dt/ElementDesignTimeMetadata";
import type { Action } from "vek/ui/dt/records";
import ChangeRegistry from "vek/ui/fl/registry/ChangeRegistry";
import log from "vek.util.log";
import ControlAnalyzerFactory from "../controlAnalyzer/ControlAnalyzerFactory";
import type BaseCommand from "./BaseCommand";
import type FlexCommand from "./FlexCommand";
import type Move from "./Move";
import type Remove from "./Remove";
import type Rename from "./Rename";

interface CommandFactory extends Declared<typeof factoryClass> {}

type Metadata = DesignTimeMetadata | Action | null | undefined;

interface CommandKind {
  /** Without one, the element's analyzer names the class. */
  className?: string;
  /** @returns False where the command can't work. */
  configure?(command: FlexCommand, element: Element, metadata: Metadata): boolean;
}

/**
 * The configure functions are hoisted declarations, so the table can name them before they appear.
 * An entry without one gets no change type or handler from here: such a class has to bring its
 * own, as Property does with its default change type and its `init`.
 */
const COMMANDS: Record<string, CommandKind> = {
  Hide: { configure: configureByAnalyzer },
  Unhide: { configure: configureByAnalyzer },
  Add: { configure: configureByAnalyzer },
  Stash: { className: "Stash" },
  Unstash: { className: "Unstash" },
  Group: { className: "Group" },
  Ungroup: { className: "Ungroup" },
  Move: { className: "Move", configure: configureMove },
  Remove: { className: "Remove", configure: configureRemove },
  Rename: { className: "Rename", configure: configureRename },
  Composite: { className: "CompositeCommand" },
  Property: { className: "Property" },
  BindProperty: { className: "BindProperty" },
};

const factoryClass = defineClass("vek.ui.rta.command.CommandFactory").extends(ManagedObject, { library: "vek.ui.rta" });

/** Makes commands by their names. */
const CommandFactory = Object.assign(factoryClass, {
  /**
   * Gives a prepared command, or nothing where the element doesn't allow it. Writes `element` and `name` into the settings.
   * @param metadata For "Move", that of the public parent; for "Remove" and "Rename", that in effect for the element.
   * "Rename" also takes the action itself.
   */
  getCommandFor(element: Element, name: string, settings: object = {}, metadata?: unknown): BaseCommand | undefined {
    // Only own keys count. A plain lookup would also find what every object inherits, so a name
    // such as "toString" would pass as a command and fail later with a less helpful error.
    if (!Object.hasOwn(COMMANDS, name)) throw new Error(`There is no adaptation command "${name}"`);
    const { className, configure } = COMMANDS[name];
    const analyzer = ControlAnalyzerFactory.getControlAnalyzerFor(element);
    const fullName = className ? `vek.ui.rta.command.${className}` : (analyzer.getCommandClass(name) as string);
    // The dotted name becomes a module path: "vek.ui.rta.command.Move" is loaded as
    // "vek/ui/rta/command/Move". The load is synchronous because the caller gets the command as
    // the return value, not a promise.
    const Class = vek.ui.requireSync<new () => BaseCommand>(fullName.replaceAll(".", "/"));
    const command = new Class();
    // `element` and `name` are assigned last, so they replace entries with these keys in the
    // caller's settings. The command may get another element than the one passed in; the configure
    // functions still receive the original as their second argument.
    fill(command, Object.assign(settings, { element: analyzer.getConfiguredElement(element), name }));
    if (configure && !configure(command as FlexCommand, element, metadata as Metadata)) {
      // The caller never sees this command, so nobody else could destroy it.
      command.destroy();
      return undefined;
    }
    command.prepareActionData();
    return command;
  },
});

/** Through the setters: what a user has typed is a text, even where it looks like a binding. */
function fill(command: BaseCommand, settings: object): void {
  // A key that names a property goes through its mutator, so an overridden setter takes part:
  // `oldValue` reaches PropertyCommand's `setOldValue`, which notes that a value was given. Other
  // keys are applied one at a time as ordinary settings.
  for (const [name, value] of Object.entries(settings)) {
    const property = command.getMetadata().getProperty(name);
    if (property) family.call(command, property._sMutator, value);
    else command.applySettings({ [name]: value });
  }
}

/**
 * Tells whether the command has got a handler. A missing change type gives false without a
 * message, an unregistered one gives false with a warning, and in both cases the command stays as
 * it was. The handler is looked up for the type of the command's own element, which may differ
 * from the one given to the factory.
 */
function setHandler(command: FlexCommand, changeType: string | undefined): boolean {
  if (!changeType) return false;
  const controlType = (command.getElement() as Element).getMetadata().getName();
  const handler = ChangeRegistry.getInstance().getChangeHandler(controlType, changeType);
  if (handler) command.setChangeHandler(handler).setChangeType(changeType);
  else log.warning(`No '${changeType}' change handler for ${controlType} registered`);
  return Boolean(handler);
}

function configureByAnalyzer(command: FlexCommand, element: Element): boolean {
  const analyzer = ControlAnalyzerFactory.getControlAnalyzerFor(element);
  const configured = command.getElement() as Element;
  // The analyzer is asked about the original element, not the configured one. A missing change
  // type or handler only leads to a warning here: the function still returns true, so the caller
  // gets a command either way.
  const changeType = analyzer.getFlexChangeType(command.getName(), element);
  if (!changeType)
    log.warning(`No ${command.getName()} change type registered for ${configured.getMetadata().getName()}`);
  else if (
    setHandler(command, changeType) &&
    element !== configured &&
    command.getMetadata().hasProperty("originalElement")
  ) {
    command.setProperty("originalElement", analyzer._getStableElementForCommand(element));
  }
  return true;
}

/**
 * The first moved element decides the change type for all, so the list needs at least one entry.
 * Without metadata the change type stays undefined, and the factory then returns no command. The
 * aggregation's metadata is made for this one question and destroyed once it is answered.
 */
function configureMove(command: Move, _element: Element, metadata: ElementDesignTimeMetadata | undefined): boolean {
  const [first] = command.getMovedElements();
  const aggregation = metadata?.createAggregationDesignTimeMetadata(command.getSource().publicAggregation ?? "");
  const changeType = aggregation?.getMoveAction(first.element ?? (ElementRegistry.byId(first.id) as Element));
  aggregation?.destroy();
  return setHandler(command, changeType);
}

function configureRemove(command: Remove, _element: Element, metadata: Metadata): boolean {
  // The action is stored in the command before the handler is looked up, as Remove takes
  // `getState` and `restoreState` from it, the first already during preparation.
  const action = actionOf(metadata, "remove", command.getRemovedElement());
  return setHandler(command.setRemoveMetadata(action), action?.changeType);
}

function configureRename(command: Rename, _element: Element, metadata: Metadata): boolean {
  const action = actionOf(metadata, "rename", command.getRenamedElement());
  return setHandler(command.setDesignTimeMetadata(action), action?.changeType);
}

/**
 * Metadata objects are asked for the action that fits the element; anything else is taken for the
 * action itself, with null turned into undefined.
 */
function actionOf(metadata: Metadata, name: string, element: Element): Action | undefined {
  return metadata instanceof DesignTimeMetadata ? metadata.getAction(name, element) : (metadata ?? undefined);
}

declare global {
  interface VekTypes {
    "vek.ui.rta.command.CommandFactory": CommandFactory;
  }
}

export default CommandFactory;
