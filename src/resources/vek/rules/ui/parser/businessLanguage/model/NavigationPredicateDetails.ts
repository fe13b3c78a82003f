/*
 * Holds a fixed set of details about one navigation, with a getter for each that is generated
 * instead of written out. The keys of DEFAULTS drive the fields, their types and the getters. The
 * constructor lays the given record over the defaults and then validates it.
 */
import constants from "../lib/constants";
import entities from "./entities";

const { build, parseUtilsLib, print } = entities;

const DEFAULTS = {
  /** The text of the navigation, without the colon of a parameter. */
  navigationPredicate: null as string | null,
  navigationFullPath: null as string | null,
  attribute: null as string | null,
  attributeType: null as string | null,
  rootObject: null as string | null,
  associationsArray: null as string[] | null,
  attributeMappingType: null as string | null,
  attributeValueList: null as string | null,
  isParameter: false,
  isCollection: false,
  isAlias: false,
  /** Told for parameters only. */
  isDataObject: null as boolean | null,
  dataObject: null as string | null,
  modifiers: null as Record<string, boolean> | null,
};

type Details = typeof DEFAULTS;
/**
 * Derives the getter signatures from DEFAULTS: isAlias: boolean becomes getIsAlias: () => boolean.
 * The loop below must build the same names at run time.
 */
type Accessors = { [Name in keyof Details as `get${Capitalize<Name>}`]: () => Details[Name] };

const ARGUMENTS = [{ name: "navigationPredicate", required: true }];

/** Has an accessor for each of the details. */
class Detailed {
  protected details = DEFAULTS;
}

// Puts the getters on the prototype, so instances share them. A key added to DEFAULTS gets its
// getter and type without further work, but getString names its details one by one and must be
// extended by hand.
for (const name of Object.keys(DEFAULTS) as (keyof Details)[]) {
  Object.assign(Detailed.prototype, {
    [`get${entities.utilsLib.capitaliseFirstLetter(name)}`](this: { details: Details }) {
      return this.details[name];
    },
  });
}

/** What a path of the vocabulary, a term or a parameter leads to. */
class NavigationPredicateDetails extends (Detailed as new () => Detailed & Accessors) {
  constructor(record: Partial<Details>) {
    super();
    // Makes a new object, so DEFAULTS stays unchanged. With { navigationPredicate: "a.b" },
    // getIsCollection() gives false and getAttribute() gives null. A key passed explicitly as
    // undefined replaces its default.
    this.details = { ...DEFAULTS, ...record };
    // Runs after the details are set: if validation throws, build logs the error and the getters
    // still work.
    build(() => parseUtilsLib.validateArgumentsType(record, this.getType(), ARGUMENTS));
  }

  getType(): string {
    return constants.lib.objectNamesEnum.navigationPredicateDetails;
  }

  getString(): string {
    const { details } = this;
    return [
      print`${this.getType()}: \n { \n NavigationPredicate: ${details.navigationPredicate}`,
      print`, \n NavigationFullPath: ${details.navigationFullPath}`,
      print`, \n Attribute: ${details.attribute}, \n AttributeType: ${details.attributeType}`,
      print`, \nAttributeMappingType:${details.attributeMappingType}`,
      print`, \nattributeValueList:${details.attributeValueList}`,
      print`, \nRootObject: ${details.rootObject}, \n AssociationsArray: ${details.associationsArray}`,
      print` , \n isParameter: ${details.isParameter} , \n isCollection: ${details.isCollection}`,
      print` , \n isAlias: ${details.isAlias} , \n isDataObject: ${details.isDataObject}`,
      print` , \n dataObject: ${details.dataObject} , \n modifiers: ${JSON.stringify(details.modifiers)}} \n`,
    ].join("");
  }
}

export default NavigationPredicateDetails;
