// Each record names an element of a vocabulary that an expression, an alias or a rule uses.
import constants from "./constants";

type VocabularyName = string | null | undefined;

export type Dependency = VocaDOInfo | VocaDOAttributes | VocaDOAssociation | VocaAction | VocaAlias;

/** Keyed by the element's dotted path in the vocabulary. */
export type Dependencies = Record<string, Dependency>;

class VocaDOInfo {
  category = constants.lib.CATEGORY_VOCA_DO;
  DOName: string;
  vocaName: VocabularyName;

  constructor(objectName: string, vocaName: VocabularyName) {
    this.DOName = objectName;
    this.vocaName = vocaName;
  }
}

class VocaDOAttributes {
  category = constants.lib.CATEGORY_VOCA_DO_ATTRIBUTE;
  DOName: string;
  attribute: string;
  vocaName: VocabularyName;

  constructor(objectName: string, attribute: string, vocaName: VocabularyName) {
    this.DOName = objectName;
    this.attribute = attribute;
    this.vocaName = vocaName;
  }
}

class VocaDOAssociation {
  category = constants.lib.CATEGORY_VOCA_DO_ASSOC;
  DOName: string;
  association: string;
  vocaName: VocabularyName;

  constructor(objectName: string, association: string, vocaName: VocabularyName) {
    this.DOName = objectName;
    this.association = association;
    this.vocaName = vocaName;
  }
}

class VocaAction {
  category = constants.lib.CATEGORY_VOCA_ACTIONS;
  actionName: string;
  vocaName?: string;

  constructor(actionName: string, vocaName?: VocabularyName) {
    this.actionName = actionName;
    if (vocaName) this.vocaName = vocaName;
  }
}

class VocaAlias {
  category = constants.lib.CATEGORY_VOCA_ALIASES;
  aliasName: string;
  vocaName: VocabularyName;

  constructor(aliasName: string, vocaName: VocabularyName) {
    this.aliasName = aliasName;
    this.vocaName = vocaName;
  }
}

export default { lib: { VocaDOInfo, VocaDOAttributes, VocaDOAssociation, VocaAction, VocaAlias } };
