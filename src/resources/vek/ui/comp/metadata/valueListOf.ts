import type { Property } from "vek/ui/model/odata/metadata/schema";
import type { Value, Values } from "vek/ui/model/types";
import isSet from "./isSet";

/** Ties an entry of the list to another property of the record than the one that gets its key. */
export interface Link {
  /** The record's property. */
  name: string;
  /** The list's. */
  path: string;
  /** The list has only the entries that fit the record's value. */
  narrows: boolean;
  /** The record gets the entry's value with its key. */
  isWritten: boolean;
}

export interface ValueList {
  entitySet: string;
  keyPath: string;
  textPath?: string;
  /** The list is short and complete, and so fits a drop-down. */
  isFixed: boolean;
  links: Link[];
  /** The list's properties beside its key and its text that users may see. */
  columns: string[];
  /** By the list's property: what all its entries have. */
  constants: [path: string, value: Value][];
}

const COMMON = "com.vek.vocabularies.Common.v1";

/** The list of the values that a property can have, if its annotations name one. */
export default function valueListOf(property: Property): ValueList | undefined {
  const { CollectionPath, Parameters = [] } = property[`${COMMON}.ValueList`] ?? {};
  const parameters = (Parameters as Values[]).map((parameter) => ({
    name: parameter.LocalDataProperty?.PropertyPath as string | undefined,
    path: parameter.ValueListProperty?.String as string,
    kind: /ValueListParameter(\w+)$/.exec(parameter.RecordType)?.[1] ?? "InOut",
    constant: parameter.Constant && Object.values(parameter.Constant)[0],
  }));
  const key = parameters.find(({ name }) => name === property.name);
  const text = parameters.find(({ name, constant }) => !name && constant === undefined);
  if (!CollectionPath?.String || !key?.path) return undefined;
  return {
    entitySet: CollectionPath.String,
    keyPath: key.path,
    textPath: text?.path,
    isFixed: property["vek:value-list"] === "fixed-values" || isSet(property[`${COMMON}.ValueListWithFixedValues`]),
    links: parameters.flatMap(({ name, path, kind }) => {
      if (!name || !path || name === property.name) return [];
      return { name, path, narrows: kind.startsWith("In"), isWritten: kind.endsWith("Out") };
    }),
    columns: parameters.flatMap((one) =>
      one.path && one.constant === undefined && one !== key && one !== text ? one.path : [],
    ),
    constants: parameters.flatMap(({ path, constant }) => (constant === undefined ? [] : [[path, constant]])),
  };
}
