import languageConstants from "../../../businessLanguage/lib/constants";
import parsingBackendMediator from "../../../businessLanguage/lib/parsingBackendMediator";
import plainObjects from "../../../infrastructure/util/plainObjects";
import type { ParserResult } from "../../../ruleBody/model";
import AliasLoader from "../loader/AliasLoader";
import addRecords from "../loader/addRecords";
import type { DataObject, Result, VocabularyContent, VocaResourceId } from "../loader/content";
import Load from "../loader/Load";
import constants from "./constants";
import termGeneration from "./termGeneration";
import vocabularyUtils from "./utils";
import type { DataProvider } from "./vocabularyDataProvider";
import providerFactory from "./vocabularyDataProviderFactory";
import vocaObjects, { type Store } from "./vocaObjects";

const { PROPERTY_NAME_ACTIONS, PROPERTY_NAME_OUTPUTS } = constants.lib;
const { VALIDATE_MODE, statusEnum } = languageConstants.lib;
const parser = new parsingBackendMediator.lib.parsingBackendMediatorLib();
const providers = new providerFactory.lib.vocaDataProviderFactoryLib();
const utils = new vocabularyUtils.lib.utilsLib();

class JSONLoaderLib {
  /**
   * Adds a vocabulary to the store of the current data provider. The first fault gives a message and a ZelkException;
   * what was stored until then stays.
   *
   * The provider builds each of its views once, on first use. So each step needs those before it to be complete.
   */
  loadAll(
    store: Store,
    content: VocabularyContent,
    isPrivate: boolean,
    connection: unknown,
    resourceID: VocaResourceId,
    versionId: string | null,
    _collectDependencies?: boolean,
  ): void {
    const { name, suffix } = resourceID;
    const scope = utils.calculateScope(content, name);
    const vocabulary = new vocaObjects.lib.VocaInfo(
      Load.newId(),
      name,
      suffix,
      scope,
      false,
      Boolean(isPrivate),
      false,
      resourceID.package,
      name,
      versionId,
    );
    store.allVocabularies ??= {};
    plainObjects.set(store.allVocabularies, name, vocabulary);

    const load = new Load(store, vocabulary, providers.getVocabularyDataProvider() as DataProvider, connection);
    const objects = content.dataObjects ?? [];
    addRecords(load, content);
    for (const object of objects) checkAssociations(load, object);
    termGeneration.lib.generateTerms(
      load,
      objects.map((object) => object.name ?? ""),
    );
    new AliasLoader(load, content.aliases ?? []).loadAll();
    for (const output of content.outputs ?? []) checkStaticParams(load, PROPERTY_NAME_OUTPUTS, output);
    for (const action of content.actions ?? []) checkStaticParams(load, PROPERTY_NAME_ACTIONS, action);
  }
}

function checkAssociations(load: Load, object: DataObject): void {
  const { provider, vocabulary } = load;
  for (const { name, target, attributeMappings } of object.associations ?? []) {
    const found =
      provider.getObject(vocabulary.name, target ?? "") ??
      load.fail("error_vocabulary_invalid_association", [object.name, name]);
    for (const pair of attributeMappings ?? []) {
      if (provider.getAttribute(vocabulary.name, found.name, pair.target ?? "")) continue;
      load.fail("error_vocabulary_invalid_assoc_attr", [name, pair.target]);
    }
  }
}

/** An output's parameter may be a collection, an action's may not. */
function checkStaticParams(load: Load, list: string, owner: Result): void {
  for (const parameter of owner.staticParams ?? []) {
    const mapping = parameter.mapping ?? "";
    const flags = { dependenciesOutput: true };
    const result = parser.parseInput(
      mapping,
      VALIDATE_MODE,
      load.connection,
      null,
      null,
      load.vocabulary.name,
      flags,
    ) as ParserResult | null;
    if (!result) load.fail("error_vocabulary_invalid_expression", [list, mapping, null]);
    if (result.status === statusEnum.ERROR) {
      load.fail("error_vocabulary_problem_in_rule", [list, mapping, result.errorDetails ?? ""]);
    }
    if (list === PROPERTY_NAME_ACTIONS && result.isCollection) {
      load.fail("error_vocabulary_parameter_action_param_cant_be_collection", [owner.name, parameter.name]);
    }
  }
}

export default { lib: { JSONLoaderLib } };
