import type { EntitySet, EntityType, Property } from "vek/ui/model/odata/metadata/schema";
import type ODataMetaModel from "vek/ui/model/odata/ODataMetaModel";
import type { Values } from "vek/ui/model/types";

export interface Filterable {
  property: Property;
  isMandatory: boolean;
  /** Whether the field stands in the bar from the start. */
  isShown: boolean;
  defaultValue?: string;
}

const UI = "com.vek.vocabularies.UI.v1";
/** How many fields are shown where the annotations name none. */
const FIRST_FIELDS = 3;

const pathsIn = (list: Values[] = []): string[] => list.map(({ PropertyPath }) => PropertyPath);

/**
 * The properties by which an entity type can be filtered, the selection fields first.
 * @param typeName With or without its namespace; empty to take the type of the set.
 */
export default function filterableProperties(meta: ODataMetaModel, typeName: string, setName: string): Filterable[] {
  const sets: EntitySet[] = meta.getODataEntityContainer()?.entitySet ?? [];
  const types: EntityType[] = meta.getProperty("/dataServices/schema").flatMap((one: Values) => one.entityType ?? []);
  const wanted = typeName || sets.find(({ name }) => name === setName)?.entityType;
  const type = types.find(({ name, entityType }) => wanted === entityType || wanted === name);
  if (!type) throw new Error(`The service has no entity type for "${typeName || setName}"`);

  const set = sets.find(({ name, entityType }) => (setName ? name === setName : entityType === type.entityType));
  const restrictions = set?.["Org.OData.Capabilities.V1.FilterRestrictions"];
  const [required, barred] = [restrictions?.RequiredProperties, restrictions?.NonFilterableProperties].map(pathsIn);
  const selected = pathsIn(type[`${UI}.SelectionFields`]);
  const rankOf = ({ name }: Property) => (selected.includes(name) ? selected.indexOf(name) : selected.length);

  return type.property
    .filter(({ type }) => type.startsWith("Edm.") && type !== "Edm.Binary")
    .filter((property) => property["vek:filterable"] !== "false" && !barred.includes(property.name))
    .filter((property) => !property[`${UI}.Hidden`] || property[`${UI}.Hidden`].Bool === "false")
    .sort((a, b) => rankOf(a) - rankOf(b))
    .map((property, index) => ({
      property,
      isMandatory: property["vek:required-in-filter"] === "true" || required.includes(property.name),
      isShown: selected.length ? selected.includes(property.name) : index < FIRST_FIELDS,
      defaultValue: Object.values<string>(property["com.vek.vocabularies.Common.v1.FilterDefaultValue"] ?? {})[0],
    }));
}
