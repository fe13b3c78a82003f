// Types only: a metadata document as records. Attributes stay texts; their names start with a small letter.
import type { Value } from "../../types";

/** An attribute of a foreign namespace, such as `vek:label`. */
export interface Extension {
  name: string;
  value: string;
  namespace: string;
}

export interface Named {
  name: string;
  extensions?: Extension[];
  /** Further attributes and, in the meta model, annotations by their term. */
  [more: string]: Value;
}

export interface Property extends Named {
  type: string;
}

export interface NavigationProperty extends Named {
  relationship: string;
  toRole: string;
}

export interface ComplexType extends Named {
  namespace: string;
  baseType?: string;
  /** With the inherited ones. */
  property: Property[];
}

export interface EntityType extends ComplexType {
  /** The qualified name. */
  entityType: string;
  key: { propertyRef: Named[] };
  navigationProperty?: NavigationProperty[];
}

export interface AssociationEnd {
  role: string;
  type: string;
  multiplicity: string;
  /** What is to become of the records at the other end when this one's is deleted. */
  onDelete?: { action: string };
}

export interface Association extends Named {
  end: AssociationEnd[];
  /** The properties by which the one end's records name those at the other. */
  referentialConstraint?: Record<"principal" | "dependent", { role: string; propertyRef: Named[] }>;
}

export interface EntitySet extends Named {
  entityType: string;
}

export interface FunctionImport extends Named {
  httpMethod?: string;
  returnType?: string;
  entitySet?: string;
  entitySetPath?: string;
  parameter?: Property[];
}

export interface EntityContainer extends Named {
  namespace: string;
  entitySet?: EntitySet[];
  functionImport?: FunctionImport[];
  associationSet?: (Named & { association: string; end: { role: string; entitySet: string }[] })[];
}

export interface Schema {
  namespace: string;
  entityType?: EntityType[];
  complexType?: ComplexType[];
  association?: Association[];
  entityContainer?: EntityContainer[];
}

export interface ServiceMetadata {
  version?: string;
  dataServices: { schema: Schema[] };
}
