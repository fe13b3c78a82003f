/*
 * Builds data objects, associations and attributes from constant column tables and from what the
 * runtime context reports, not from stored vocabulary records. Objects and attributes are loaded
 * separately and meet by name: an object's associations join on attribute names that the column
 * tables define. Each result is built on first request and the same instance is handed out until
 * `clearAll` drops it.
 */
import plainObjects from "../../../infrastructure/util/plainObjects";
import ruleConstants from "../../rule/lib/constantsBase";
import constants from "../lib/constants";
import runtimeServicesUtils from "../lib/runtimeServicesUtils";
import vocaObjects, { type AssocInfo, type AttrInfo, type ObjectInfo } from "../lib/vocaObjects";
import RecordStore from "./RecordStore";

type Column = [name: string, column: string, dataType: string, size: number];
type Attributes = Record<string, AttrInfo>;

const VOCA = constants.lib;
const RULE = ruleConstants.lib;
const { DO_RULE, DO_RULE_TEMPLATE, DO_VOCABULARY } = VOCA;
/**
 * One instance serves all stores, as it is created when the module loads.
 */
const utils = new runtimeServicesUtils.lib.runtimeServicesUtilsLib();

/**
 * This and the next four columns appear in both the rule and the template table, so a change to
 * one affects both objects.
 */
const ID: Column = [VOCA.ATT_ID, RULE.COL_ID, "CHAR", 32];
const PACKAGE: Column = [VOCA.ATT_PACKAGE, RULE.COL_PACKAGE, "NVARCHAR", 256];
const NAME: Column = [VOCA.ATT_NAME, RULE.COL_NAME, "NVARCHAR", 256];
const DESCRIPTION: Column = [VOCA.ATT_DESC, RULE.COL_DESCRIPTION, "NVARCHAR", 256];
const OUTPUT: Column = [VOCA.ATT_OUTPUT, RULE.COL_OUTPUT, "NVARCHAR", 256];

const RULE_COLUMNS: Column[] = [
  ID,
  PACKAGE,
  NAME,
  [VOCA.ATT_RULE__TEMPLATE_ID, RULE.COL_RULE_TEMPLATE_ID, "CHAR", 32],
  DESCRIPTION,
  [VOCA.ATT_RULE__STATUS, RULE.COL_STATUS, "NVARCHAR", 32],
  OUTPUT,
  [VOCA.ATT_SINGLE_CONSUMPTION, RULE.COL_SINGLE_CONSUMPTION, "TINYINT", 1],
  [VOCA.ATT_VOCABULARY, RULE.COL_VOCABULARY, "NVARCHAR", 256],
  [VOCA.ATT_MANUAL_ASSIGNMENT, RULE.COL_MANUAL_ASSIGNMENT, "TINYINT", 1],
];
/**
 * The vocabulary attribute has the same name as the one of a rule but reads another column, the
 * default vocabulary.
 */
const TEMPLATE_COLUMNS: Column[] = [
  ID,
  PACKAGE,
  NAME,
  DESCRIPTION,
  [VOCA.ATT_VOCABULARY, RULE.COL_DEFAULT_VOCABULARY, "NVARCHAR", 256],
  OUTPUT,
];
/**
 * The full name must stay here, since the rule's association to its vocabulary joins on it.
 */
const VOCABULARY_COLUMNS: Column[] = [
  [VOCA.ATT_VOCA_SCOPE, VOCA.VOCABULARY_COL_SCOPE, "NVARCHAR", 512],
  [VOCA.ATT_VOCA_FULL_NAME, VOCA.VOCABULARY_COL_PATH_FULL_NAME, "NVARCHAR", 512],
];

/** Adds the data objects that every vocabulary sees: rule, rule template, vocabulary and each defined template. */
class BuiltInObjects extends RecordStore {
  globalObjects: Record<string, ObjectInfo> | null = null;
  globalRuleAttributes: Attributes | null = null;
  globalStaticRuleTemplateAttributes: Attributes | null = null;
  /**
   * A list and not a map, so that attributes of different templates can share a name; they are
   * told apart by `objectName`.
   */
  globalDynamicRuleTemplateAttributes: AttrInfo[] | null = null;
  globalStaticVocabularyAttributes: Attributes | null = null;

  /**
   * A null field is what makes the loaders build again, so any cache added to this class must be
   * reset here too.
   */
  override clearAll(): void {
    super.clearAll();
    this.globalObjects = null;
    this.globalRuleAttributes = null;
    this.globalStaticRuleTemplateAttributes = null;
    this.globalDynamicRuleTemplateAttributes = null;
    this.globalStaticVocabularyAttributes = null;
  }

  loadAllGlobalObjects(): Record<string, ObjectInfo> {
    if (this.globalObjects) return this.globalObjects;
    const schema = this.rtContext.getZELKSchema();
    // These objects have no vocabulary, an empty id and no scope or flag, which leaves them marked
    // private.
    const object = (source: string, name: string, table: string) =>
      new vocaObjects.lib.ObjectInfo(null, null, source, "", name, table, schema);

    const vocabulary = object(VOCA.ZELK_MODEL, DO_VOCABULARY, VOCA.TABLE_VOCABULARY);
    const template = object(VOCA.ZELK_MODEL, DO_RULE_TEMPLATE, RULE.TABLE_RULE_TEMPLATE);
    const rule = object(VOCA.ZELK_MODEL, DO_RULE, RULE.TABLE_RULE);
    // A vocabulary leads to no other object; the empty map says so, where null would mean not
    // loaded.
    vocabulary.associations = {};
    // A template's id matches the template id of its rules. `addStaticRuleAssocs` adds the same
    // join in the other direction.
    associate(template, DO_RULE, DO_RULE, VOCA.CARDINALITY_ONE_TO_MANY, [VOCA.ATT_ID, VOCA.ATT_RULE__TEMPLATE_ID]);
    this.addStaticRuleAssocs(rule);

    const objects = [vocabulary, template, rule];
    for (const { pack, name } of this.rtContext.getDefinedTemplates()) {
      objects.push(object(VOCA.RULE_TEMPLATE, name, utils.makeGlobalObjectRTName(pack, name)));
      // The association bears the template's name, and both sides join on their id: a rule and its
      // entry in the template's object share one.
      associate(rule, name, name, VOCA.CARDINALITY_ONE_TO_ONE, [VOCA.ATT_ID, VOCA.ATT_ID]);
    }
    // Stored only when complete, so an error on the way leaves the cache null and the next call
    // starts afresh.
    this.globalObjects = plainObjects.byName(objects);
    return this.globalObjects;
  }

  /**
   * Many rules share one template, found by id, and one vocabulary, found by its full name rather
   * than its id.
   */
  addStaticRuleAssocs(object: ObjectInfo): void {
    const toOne = VOCA.CARDINALITY_MANY_TO_ONE;
    associate(object, DO_RULE_TEMPLATE, DO_RULE_TEMPLATE, toOne, [VOCA.ATT_RULE__TEMPLATE_ID, VOCA.ATT_ID]);
    associate(object, VOCA.ASSOC_VOCABULARY, DO_VOCABULARY, toOne, [VOCA.ATT_VOCABULARY, VOCA.ATT_VOCA_FULL_NAME]);
  }

  loadRuleAttributes(): Attributes {
    if (!this.globalRuleAttributes) {
      // The map has to exist first, because the next call writes into it.
      this.globalRuleAttributes = {};
      this.addStaticRuleAttributes();
    }
    return this.globalRuleAttributes;
  }

  /** `globalRuleAttributes` must be a map already. */
  addStaticRuleAttributes(): void {
    Object.assign(this.globalRuleAttributes as Attributes, attributesOf(DO_RULE, RULE_COLUMNS, RULE.TABLE_RULE));
  }

  addStaticRuleTemplateAttributes(): Attributes {
    this.globalStaticRuleTemplateAttributes ??= attributesOf(
      DO_RULE_TEMPLATE,
      TEMPLATE_COLUMNS,
      RULE.TABLE_RULE_TEMPLATE,
    );
    return this.globalStaticRuleTemplateAttributes;
  }

  addDynamicRuleTemplateAttributes(): AttrInfo[] {
    // A null answer is kept as an empty list, so the context is not asked again before `clearAll`.
    this.globalDynamicRuleTemplateAttributes ??= this.rtContext.getDynamicRuleTemplateAttributes() ?? [];
    return this.globalDynamicRuleTemplateAttributes;
  }

  addStaticVocabularyAttributes(): Attributes {
    this.globalStaticVocabularyAttributes ??= attributesOf(DO_VOCABULARY, VOCABULARY_COLUMNS);
    return this.globalStaticVocabularyAttributes;
  }

  /**
   * The three fixed objects have their own tables; any other name is looked up among the template
   * attributes, and an unknown one gives an empty array.
   */
  protected builtInAttributesOf(objectName: string): AttrInfo[] {
    if (objectName === DO_VOCABULARY) return Object.values(this.addStaticVocabularyAttributes());
    if (objectName === DO_RULE) return Object.values(this.loadRuleAttributes());
    if (objectName === DO_RULE_TEMPLATE) return Object.values(this.addStaticRuleTemplateAttributes());
    return this.addDynamicRuleTemplateAttributes().filter((attribute) => attribute.objectName === objectName);
  }
}

/**
 * `join` holds the owner's attribute first, then the target's. For [a, b] the record has source a
 * and target b.
 */
function associate(owner: ObjectInfo, name: string, target: string, cardinality: string, join: [string, string]): void {
  const association: AssocInfo = new vocaObjects.lib.AssocInfo("", "", name, target, cardinality);
  association.attrs = [new vocaObjects.lib.AssocAttrInfo("", ...join)];
  owner.associations ??= {};
  plainObjects.set(owner.associations, name, association);
}

/** Without a table, each column stands for itself. */
function attributesOf(objectName: string, columns: Column[], table?: string): Attributes {
  return plainObjects.byName(
    columns.map(([name, column, dataType, size]) => {
      // TINYINT columns hold flags and become Boolean; CHAR and NVARCHAR both become String. The
      // ID column of a rule thus gives a String of size 32.
      const type = dataType === "TINYINT" ? VOCA.BusinessDataType.Boolean : VOCA.BusinessDataType.String;
      return new vocaObjects.lib.AttrInfo(
        "",
        name,
        objectName,
        column,
        "",
        dataType,
        type,
        size,
        "Data",
        table ?? column,
      );
    }),
  );
}

export default BuiltInObjects;
