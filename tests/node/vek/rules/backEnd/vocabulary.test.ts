import constants from "vek/rules/ui/parser/resources/vocabulary/lib/constants";
import rtsVocaCoreFactory from "vek/rules/ui/parser/resources/vocabulary/lib/rtsVocaCoreFactory";
import vocabularyUtils from "vek/rules/ui/parser/resources/vocabulary/lib/utils";
import initiator from "vek/rules/ui/parser/resources/vocabulary/lib/vocabularyDataProviderInitiator";
import vocaObjects, { type Store } from "vek/rules/ui/parser/resources/vocabulary/lib/vocaObjects";
import type { VocabularyContent } from "vek/rules/ui/parser/resources/vocabulary/loader/content";
import log from "vek.util.log";
import { beforeEach, describe, expect, test, vi } from "vitest";
import { load, messages, object, shop, startAnew, table } from "./fixtures";

const { GLOBAL, PUBLIC, DO_RULE, DO_RULE_TEMPLATE, DO_VOCABULARY, ASSOC_VOCABULARY } = constants.lib;

vi.spyOn(log, "error").mockImplementation(() => {});
beforeEach(startAnew);

describe("loading", () => {
  test("a payload becomes the current provider, whichever case its names begin in", () => {
    const Attributes = [{ Name: "id", BusinessDataType: "Number", MappingInfo: { name: "ID" } }, { name: "__proto__" }];
    const Associations = [
      {
        Name: "buyer",
        TargetDataObjectId: 1,
        Cardinality: "n..1",
        AttributeMappings: [{ Source: "by", Target: "id" }],
      },
    ];
    const DataObjects = [
      { id: 2, name: "order", usage: "DBCTX", Associations },
      { Id: 1, Name: "customer", Usage: "DBCTX", Attributes },
      { Id: "r", Name: "offer", Usage: "RESULT", Attributes: [{ Name: "rate", BusinessDataType: "Number" }] },
      { Id: 4, Name: "other", Usage: "OTHER" },
    ];
    const init = (vocaLoadingType: string) =>
      new initiator.lib.vocaDataProviderInitiatorLib().init({
        vocaLoadingType,
        resourceID: "V",
        resourceContent: { DataObjects },
      });
    const provider = init("json");

    expect(Object.keys(provider?.getVocabulary("V")?.objects ?? {})).toEqual([
      "order",
      "customer",
      DO_VOCABULARY,
      DO_RULE_TEMPLATE,
      DO_RULE,
    ]);
    expect(provider?.getAttributes("V", "customer").map(({ runtimeName }) => runtimeName)).toEqual(["ID", "__proto__"]);
    expect(provider?.getAssociation("V", "order", "buyer", true)).toMatchObject({
      target: "customer",
      cardinality: "ManyToOne",
      attrs: [{ source: "by" }],
    });
    expect(provider?.getOutput("V", "offer")).toMatchObject({
      id: "r",
      requiredParams: [{ name: "rate", size: null, isCollection: false }],
    });
    expect([
      provider?.getObject("V", "constructor"),
      provider?.getTerm("V", "toString"),
      provider?.getVocabulary("valueOf"),
    ]).toEqual([null, null, null]);
    expect(init("unknown")).toBe(provider);
    provider?.clearAll();
    expect(provider?.getVocabulariesNames()).toEqual([]);
  });

  test("a value list types its attributes and converts its values", () => {
    const provider = load(
      {
        valueLists: {
          sizes: { dataType: "integer", size: 2, mappingInfo: { descriptionColumn: "TEXT" } },
          codes: { dataType: "integer" },
        },
        dataObjects: [
          {
            name: "shirt",
            attributes: [
              { name: "size", valueList: "sizes" },
              { name: "code", valueList: "codes" },
            ],
          },
        ],
      },
      { readValueListValues: () => ({ "Men's": 0, 'M\t"\\': 1, Small: 2 }) },
    );
    expect(provider.getAttributes("shop", "shirt")).toMatchObject([
      { businessDataType: "String", size: 2 },
      { businessDataType: "Number" },
    ]);
    expect(provider.getValueListDescriptions("shop", "sizes", "m")).toEqual(["Men's", String.raw`M\t\"\\`]);
    expect(["sizes", "codes"].map((name) => provider.IsValueListDescriptionExist("shop", name))).toEqual([true, false]);
    expect(provider.GetValueFromValueListDescription("shop", "sizes", String.raw`'Men\'s'`)).toBe("0");
    expect(["'2'", "'3'"].map((key) => provider.GetDescriptionFromValueListValue("shop", "sizes", key))).toEqual([
      "Small",
      null,
    ]);
  });

  test("aliases may name later ones, in expressions and in tables", () => {
    const rates = table(["senior", { type: "output", name: "rate" }], ["= true", null], ["= false", "twice"]);
    const aliases = [
      { name: "rates", content: { ...rates, hitPolicy: "allMatch" }, renderingData: { width: 3 } },
      { name: "senior", content: "twice > 120" },
      { name: "twice", content: "customer.age * 2" },
    ];
    const actions = [{ name: "notify", staticParams: [{ name: "when", mapping: "senior" }] }];
    expect(load({ ...shop(), aliases, actions }).getAliases("shop").aliases).toMatchObject([
      { name: "twice", businessDT: "Number", isCollection: false, type: "expression" },
      { name: "senior", businessDT: "Boolean" },
      { name: "rates", businessDT: "Number", isCollection: true, type: "decisionTable", renderingData: { width: 3 } },
    ]);
    expect(messages()).toEqual([]);
  });

  const sending = (mapping: string) => ({ actions: [{ name: "send", staticParams: [{ name: "to", mapping }] }] });
  const joined = { name: "a", associations: [{ name: "self", target: "a", attributeMappings: [{ target: "id" }] }] };
  test.each<[VocabularyContent, string]>([
    [{ dataObjects: [object("a", "", "b")] }, 'The association "b" of "a" leads to'],
    [{ dataObjects: [joined] }, 'uses the attribute "id"'],
    [{ outputs: [{ inputParams: [{ name: "x", valueList: "constructor" }] }] }, 'value list "constructor" used by "x"'],
    [sending("1 +"), 'The expression "1 +" in "actions" is not valid. The expression is incomplete.'],
    [sending("customer.order.amount"), 'The parameter "to" of "send" must be a single value'],
    [
      {
        aliases: [
          { name: "hen", content: "egg + 1" },
          { name: "egg", content: "hen + 1" },
        ],
      },
      '"hen" refers to itself',
    ],
    [
      { aliases: [{ name: "hen", content: "custmer.age" }] },
      `The alias "hen" is not valid. The expression cannot begin`,
    ],
    [{ aliases: [{ name: "hen", content: table([{ type: "output", name: "x" }], ["5"], ["'a'"]) }] }, "same type"],
  ])("fault %# ends the load with its message", (content, text) => {
    expect(() => load({ ...shop(), ...content })).toThrow(
      expect.objectContaining({ name: "ZelkException", addToResponse: false }),
    );
    expect(messages().at(-1)?.description).toContain(text);
  });
});

describe("several vocabularies", () => {
  const { VocaInfo, ObjectInfo, ActionInfo, AliasInfo } = vocaObjects.lib;
  // Vocabulary, scope, private. Each has an object and an action of its name, and an alias "same".
  const owners = [
    ["open", "S", false],
    ["own", "S", true],
    ["secret", "S", true],
    ["far", "T", false],
    ["world", GLOBAL, true],
  ] as const;
  const loadAll = (store: Store) => {
    store.allVocabularies = Object.fromEntries(
      owners.map(([name, scope, hidden]) => [name, new VocaInfo(name, name, null, scope, true, hidden)]),
    );
    store.allObjects = owners.map(
      ([name, scope, hidden]) => new ObjectInfo(name, name, "", name, name, "", "", scope, hidden),
    );
    store.allActions = owners.map(
      ([name, scope, hidden]) => new ActionInfo(name, name, name, name, "", "", scope, hidden),
    );
    store.allAliases = owners.map(
      ([name, scope, hidden]) => new AliasInfo(name, name, name, "same", "1", null, false, scope, hidden),
    );
  };

  test("each sees what its scope shares", () => {
    const provider = load({}, { loadAll });
    const seenBy = (name: string) => {
      const { objects, actions, aliases } = provider.getVocabulary(name, true) ?? {};
      return [Object.keys(objects ?? {}).join(), Object.keys(actions ?? {}).join(), aliases?.same.vocaName];
    };
    expect(seenBy("own")).toEqual(["open,own,secret,world", "open,own,world", "own"]);
    expect(seenBy("world")).toEqual(["world", "world", "world"]);
    expect(provider.getAllActionNames("S")).toEqual({ open: "open" });
    expect(provider.getAllObjectModelNames("S", "open", "own")).toEqual({
      own: "own",
      [DO_RULE]: null,
      [DO_RULE_TEMPLATE]: null,
      [DO_VOCABULARY]: null,
    });
    expect(provider.getVocabulariesNames(PUBLIC).map(({ name }) => name)).toEqual(["open", "far", "world"]);
    expect(provider.getVocabulariesNames("T", false)).toEqual([{ name: "far" }]);
  });

  test("changed aliases go before stored ones", () => {
    const changed = { name: "same" };
    const transient = { getAlias: () => changed, getAliasesMap: () => ({ same: changed }), isChangedAlias: () => true };
    const provider = load({}, { loadAll, getTransientVocabulary: () => transient });
    expect(provider.getAliases("own", "SA").aliases).toEqual([changed]);
    expect(provider.getVocabulary("own")?.aliases?.same.vocaName).toBe("open");
  });

  test("the runtime services take any context with a connection and add its templates", () => {
    const provider = load(
      {},
      { loadAll, connection: null, getDefinedTemplates: () => [{ pack: "p", name: "Discount" }] },
    );
    const factory = new rtsVocaCoreFactory.lib.rtsVocaCoreFactoryLib();
    expect(factory.getVocabularyRuntimeServices()).toBeUndefined();
    const service = factory.getVocabularyRuntimeServices(provider.rtContext);
    const template = service?.loadObjectIgnoreCase("far", "DISCOUNT", true, true);
    expect(template?.runtimeName).toBe("p::Discount");
    expect(Object.keys(template?.associations ?? {})).toEqual([DO_RULE_TEMPLATE, ASSOC_VOCABULARY]);
    expect(service?.getAssociation("far", DO_RULE, "Discount")?.cardinality).toBe("OneToOne");
    expect(service?.getAttributes("far", DO_RULE)).toHaveLength(10);
  });
});

test("the checks of names report every finding and go on", () => {
  const utils = new vocabularyUtils.lib.utilsLib();
  const aliases = ["no name", "constructor", "constructor", "order", "sum"].map((name) => ({ name, content: "1" }));
  const names = { dataObjects: { order: true }, attributes: { sum: "order" } };
  expect(utils.validateAliases([...aliases, { name: "empty", content: [] }], names)).toEqual([
    "no name",
    "constructor",
  ]);
  utils.validateValueLists({ "1st": {} }, { valueLists: { lost: [{ attribute: "a", dataObject: "o" }] } });
  const attributes = { a: { objectName: "rule", vocaName: null }, b: { objectName: "o", vocaName: "V" } };
  utils.validateAliasNamesUniquenessAgainstOtherVocabularies(
    ["a", "b"],
    { a: { vocaName: "V", isPrivate: false } },
    { a: null, b: "V" },
    attributes,
    true,
  );
  expect(messages().map(({ code }) => code.replace("error_vocabulary_", ""))).toEqual([
    "invalid_alias_name",
    "alias_name_already_exists",
    "invalid_alias_name_exist_as_om",
    "alias_name_exists_as_an_attribute_name",
    "alias_content_couldnt_be_empty",
    "invalid_value_list_name",
    "value_list_content_couldnt_be_empty",
    "value_list_does_not_exist",
    "alias_name_cant_be_reserved_word",
    "alias_name_exists_as_an_attribute_name_in_global_attribute",
    "parameter_name_exists_in_other_voca",
    "alias_name_exists_as_an_attribute_name_in_other_vocabulary",
  ]);
});
