import type VocabularyService from "../../resources/vocabulary/service/VocabularyService";

export type { VocabularyService };

/** What a path of the vocabulary, a term or a parameter leads to. Where it leads nowhere: what could be meant. */
export interface NavigationObject {
  /** The dotted path; for a term, the path that it stands for. */
  navigation: string;
  term?: string;
  root: {
    name: string | null;
    isValid: boolean;
    isAlias?: boolean;
    isDTAlias?: boolean;
    isParameter?: boolean;
    vocabulary?: string | null;
    businessDataType?: string | null;
    altDO?: Alternative[];
    altAlias?: Alternative[];
    altValueList?: Alternative[];
    altDTAlias?: Alternative[];
  };
  associations: { isValid: boolean; path: Step[] };
  attribute: {
    name: string | null;
    isValid: boolean;
    dataType: string | null;
    size: unknown;
    businessDataType: string | null;
    sourceType?: string | null;
    vocabulary?: string | null;
    valueListName?: string | null;
    altAttr?: Alternative[];
    altAssoc?: Alternative[];
  };
  isValid: boolean;
  isCollection: boolean;
  isDataObject?: boolean;
  isParameter?: boolean;
  modifiers?: Record<string, boolean>;
  message: { id: string | null; params: unknown[] };
  /** Place of the token that made this the context of what follows. */
  index?: number;
}

/** One association of a path. */
export interface Step {
  name: string;
  isValid?: boolean;
  vocabulary?: string | null;
  /** The data object reached. */
  object?: string;
  isCollection?: boolean;
  alt?: Alternative[];
}

/** A name or a value that could stand at some place. */
export interface Alternative {
  name: string;
  tokenType?: string;
  type?: string | null;
  info?: object;
}

/** What the parser can take at some place. */
export interface TypeRequirement {
  /** A business data type; none stands for data objects. */
  type?: string | null;
  isCollection: boolean;
  isDTAlias: boolean;
}

/** An attribute whose values come from a list. */
export interface ValueListAttribute {
  navPath: string;
  attributeValueList: string;
}

/** A parameter of a rule: a simple value, a data object, or a structure or collection of further parameters. */
export interface Parameter {
  name: string;
  dataType: string;
  size?: unknown;
  businessDataType?: string | null;
  dataObject?: { name: string };
  params?: Parameter[];
}
