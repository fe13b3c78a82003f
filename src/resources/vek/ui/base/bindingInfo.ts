// biome-ignore-all lint/suspicious/noExplicitAny: bindings carry whatever a model holds.

import type Context from "vek/ui/model/Context";
import type { Filters, Sorters } from "vek/ui/model/types";
import log from "vek.util.log";
import objects from "vek.util.objects";
import type { Handler } from "./EventProvider";
import type ManagedObject from "./ManagedObject";

/** Runs on the object that is bound. */
export interface Formatter {
  (...values: any[]): unknown;
  /** For text mixed with bindings: the pieces of text, and in place of each binding its number. */
  textFragments?: (string | number)[];
  /** The parser has made it of an expression. */
  isExpression?: true;
  /** Templating passes an interface context ahead of the values. */
  requiresIContext?: boolean;
}

export type Factory = (id: string, context: Context) => ManagedObject;

export interface BindingPart {
  /** May begin with a model's name and ">". */
  path?: string;
  model?: string;
  /** A type object, or the name of a type class. */
  type?: any;
  formatOptions?: object;
  constraints?: object;
  mode?: "OneWay" | "TwoWay" | "OneTime";
  formatter?: Formatter;
  suspended?: boolean;
  /** Of several bindings that were joined: a formatter works on the value, which is not shown as it is. */
  isOperand?: true;
}

/** Describes the binding of a property, an aggregation or a whole object. The object keeps and extends the record. */
export interface BindingInfo<Part = BindingPart | string> extends BindingPart {
  parts?: Part[];
  useRawValues?: boolean;
  parameters?: Record<string, any>;
  events?: Record<string, Handler>;
  template?: ManagedObject;
  factory?: Factory;
  /** False: the binding destroys the template. The marker 1 stands for "not declared". */
  templateShareable?: boolean | 1;
  sorter?: Sorters;
  filters?: Filters;
  key?: string | ((context: Context) => unknown);
  startIndex?: number;
  length?: number;
  /** The text that the record was read from. */
  bindingString?: string;
  functionsNotFound?: string[];
  /** Found in the text, and read by nobody. */
  unknownKeys?: string[];
  /** The bindings whose parts were joined into this one. Their formatters still run. */
  mergedFrom?: BindingInfo[];
  /** A property, list, tree or context binding; there only while its models are. */
  binding?: any;
  modelChangeHandler?: (event?: any) => void;
  modelRefreshHandler?: Handler;
  dataStateChangeHandler?: Handler;
  skipPropertyUpdate?: boolean;
  skipModelUpdate?: boolean;
  /** The object has put something else in place of the model's value, and the model was not told. */
  isCorrected?: boolean;
  /** The user or the app has set another value than the model's, which holds for the present record only. */
  isOverridden?: boolean;
  isTaken?: boolean;
  /** An inner object is bound with the record of the outer one, and they share the binding. */
  isHandedOn?: boolean;
  [more: string]: unknown;
}

export type StoredBindingInfo = BindingInfo<BindingPart>;

/** What binding records are read with. The classes of the model layer are known here only by their names. */
const bindingInfo = {
  /** Moves a model's name from the front of the path into `model`. */
  splitPath<Part extends BindingPart>(part: Part): Part {
    const end = part.path?.indexOf(">") ?? -1;
    if (part.path && end > 0) {
      part.model = part.path.slice(0, end);
      part.path = part.path.slice(end + 1);
    }
    return part;
  },

  /**
   * Takes out what belongs to a running binding. The keys stay, so that the record and its copies keep one shape; none is
   * added, since each row of a list has such records.
   */
  reset(info: StoredBindingInfo): StoredBindingInfo {
    if (info.isTaken) info.isTaken = undefined;
    if (info.isHandedOn) info.isHandedOn = undefined;
    if (info.modelChangeHandler) {
      info.binding = info.modelChangeHandler = info.modelRefreshHandler = info.dataStateChangeHandler = undefined;
      info.skipPropertyUpdate = info.skipModelUpdate = info.isCorrected = info.isOverridden = undefined;
    }
    return info;
  },

  /** Whether a function of the app's, or an expression, gets the values. Text mixed with bindings only puts them together. */
  worksOnValues: ({ formatter }: BindingPart): boolean => Boolean(formatter && !formatter.textFragments),

  copy: (info: StoredBindingInfo): StoredBindingInfo => bindingInfo.reset({ ...info }),

  /** The record for an object to keep: the given one, or a copy of one that an app hands out a second time. */
  take(info: StoredBindingInfo): StoredBindingInfo {
    const own = info.isTaken ? bindingInfo.copy(info) : bindingInfo.reset(info);
    own.isTaken = true;
    return own;
  },

  /** The class published under the name; one of the framework's own is loaded if need be. */
  findClass(name: string): any {
    let found = objects.getObject(name);
    if (!found && name.startsWith("vek.")) {
      try {
        found = vek.ui.requireSync(name.replaceAll(".", "/"));
      } catch (error) {
        if (!(error as { loadError?: boolean }).loadError) throw error;
        log.debug(`There is no module for the class ${name}`);
      }
    }
    return typeof found === "function" ? found : undefined;
  },

  /** Whether the part's type, if it names one, exists. */
  hasType: ({ type }: BindingPart): boolean => typeof type !== "string" || isType(bindingInfo.findClass(type)),

  /** The part's type object, made now if the part names a class. */
  createType({ type, formatOptions, constraints }: BindingPart, userId: string): any {
    if (typeof type !== "string") return type;
    const TypeClass = bindingInfo.findClass(type);
    if (!isType(TypeClass)) throw new Error(`Cannot find type "${type}" used in control "${userId}"!`);
    return new TypeClass(formatOptions, constraints);
  },
};

/** The browser's own `Date` is none, for one. */
const isType = (found: any): boolean => Boolean(found?.prototype?.formatValue);

export default bindingInfo;
