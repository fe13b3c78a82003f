// Loading a rule vocabulary, against making as many bare records by name as it has terms. It should stay under 300 ms.
const { lib } = vek.ui.requireSync("vek/rules/ui/parser/resources/vocabulary/lib/vocabularyDataProviderInitiator");

const times = (length, make) => Array.from({ length }, (_, index) => make(index));
const DataObjects = times(50, (id) => ({
  Id: id,
  Name: `object${id}`,
  Usage: "DBCTX",
  Attributes: times(20, (index) => ({ Name: `attribute${index}`, BusinessDataType: index % 5 ? "Number" : "Boolean" })),
  Associations: times(5, (index) => ({
    Name: `link${index}`,
    TargetDataObjectId: (id + index * 7 + 1) % 50,
    Cardinality: index % 2 ? "1..n" : "n..1",
  })),
}));

const load = () =>
  new lib.vocaDataProviderInitiatorLib().init({
    vocaLoadingType: "json",
    resourceID: "V",
    resourceContent: { DataObjects },
  });
const termCount = load().allVocaObjects.allTerms.length;

const WANTED = "attribute1 of the object7";
const sides = {
  // The first question builds the view of terms and its index, so it belongs to the load.
  framework: () => load().hasTermWithPrefix("V", WANTED),
  plain() {
    const terms = {};
    for (let index = 0; index < termCount; index++) {
      const description = `attribute${index % 20} of the object${Math.floor(index / 20)}`;
      terms[description] = { description, index };
    }
    return WANTED in terms;
  },
};

function prepare(side) {
  let isFound = false;
  return {
    act() {
      isFound = sides[side]();
    },
    finish() {
      if (!isFound) throw new Error(`${side} lacks the term "${WANTED}"`);
    },
  };
}

export const cases = [{ name: "load a vocabulary of 50 objects", prepare, runs: 9 }];
