// How the classes of the model check what they are built from. A fault gives a warning, and building goes on.
import errors from "./errors";

type Class = abstract new (...given: never[]) => unknown;

export interface Descriptor {
  name: string;
  required: boolean;
  type?: Class[];
  typeName?: string[];
}

export default {
  handleWarning: errors.handleWarning,

  validateArgumentsType(record: object | null | undefined, objectName: string, descriptors: Descriptor[]): boolean {
    if (!this.validateArgumentExist(record, objectName)) return false;
    let isValid = true;
    for (const { name, required, type, typeName = [] } of descriptors) {
      if (Object.hasOwn(record, name)) {
        const value = (record as Record<string, unknown>)[name];
        if (type && !this.validateArgumentType(value, name, type, typeName, objectName)) isValid = false;
      } else if (required) {
        this.handleWarning(`${objectName}: incompatible number of required arguments.`);
        return false;
      }
    }
    return isValid;
  },

  validateArgumentExist(record: object | null | undefined, objectName: string): record is object {
    if (!record) this.handleWarning(`${objectName}: the arguments are missing.`);
    return Boolean(record);
  },

  validateArgumentType(value: unknown, name: string, classes: Class[], classNames: string[], objectName: string) {
    const fits = classes.some((type) => value instanceof type);
    if (!fits) this.handleWarning(`${objectName}: ${name} must be of type ${classNames.join(" or ")}.`);
    return fits;
  },

  validateNumberOfArguments(received: number, expected: number, objectName: string): void {
    if (received !== expected) this.handleWarning(`${objectName}: got ${received} arguments instead of ${expected}.`);
  },
};
