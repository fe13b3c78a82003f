/*
 * Gives a property of an element another binding, and keeps what the property had before so that
 * the change can be turned round. Both bindings are held as text, such as "{model>path}". What was
 * there before is read from the element once, when the first change record is made, as a binding
 * if it has a text and as a plain value otherwise. The record for undoing is the same one with old
 * and new swapped.
 */
import type { BindingInfo } from "vek/ui/base/bindingInfo";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import type ManagedObject from "vek/ui/base/ManagedObject";
import type Element from "vek/ui/core/Element";
import type { ChangeRecord } from "vek/ui/fl/Change";
import PropertyBindingChange from "vek/ui/fl/changeHandler/PropertyBindingChange";
import controlTree from "../util/controlTree";
import directions from "./directions";
import PropertyCommand from "./PropertyCommand";

interface BindProperty extends Declared<typeof commandClass> {}

/** Only the parser of complex bindings keeps the text that it has read. */
function textOf({ bindingString, parts, ...whole }: BindingInfo): string | undefined {
  // A binding with a single part is treated like one without parts. Model "m" and path "Name" give
  // "{m>Name}", and without a model "{Name}". Several parts cannot be put together here, so
  // without a kept text the result is undefined.
  const [part] = parts ?? [whole];
  if (bindingString || typeof part === "string" || (parts?.length ?? 1) > 1) return bindingString;
  return `{${part.model ? `${part.model}>` : ""}${part.path}}`;
}

const commandClass = defineClass("vek.ui.rta.command.BindProperty").extends(
  PropertyCommand,
  {
    library: "vek.ui.rta",
    properties: {
      changeType: { type: "string", defaultValue: "propertyBindingChange" },
      newBinding: { type: "string" },
      oldBinding: { type: "string" },
    },
  },
  {
    init() {
      this.setChangeHandler(PropertyBindingChange);
    },

    /** The two bindings are meant for the element, not for the command. */
    bindProperty<This extends ManagedObject>(this: This, ...given: Parameters<ManagedObject["bindProperty"]>): This {
      // A plain string counts as a path, so "Name" is stored as "{Name}". Other properties of the
      // command are bound in the usual way.
      const [name, info] = given;
      if (name !== "newBinding" && name !== "oldBinding")
        PropertyCommand.prototype.bindProperty.apply(this as ManagedObject, given);
      else this.setProperty(name, textOf(typeof info === "string" ? { path: info } : info));
      return this;
    },

    _ensureOld(): void {
      // What was found first stays: a later call would read the binding that the command itself
      // has set.
      if (this._bHasOldValue || this.getOldBinding()) return;
      const [element, name] = [this._getElement() as Element, this.getPropertyName()];
      const info = element.getBindingInfo(name);
      this.setOldBinding(info && textOf(info));
      if (!this.getOldBinding()) this.setOldValue(controlTree.getPropertyValue(element, name) ?? null);
    },

    _getOld(): unknown {
      return this._bHasOldValue ? this.getOldValue() : this.getOldBinding();
    },

    // From "{a}" to "{b}", forward gives newBinding "{b}" with oldBinding "{a}", and backward the
    // reverse. If the property held the value "Hi", forward carries it as oldValue, and backward
    // puts "Hi" in newBinding.
    _getSpecificChangeInfo(direction = directions.FORWARD): ChangeRecord {
      this._ensureOld();
      if (!direction) return this._createRecord({ newBinding: this._getOld(), oldBinding: this.getNewBinding() });
      const former = { [this._bHasOldValue ? "oldValue" : "oldBinding"]: this._getOld() };
      return this._createRecord({ newBinding: this.getNewBinding(), ...former });
    },
  },
);

/** Gives a property another binding. */
const BindProperty = Object.assign(commandClass, directions);

declare global {
  interface VekTypes {
    "vek.ui.rta.command.BindProperty": BindProperty;
  }
}

export default BindProperty;
