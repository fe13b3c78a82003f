import type { FieldRecord } from "vek/ui/comp/metadata/MetadataAnalyser";

export interface Field extends FieldRecord {
  /** On invisible fields: whether they come from a complex type. */
  isComplexType?: boolean;
  isComplexProperty?: boolean;
  /** The path from the entity to the complex type that holds the field. */
  complexTypePropertyName?: string;
}

interface Analyzer {
  _oSchemaDefinition?: { entityType?: { name: string }[] };
  getSchemaDefinition(): { complexType?: { name: string }[] } | undefined;
  getFieldsByComplexTypeName(name: string): Field[] | undefined;
  getEntityLabelByEntityTypeName(name: string): string | undefined;
  destroy?(): void;
}

/** Makes a type's fields into the flat list that key users may choose from. The given records stay as they are. */
export default class ElementPreprocessor {
  static getBindingPath({ name, complexTypePropertyName }: Field): string {
    return complexTypePropertyName ? `${complexTypePropertyName}/${name}` : name;
  }

  /** By the name of their complex type; those of entity types are under the empty name. */
  readonly invisibleFields: Record<string, Field[]> = {};
  /** While there is only one, an ignore list may leave its name out. */
  entityTypes: { key: string; label: string }[] = [];

  constructor(private analyzer?: Analyzer) {}

  _updateAndFilterFields(fields: Field[], ignored?: string[], isComplex?: boolean, bucket = ""): Field[] {
    return fields.flatMap((field) => {
      if (field.visible === false) this.keepInvisible({ ...field, isComplexType: isComplex }, bucket);
      if (field.visible === false || this._isFieldOnIgnoreList(field, ignored, isComplex)) return [];
      if (this._isFieldBlacklisted(field)) return [];
      return this._isComplexType(field) ? this._resolveComplexTypeToFlatFieldList(field, ignored) : { ...field };
    });
  }

  private keepInvisible(field: Field, bucket: string): void {
    const keyOf = (other: Field) => `${other.entityName} ${ElementPreprocessor.getBindingPath(other)}`;
    this.invisibleFields[bucket] ??= [];
    const known = this.invisibleFields[bucket];
    if (!known.some((other) => keyOf(other) === keyOf(field))) known.push(field);
  }

  _isFieldOnIgnoreList({ name, entityName }: Field, ignored: string[] = [], isComplex?: boolean): boolean {
    const isNameEnough = this.entityTypes.length === 1 && !isComplex;
    return ignored.includes(`${entityName}.${name}`) || (isNameEnough && ignored.includes(name));
  }

  /** Properties that steer other fields, and times of day. */
  _isFieldBlacklisted({ name, type }: Field): boolean {
    return /^uxfc/i.test(name) || type?.toLowerCase() === "edm.time";
  }

  _isComplexType({ type }: Field): boolean {
    return Boolean(type) && !/^edm/i.test(type as string);
  }

  _getComplexTypeName({ type = "" }: Field): string | null {
    const parts = type.split(".");
    return parts.length === 2 ? parts[1] : null;
  }

  _resolveComplexTypeToFlatFieldList(field: Field, ignored?: string[]): Field[] {
    const name = this._getComplexTypeName(field);
    if (!name || !this.analyzer?.getSchemaDefinition()?.complexType?.some((type) => type.name === name)) return [];
    const complexTypePropertyName = ElementPreprocessor.getBindingPath(field);
    return this._getFieldsFromComplexType({ name, entityName: field.entityName, complexTypePropertyName }, ignored);
  }

  _getFieldsFromComplexType({ name, entityName, complexTypePropertyName }: Field, ignored?: string[]): Field[] {
    const fields = this.analyzer?.getFieldsByComplexTypeName(name) ?? [];
    const placed = fields.map((field) => ({ ...field, isComplexProperty: true, entityName, complexTypePropertyName }));
    return this._updateAndFilterFields(placed, ignored, true, name);
  }

  /** Without names, all of the schema. */
  _getEntityTypes(given?: unknown): { key: string; label: string }[] {
    const { analyzer } = this;
    const schema = analyzer?._oSchemaDefinition;
    if (!schema) return [];
    const names = given ? this._convertEntityTypesToArray(given) : schema.entityType?.map(({ name }) => name);
    return (names ?? []).map((key) => ({ key, label: analyzer.getEntityLabelByEntityTypeName(key) || key }));
  }

  _convertEntityTypesToArray(given: unknown): string[] | undefined {
    if (typeof given === "string") return given.replaceAll(" ", "").split(",");
    return Array.isArray(given) ? given : undefined;
  }

  destroy(): void {
    this.analyzer?.destroy?.();
    this.analyzer = undefined;
    this.entityTypes = [];
  }
}
