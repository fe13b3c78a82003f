import type { EntityType, Property } from "vek/ui/model/odata/metadata/schema";
import type ODataMetaModel from "vek/ui/model/odata/ODataMetaModel";
import type { Expression, Field } from "./vocabulary";

/** A place in the meta model: a context, or what templating hands to a formatter. */
export interface Place {
  getModel(): ODataMetaModel;
  getPath(): string | undefined;
}

/** An entity type, with the model in which its navigation properties lead on. */
export interface TypeInModel {
  metaModel: ODataMetaModel;
  entityType: EntityType;
}

const UI = "com.vek.vocabularies.UI.v1";
const RANKS = new Map(["High", "Medium", "Low"].map((name, index) => [`${UI}.ImportanceType/${name}`, index + 1]));
const NO_IMPORTANCE = 4;
const TEXTS = ["String", "Date", "DateTime", "DateTimeOffset", "Guid", "TimeOfDay", "EnumMember", "Decimal", "Int64"];
const NUMBERS = ["Int", "Int16", "Int32", "Float", "Double", "Single"];

/** Looks things up in an entity type's annotations. Nothing here changes a record: all cards share them. */
const lookup = {
  UI,

  is: (record: Field | undefined, type: string): boolean => record?.RecordType === `${UI}.${type}`,

  /** The records of a collection, or those of a field group. */
  fieldsOf: (annotation: unknown): Field[] =>
    Array.isArray(annotation) ? annotation : ((annotation as { Data?: Field[] } | undefined)?.Data ?? []),

  /** Decimals stay texts, as they are in the data. */
  getPrimitiveValue(value: Expression | undefined): string | number | boolean | undefined {
    const first = (kinds: string[]) => kinds.map((kind) => value?.[kind]).find((found) => found != null);
    const [text, number, flag] = [first(TEXTS), first(NUMBERS), first(["Bool", "Boolean"])];
    if (text !== undefined) return String(text);
    if (number !== undefined) return Number(number);
    return flag === undefined ? undefined : String(flag).toLowerCase() === "true";
  },

  getImportanceRank(record: Field): number | undefined {
    const importance = record["com.vek.vocabularies.UI.v1.Importance"];
    return importance ? RANKS.get(importance.EnumMember ?? "") : NO_IMPORTANCE;
  },

  /** A new list; records of equal rank keep their order. */
  sortCollectionByImportance<Kind extends Field>(collection: Kind[]): Kind[] {
    const rankOf = (record: Field) => lookup.getImportanceRank(record) ?? NO_IMPORTANCE;
    return collection.toSorted((a, b) => rankOf(a) - rankOf(b));
  },

  typeAt(place: Place): TypeInModel {
    const [path = ""] = /^.*?\/entityType\/[^/]+/.exec(place.getPath() ?? "") ?? [];
    return { metaModel: place.getModel(), entityType: place.getModel().getProperty(path) };
  },

  placeOf: ({ metaModel, entityType }: TypeInModel): Place => ({
    getModel: () => metaModel,
    getPath: () => entityType.$path,
  }),

  propertyAt: ({ metaModel, entityType }: TypeInModel, path: string | undefined): Property | undefined =>
    (path && metaModel.getODataProperty(entityType, path)) || undefined,

  labelOf: (property: Property | undefined): string | undefined =>
    property?.["com.vek.vocabularies.Common.v1.Label"]?.String ?? property?.["vek:label"],

  /** What a property's own annotations name lies beside it. */
  beside: (path: string, name: string | undefined): string | undefined => name && path.replace(/[^/]*$/, () => name),

  /** The path of the property that holds a value's unit or currency. */
  unitPathOf: (type: TypeInModel, path: string): string | undefined =>
    lookup.beside(path, lookup.unitPathIn(lookup.propertyAt(type, path))),

  /** The same as the property itself names it. */
  unitPathIn(property: Property | undefined): string | undefined {
    const annotated = property?.["Org.OData.Measures.V1.ISOCurrency"] ?? property?.["Org.OData.Measures.V1.Unit"];
    return annotated?.Path ?? property?.["vek:unit"];
  },

  /** The path of the property that says a value in words. */
  textPathOf: (type: TypeInModel, path: string): string | undefined =>
    lookup.beside(path, lookup.propertyAt(type, path)?.["vek:text"]),

  /** The dimension whose values a property says in words. Two may have the same: customers of one name have two numbers. */
  dimensionInWords: ({ entityType }: TypeInModel, path: string): string | undefined =>
    entityType.property?.find(
      (one) => one["vek:text"] === path && one["vek:aggregation-role"] === "dimension" && one.name !== path,
    )?.name,

  /** The navigation properties at the start of a path, and the type that they lead to. */
  follow({ metaModel, entityType }: TypeInModel, path: string): { navigation: string; entityType: EntityType } {
    const steps: string[] = [];
    let reached = entityType;
    for (const step of path.split("/")) {
      const end = metaModel.getODataAssociationEnd(reached, step);
      if (!end) break;
      reached = metaModel.getODataEntityType(end.type);
      steps.push(step);
    }
    return { navigation: steps.join("/"), entityType: reached };
  },

  /** The annotation that a record names as its target. Its paths start at the given type, wherever it stands. */
  targetOf<Annotation = Field>(type: TypeInModel, record: Field): Annotation | undefined {
    const [way, term] = record.Target?.AnnotationPath?.split("@") ?? [];
    const { navigation, entityType } = lookup.follow(type, way ?? "");
    return navigation ? prefixed(entityType[term], navigation) : entityType[term];
  },

  /** The data points that a collection refers to, by importance. */
  dataPointsOf(type: TypeInModel, collection: Field[]): Field[] {
    return lookup
      .sortCollectionByImportance(collection)
      .filter((record) => lookup.is(record, "DataFieldForAnnotation"))
      .flatMap((record) => {
        const point = record.Target?.AnnotationPath?.includes(`${UI}.DataPoint`) && lookup.targetOf(type, record);
        return point ? { ...point, Label: record.Label ?? point.Title } : [];
      });
  },

  /** The data fields of a collection whose value no data point shows already, by importance. */
  dataFieldsOf(type: TypeInModel, collection: Field[]): Field[] {
    const shown = new Set(lookup.dataPointsOf(type, collection).flatMap(({ Value }) => Value?.Path || []));
    const isLeft = (record: Field) => lookup.is(record, "DataField") && !shown.has(record.Value?.Path ?? "");
    return lookup.sortCollectionByImportance(collection.filter(isLeft));
  },
};

function prefixed<Node>(node: Node, navigation: string): Node {
  if (Array.isArray(node)) return node.map((entry) => prefixed(entry, navigation)) as Node;
  if (!node || typeof node !== "object") return node;
  const isPathArgument = (node as { Type?: string }).Type === "Path";
  const entries = Object.entries(node).map(([key, value]) => {
    const isPath = key === "Path" || key === "AnnotationPath" || (isPathArgument && key === "Value");
    return [key, isPath ? `${navigation}/${value}` : prefixed(value, navigation)];
  });
  return Object.fromEntries(entries);
}

export default lookup;
