/*
 * Looks up a handler by walking from the control's class up through its base classes and searching
 * the tables of the loaded libraries. `getRegistryItems` wraps the same result in the nested form
 * that its callers index by control type and change type.
 */
import type Metadata from "vek/ui/base/Metadata";
import libraries from "vek/ui/core/libraries/libraries";
import objects from "vek.util.objects";
import type { ChangeHandler } from "../changeHandler/Base";
import HideControl from "../changeHandler/HideControl";
import MoveElements from "../changeHandler/MoveElements";
import PropertyBindingChange from "../changeHandler/PropertyBindingChange";
import PropertyChange from "../changeHandler/PropertyChange";
import StashControl from "../changeHandler/StashControl";
import UnhideControl from "../changeHandler/UnhideControl";
import UnstashControl from "../changeHandler/UnstashControl";

interface RegistryItem {
  getChangeTypeMetadata(): { getChangeHandler(): ChangeHandler };
}

const DEFAULTS: Record<string, ChangeHandler | undefined> = {
  hideControl: HideControl,
  unhideControl: UnhideControl,
  stashControl: StashControl,
  unstashControl: UnstashControl,
  moveElements: MoveElements,
  propertyChange: PropertyChange,
  propertyBindingChange: PropertyBindingChange,
};

/**
 * Finds change handlers. A library names them in `extensions.flChangeHandlers`, by class and change type: as "default",
 * as the name of a module, or as the handler itself. A class has those of its base classes too.
 */
const ChangeRegistry = {
  getInstance() {
    return this;
  },

  getChangeHandler(controlType: string, changeType: string): ChangeHandler | undefined {
    // Read anew at each call, so libraries loaded in the meantime count as well.
    const tables = Object.values(libraries.getLoadedLibraries()).map(({ extensions }) => extensions?.flChangeHandlers);
    // The order decides: the class itself comes before its bases, and within one class the
    // libraries keep their order. A control that names no `hideControl` of its own thus reaches
    // the "default" of `vek.ui.core.Element`.
    const entries = lineageOf(controlType).flatMap((name) => tables.flatMap((table) => table?.[name] ?? []));
    // Only own keys count, or a change type such as "toString" would be found on any table.
    const entry = entries.find((byType) => Object.hasOwn(byType, changeType))?.[changeType];
    // A type without a default handler gives undefined here, as does one that no table names
    // below.
    if (entry === "default") return DEFAULTS[changeType];
    return typeof entry === "string" ? vek.ui.requireSync<ChangeHandler>(entry) : entry;
  },

  getRegistryItems(query: {
    controlType: string;
    changeTypeName: string;
  }): Record<string, Record<string, RegistryItem>> | undefined {
    const handler = this.getChangeHandler(query.controlType, query.changeTypeName);
    if (!handler) return undefined;
    const item = { getChangeTypeMetadata: () => ({ getChangeHandler: () => handler }) };
    return { [query.controlType]: { [query.changeTypeName]: item } };
  },
};

function lineageOf(className: string): string[] {
  // A class that can't be found, or has no parent, ends the lineage with its own name.
  const parent: Metadata | undefined = objects.getObject(className)?.getMetadata?.().getParent();
  return parent ? [className, ...lineageOf(parent.getName())] : [className];
}

export default ChangeRegistry;
