// biome-ignore-all lint/suspicious/noExplicitAny: by its name alone a property may hold anything.
import type ManagedObject from "../ManagedObject";
import type { PropertyInfo } from "../settingInfo";

/** A managed object's typed values. */
const properties = {
  getProperty(this: ManagedObject, name: string): any {
    const info = this.getMetadata()._mAllProperties[name];
    const stored = this.mProperties[name];
    // An undeclared name can be read once `setProperty` has stored something under it; before that
    // it throws.
    if (!info) return name in this.mProperties ? stored : refuseName(this, name);
    const value = stored === undefined ? info.getDefaultValue() : stored;
    // The caller gets a copy, so changing the returned list does not change the stored one behind
    // the setter's back.
    return Array.isArray(value) && info.getType()?.isArrayType() ? [...value] : value;
  },

  /** Null or nothing restores the default. A name that the class does not declare is stored unchecked. */
  setProperty<This extends ManagedObject>(this: This, name: string, value: unknown, suppress?: boolean): This {
    const info = this.getMetadata()._mAllProperties[name];
    // Runs before anything is stored, so a refused value leaves the property as it was.
    const newValue = info ? this.validateProperty(name, value) : value;
    const stored = this.mProperties[name];
    const oldValue = stored === undefined ? info?.getDefaultValue() : stored;
    const isSame = isSameValue(oldValue, newValue, info);
    // A given value is stored even if it equals the default, though nothing is redrawn or told
    // then. Null on an unset property stores nothing.
    if (!isSame || (value !== null && value !== undefined)) this.mProperties[name] = newValue;
    if (isSame) return this;

    if (!suppress && !this.isInvalidateSuppressed()) this.invalidate();
    // Comes after storing, since a two-way binding may compare what the property now holds and run
    // the setter again. The event below still carries this call's values.
    this.updateModelProperty(name, newValue, oldValue);
    if (this.hasListeners("_change")) this.fireEvent("_change", { id: this.sId, name, oldValue, newValue });
    return this;
  },

  /** The value as the property would hold it; throws if it does not fit the property's type. */
  validateProperty(this: ManagedObject, name: string, value: unknown): any {
    const info = this.getMetadata()._mAllProperties[name] ?? refuseName(this, name);
    if (value === null || value === undefined) return info.getDefaultValue();
    const type = info.getType();
    if (!type) return value;
    // Everything fits a string property: 5 becomes "5", with no check by `isValid`.
    if (info.type === "string") return type.normalize(String(value));

    const converted = type.isArrayType() ? toList(value, info.type) : value;
    if (type.isValid && !type.isValid(converted)) {
      throw new Error(`"${value}" is of type ${typeof value}, expected ${info.type} for property "${name}" of ${this}`);
    }
    return type.normalize(converted);
  },
};

function refuseName(object: ManagedObject, name: string): never {
  throw new Error(`Property "${name}" does not exist in ${object}`);
}

function toList(value: unknown, typeName: string): unknown[] {
  // "a,b" gives ["a", "b"] and "" gives no entries. For any other array type the text is wrapped
  // whole, as one entry.
  if (typeof value === "string" && typeName === "string[]") return value ? value.split(",") : [];
  return Array.isArray(value) ? [...value] : [value];
}

function isSameValue(a: unknown, b: unknown, info?: PropertyInfo): boolean {
  // Unlike `===`, this takes NaN for the same as NaN, so setting it twice is no change.
  if (Object.is(a, b)) return true;
  if (a instanceof Date && b instanceof Date) return a.getTime() === b.getTime();
  // Only declared array types are compared by entries, in order. Elsewhere another array is a
  // change, even with equal entries.
  if (!Array.isArray(a) || !Array.isArray(b) || !info?.getType()?.isArrayType()) return false;
  return a.length === b.length && a.every((entry, index) => entry === b[index]);
}

export default properties;
