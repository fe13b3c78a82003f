import SchemaIndex from "../odata/metadata/SchemaIndex";
import type { EntitySet, EntityType, Named, Property, ServiceMetadata } from "../odata/metadata/schema";
import ODataUtils from "../odata/ODataUtils";

interface ServiceModel {
  getServiceMetadata(): unknown;
}

/** The value of one of a record's `vek:` attributes. */
const attributeOf = (record: Named | undefined, name: string): string | undefined =>
  record?.extensions?.find((extension) => extension.name === name)?.value;

class ReferenceByModel {
  constructor(readonly oModel: ServiceModel) {}
}

/** An OData V2 service seen as its queries: the entity sets whose type has the semantics "aggregate". */
class Model {
  static ReferenceByModel = ReferenceByModel;
  private readonly index: SchemaIndex;

  /** The model's metadata must have been loaded. */
  constructor(private readonly reference: ReferenceByModel) {
    this.index = SchemaIndex.of(reference.oModel.getServiceMetadata() as ServiceMetadata);
  }

  getODataModel(): ServiceModel {
    return this.reference.oModel;
  }

  findQueryResultByName(name: string): QueryResult | undefined {
    const set = this.index.entitySet(name);
    const type = this.typeWith(set, "aggregate");
    return set && type && new QueryResult(this, set, type, this.parameterizationOf(type));
  }

  /** @param name The qualified name of the results' entity type, by which a query is known at the end of any path. */
  findQueryResultByType(name: string | undefined): QueryResult | undefined {
    const set = this.index
      .entitySets()
      .find(({ entityType }) => this.index.find<EntityType>("entityType", entityType)?.entityType === name);
    return set && this.findQueryResultByName(set.name);
  }

  /** A query's parameters are the key of another entity set, from which a navigation property leads to it. */
  private parameterizationOf(result: EntityType): Parameterization | undefined {
    for (const set of this.index.entitySets()) {
      const type = this.typeWith(set, "parameters");
      const leadsToResult = ({ name }: Named) => this.index.associationEnd(type, name)?.type === result.entityType;
      const navigation = type?.navigationProperty?.find(leadsToResult);
      if (type && navigation) return { entitySet: set.name, parameters: type.property, navigation: navigation.name };
    }
    return undefined;
  }

  private typeWith(set: EntitySet | undefined, semantics: string): EntityType | undefined {
    const type = this.index.find<EntityType>("entityType", set?.entityType);
    return attributeOf(type, "semantics") === semantics ? type : undefined;
  }
}

interface Parameterization {
  entitySet: string;
  parameters: Property[];
  navigation: string;
}

/** A dimension or a measure. */
class Field {
  constructor(private readonly property: Property) {}

  getName(): string {
    return this.property.name;
  }

  getType(): string {
    return this.property.type;
  }

  /** @param name Of a `vek:` attribute, without the prefix. */
  getAttribute(name: string): string | undefined {
    return attributeOf(this.property, name);
  }
}

class QueryResult {
  constructor(
    private readonly model: Model,
    private readonly set: EntitySet,
    private readonly type: EntityType,
    private readonly parameterization?: Parameterization,
  ) {}

  getModel(): Model {
    return this.model;
  }

  getEntitySet(): { getQName(): string } {
    return { getQName: () => this.set.name };
  }

  getEntityType(): { getQName(): string; getSchema(): { namespace: string } } {
    return { getQName: () => this.type.entityType, getSchema: () => ({ namespace: this.type.namespace }) };
  }

  getParameterization(): Parameterization | undefined {
    return this.parameterization;
  }

  getAllDimensions(): Record<string, Field> {
    return this.withRole("dimension");
  }

  getAllMeasures(): Record<string, Field> {
    return this.withRole("measure");
  }

  getSortablePropertyNames(): string[] {
    return this.type.property.flatMap((property) =>
      attributeOf(property, "sortable") === "false" ? [] : property.name,
    );
  }

  private withRole(role: string): Record<string, Field> {
    const found = this.type.property.filter((property) => attributeOf(property, "aggregation-role") === role);
    return Object.fromEntries(found.map((property) => [property.name, new Field(property)]));
  }
}

/** Values for a query's parameters. */
class ParameterizationRequest {
  private readonly values = new Map<string, unknown>();

  constructor(private readonly parameterization: Parameterization) {}

  /** @param upperValue For a parameter that starts an interval, and names the one that ends it. */
  setParameterValue(name: string, value: unknown, upperValue?: unknown): void {
    const parameter = this.parameterization.parameters.find((property) => property.name === name);
    if (!parameter) throw new Error(`Invalid parameter name ${name}`);
    const upper = attributeOf(parameter, "upper-boundary");
    if (upperValue != null && !upper) throw new Error(`The parameter ${name} takes no interval`);
    this.values.set(name, value);
    if (upper) this.values.set(upper, upperValue ?? value);
  }

  getURIToParameterizationEntry(): string {
    const key = this.parameterization.parameters.map((parameter) => {
      const { name, type } = parameter;
      const value = this.values.get(name) ?? (attributeOf(parameter, "parameter") === "optional" ? "" : undefined);
      if (value === undefined) throw new Error(`The parameter ${name} has no value`);
      return `${name}=${encodeURIComponent(ODataUtils.formatValue(value, type))}`;
    });
    return `/${this.parameterization.entitySet}(${key.join()})`;
  }
}

class QueryResultRequest {
  private parameters: ParameterizationRequest | undefined;

  constructor(private readonly result: QueryResult) {}

  getQueryResult(): QueryResult {
    return this.result;
  }

  setParameterizationRequest(parameters: ParameterizationRequest): void {
    this.parameters = parameters;
  }

  getURIToQueryResultEntitySet(): string {
    const parameterization = this.result.getParameterization();
    if (!parameterization) return `/${this.result.getEntitySet().getQName()}`;
    if (!this.parameters) throw new Error("Missing parameterization request");
    return `${this.parameters.getURIToParameterizationEntry()}/${parameterization.navigation}`;
  }
}

export type { Field, Model as QueryModel, QueryResult };

/** Finds the analytical queries of an OData V2 service, and writes the paths to their results. */
export default { Model, ParameterizationRequest, QueryResultRequest };
