// biome-ignore-all lint/suspicious/noExplicitAny: a data type is asked about values of every kind.
import objects from "vek.util.objects";
import Scanner from "./bindingText/Scanner";

export interface TypeSettings {
  defaultValue?: unknown;
  isValid?(value: any): boolean;
}

const PARSERS = new Map<string | undefined, (text: string) => unknown>([
  ["boolean", (text) => text === "true"],
  ["int", (text) => Number.parseInt(text, 10)],
  ["float", (text) => Number.parseFloat(text)],
  ["object", (text) => (text ? readRecord(text) : null)],
]);

const types = new Map<string, DataType>();
const interfaces = new Map<string, object>();

/** The type of a managed property. Type objects inherit from their base type object and come only from the statics. */
export default class DataType {
  /** Absent on a type that has neither a test nor a base type with one. */
  declare isValid?: (value: any) => boolean;
  declare _fnNormalizer?: (value: any) => unknown;

  constructor() {
    throw new Error();
  }

  /** The new type is found by `getType` once it is published under its name. */
  static createType(name: string, settings?: TypeSettings | null, baseType?: DataType): DataType {
    const type = derive(name, baseType, { isArrayType: () => false });
    if (settings && Object.hasOwn(settings, "defaultValue")) type.getDefaultValue = () => settings.defaultValue;
    const test = settings?.isValid;
    if (test) {
      type.isValid = function (value) {
        return (baseType?.isValid?.(value) ?? true) && test.call(this, value);
      };
    }
    return type;
  }

  /** Finds built-in types, lists such as "int[]", and published types and enumerations. */
  static getType(name: string): DataType | undefined {
    let type = types.get(name);
    if (!type && name) {
      type = name.indexOf("[]") > 0 ? createArrayType(name.slice(0, -2)) : findPublishedType(name);
      if (type) types.set(name, type);
    }
    return type;
  }

  static registerInterfaceTypes(names: readonly string[]): void {
    for (const name of names) {
      const marker = Object(name);
      interfaces.set(name, marker);
      objects.setObject(name, marker);
    }
  }

  static isInterfaceType(name: string): boolean {
    return interfaces.has(name) && interfaces.get(name) === objects.getObject(name);
  }

  getName(): string | undefined {
    return undefined;
  }

  getBaseType(): DataType | undefined {
    return undefined;
  }

  getPrimitiveType(): DataType {
    return this.getBaseType()?.getPrimitiveType() ?? this;
  }

  getComponentType(): DataType | undefined {
    return undefined;
  }

  getDefaultValue(): any {
    return undefined;
  }

  isArrayType(): boolean | undefined {
    return undefined;
  }

  parseValue(text: string): any {
    const parse = PARSERS.get(this.getName());
    return parse ? parse(text) : text;
  }

  setNormalizer(normalizer?: (value: any) => unknown): void {
    this._fnNormalizer = normalizer;
  }

  normalize(value: any): any {
    return this._fnNormalizer ? this._fnNormalizer(value) : value;
  }
}

function derive(name: string, base: DataType | undefined, operations: Partial<DataType>): DataType {
  const inherited = Object.create(base ?? DataType.prototype);
  return Object.assign(inherited, { getName: () => name, getBaseType: () => base }, operations);
}

const BUILT_IN: Record<string, TypeSettings> = {
  any: { defaultValue: null, isValid: () => true },
  boolean: { defaultValue: false, isValid: (value) => typeof value === "boolean" },
  int: { defaultValue: 0, isValid: (value) => typeof value === "number" && Math.floor(value) === value },
  float: { defaultValue: 0, isValid: (value) => typeof value === "number" },
  string: { defaultValue: "", isValid: (value) => typeof value === "string" || value instanceof String },
  object: { defaultValue: null, isValid: (value) => typeof value === "object" || typeof value === "function" },
  function: { defaultValue: null, isValid: (value) => value === null || typeof value === "function" },
};
for (const [name, settings] of Object.entries(BUILT_IN)) types.set(name, DataType.createType(name, settings));

const arrayBase = DataType.createType("array", { defaultValue: [], isValid: Array.isArray });

/** JSON, or the looser form of binding texts, with bare keys and single quotes. */
function readRecord(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch (error) {
    if (!(error instanceof SyntaxError)) throw error;
    const scanner = new Scanner(text, 0);
    const record = scanner.readData();
    if (text.slice(scanner.position).trim()) throw error;
    return record;
  }
}

function createArrayType(componentName: string): DataType | undefined {
  const component = DataType.getType(componentName);
  if (!component) return undefined;
  return derive(`${component.getName()}[]`, arrayBase, {
    isArrayType: () => true,
    getComponentType: () => component,
    getDefaultValue: () => undefined,
    isValid: (value) => value === null || (Array.isArray(value) && value.every((v) => component.isValid?.(v) ?? true)),
    parseValue: (text) => text.split(",").map((part) => component.parseValue(part)),
  });
}

function findPublishedType(name: string): DataType | undefined {
  const found: any = objects.getObject(name);
  if (found instanceof DataType) return found;
  const isRecord =
    found && typeof found === "object" && [Object.prototype, null].includes(Object.getPrototypeOf(found));
  return isRecord ? createEnumType(name, found) : undefined;
}

function createEnumType(name: string, enumeration: Record<string, unknown>): DataType {
  const values = Object.values(enumeration);
  for (const value of values) {
    if (typeof value !== "string") throw new Error(`Value ${value} for enum type ${name} is not a string`);
  }
  const valid = new Set(values);
  return derive(name, types.get("string"), {
    getDefaultValue: () => values[0],
    isValid: (value) => valid.has(value),
    parseValue: (text) => (Object.hasOwn(enumeration, text) ? enumeration[text] : undefined),
  });
}
