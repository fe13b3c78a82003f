import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import type Element from "vek/ui/core/Element";
import type BaseCommand from "./BaseCommand";
import Move from "./Move";
import type { MovedElement } from "./moveProperties";
import SimpleFormMove from "./SimpleFormMove";

/** What plugins know of a command. Other tools bring classes of their own. */
export interface Command extends ManagedObject {
  execute(): unknown;
  undo(): unknown;
}

export interface Factory {
  getCommandFor(element: Element, name: string, settings: object, metadata?: unknown): Command | null | undefined;
}

interface CommandFactory extends Declared<typeof factoryClass> {}

const FORM_PARTS = ["vek.ui.layout.form.FormContainer", "vek.ui.layout.form.FormElement"];

const factoryClass = defineClass("vek.ui.dt.command.CommandFactory").extends(ManagedObject, { library: "vek.ui.dt" });

/** Makes commands by their names. "Move" is the only one. */
const CommandFactory = Object.assign(factoryClass, {
  /** Writes the element and the name into the settings. */
  getCommandFor(element: Element, name: string, settings: { movedElements?: MovedElement[] }): BaseCommand {
    if (name !== "Move") throw new Error(`There is no design-time command "${name}"`);
    const moved = settings.movedElements?.[0]?.element ?? element;
    const Class = FORM_PARTS.includes(moved.getMetadata().getName()) ? SimpleFormMove : Move;
    return new Class(Object.assign(settings, { element, name }));
  },
});

declare global {
  interface VekTypes {
    "vek.ui.dt.command.CommandFactory": CommandFactory;
  }
}

export default CommandFactory;
