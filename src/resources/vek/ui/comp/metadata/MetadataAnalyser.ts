/*
 * Gathers the types of a service's schemas into one list of entity types and one of complex types,
 * once in the constructor, and answers later questions from these. Types are found by their bare
 * name, and their properties are turned into new field records on each call. An unknown name gives
 * undefined, not an empty list.
 */
import type { ComplexType, EntityType, Schema } from "vek/ui/model/odata/metadata/schema";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import describeProperty from "./describeProperty";

/** A property of an entity type or a complex type. */
export interface FieldRecord {
  name: string;
  type?: string;
  entityName?: string;
  visible?: boolean;
  "vek:label"?: string;
  fieldLabel?: string;
  quickInfo?: string;
}

/** Lists the types of a service and their fields. The model's metadata must have loaded. */
export default class MetadataAnalyser {
  /** The types of all the service's schemas. */
  readonly _oSchemaDefinition: { entityType: EntityType[]; complexType: ComplexType[] };

  constructor(model: ODataModel) {
    const schemas: Schema[] = model.getMetaModel().getProperty("/dataServices/schema") ?? [];
    this._oSchemaDefinition = {
      entityType: schemas.flatMap((schema) => schema.entityType ?? []),
      complexType: schemas.flatMap((schema) => schema.complexType ?? []),
    };
  }

  getSchemaDefinition() {
    return this._oSchemaDefinition;
  }

  getAllEntityTypeNames(): string[] {
    return this._oSchemaDefinition.entityType.map(({ name }) => name);
  }

  getEntityLabelByEntityTypeName(name: string): string | undefined {
    return named(this._oSchemaDefinition.entityType, name)?.["vek:label"];
  }

  getFieldsByEntityTypeName(name: string): FieldRecord[] | undefined {
    return fieldsOf(named(this._oSchemaDefinition.entityType, name));
  }

  getFieldsByComplexTypeName(name: string): FieldRecord[] | undefined {
    return fieldsOf(named(this._oSchemaDefinition.complexType, name));
  }
}

/**
 * The name is compared without a namespace, so if two schemas have a type of the same name, the
 * first one in the metadata's order is found.
 */
const named = (types: ComplexType[], name: string) => types.find((type) => type.name === name);

function fieldsOf(type?: ComplexType): FieldRecord[] | undefined {
  return type?.property.map((property) => {
    const { label } = describeProperty(property);
    // An annotation without a `Bool` hides the field too; only the text "false" there lifts it. A
    // `vek:visible` of "false" hides the field whatever the annotation says.
    const hidden = property["com.vek.vocabularies.UI.v1.Hidden"];
    return {
      name: property.name,
      type: property.type,
      entityName: type.name,
      visible: property["vek:visible"] !== "false" && (!hidden || hidden.Bool === "false"),
      "vek:label": label,
      fieldLabel: label,
      quickInfo: property["vek:quickinfo"] ?? "",
    };
  });
}
