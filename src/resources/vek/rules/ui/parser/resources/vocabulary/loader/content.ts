// The shape of a vocabulary's content. Members that are missing or null count as empty.
import type { MappingParameters } from "../records/dataObjects";
import type { Size } from "../records/fields";

type Text = string | null;

export interface VocabularyContent {
  dataObjects?: DataObject[];
  outputs?: Output[];
  actions?: Action[];
  valueLists?: Record<string, ValueList>;
  aliases?: Alias[];
  globalScope?: unknown;
  /** The vocabulary shares the scope of the first. */
  dependsOn?: { package: string; name: string; suffix: string }[];
}

export interface VocaResourceId {
  name: string;
  package: string;
  suffix: string | null;
}

export interface DataObject {
  name?: Text;
  description?: Text;
  mappingInfo?: { name?: Text; schema?: Text; type?: Text; parameters?: MappingParameters | "" | null };
  attributes?: Attribute[];
  associations?: Association[];
}

/** An attribute or an input parameter. A value list, if it names one, decides its types and size. */
export interface Field {
  name?: Text;
  dataType?: Text;
  businessDataType?: Text;
  size?: Size;
  valueList?: Text;
  valueListId?: string;
}

export interface Attribute extends Field {
  description?: Text;
  sourceType?: Text;
  dataMapping?: { column?: Text };
}

export interface Association {
  name?: Text;
  target?: Text;
  cardinality?: Text;
  attributeMappings?: { source?: Text; target?: Text }[];
}

/** What outputs and actions have in common. */
export interface Result {
  name?: Text;
  description?: Text;
  /** The mapping is an expression. */
  staticParams?: { name?: Text; mapping?: Text }[];
  inputParams?: (Field & { isCollection?: unknown })[];
}

export interface Output extends Result {
  id?: Text;
}

export interface Action extends Result {
  runtimeExecutable?: { libName?: Text; libPath?: Text };
}

export interface ValueList extends Pick<Field, "dataType" | "businessDataType" | "size"> {
  mappingInfo?: { schema?: Text; name?: Text; valueColumn?: Text; descriptionColumn?: Text; type?: string };
}

export interface Alias {
  name: string;
  /** An expression or a decision table. */
  content?: string | object | null;
  type?: string;
  description?: Text;
  externalMetadata?: unknown;
  renderingData?: unknown;
}
