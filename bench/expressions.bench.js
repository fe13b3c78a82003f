// Reading rule expressions, against cutting the same text into words and looking these up. Validating a short one
// should take 30 µs, suggestions 5 ms: those cases have 1,000 and 10 requests a run. An unfinished text,
// however nested, should take less than 50 ms.
vek.ui.getCore().loadLibrary("vek.rules.ui");

const times = (length, make) => Array.from({ length }, (_, index) => make(index));
/**
 * Objects with an even id lead to the next one, so the last association goes from 8 to 9 and none
 * points outside the ten. Attributes 0, 5, 10 and 15 are strings, which the filter on attribute0 =
 * 'a' relies on.
 */
const DataObjects = times(10, (id) => ({
  Id: id,
  Name: `object${id}`,
  Usage: "DBCTX",
  Attributes: times(20, (index) => ({ Name: `attribute${index}`, BusinessDataType: index % 5 ? "Number" : "String" })),
  Associations: id % 2 ? [] : [{ Name: "part", TargetDataObjectId: id + 1, Cardinality: "1..n" }],
}));
/**
 * One language object serves all cases and runs, so its setup is never part of a measured time.
 */
const language = new vek.rules.ui.services.ExpressionLanguage();
language.setData({ Id: "V", DataObjects });

const names = new Set(DataObjects.flatMap((object) => object.Attributes.map(({ Name }) => `${object.Name}.${Name}`)));
/**
 * A dotted name stays one word: "object1.attribute1 > 5" gives three words, of which the first is
 * known. The lookup is a map before some(), so that it covers all words instead of ending at the
 * first known one.
 */
const plain = (text) =>
  text
    .match(/[\w.]+|\S/g)
    .map((word) => ({ word, isKnown: names.has(word) }))
    .some(({ isKnown }) => isKnown);

/**
 * The answers are kept and looked at in finish, outside the measured time. One falsy answer among
 * the 1,000 fails the run.
 */
const repeated = (name, count, text, framework) => ({
  name,
  prepare(side) {
    let answers = [];
    return {
      act() {
        answers = times(count, () => ({ plain, framework })[side](text));
      },
      finish() {
        if (!answers.every(Boolean)) throw new Error(`${side} could not read "${text}"`);
      },
    };
  },
});

const FILTERS = times(9, () => "object1.attribute1 < sum of object0.part.attribute1 where attribute0 = 'a'").join(
  " and ",
);

export const cases = [
  repeated("refuse 9 filters and a begun word", 1, `${FILTERS} and ob`, (text) => {
    // Being refused is the right result here, as the text breaks off in "ob".
    return language.validateExpression(text, "BooleanEnhanced", false, true).status === "Error";
  }),
  repeated(
    "suggest behind 15 pairs of brackets",
    1,
    `${"(".repeat(15)}object1.attribute1 > 1${")".repeat(15)} an`,
    (text) => {
      return language.getSuggestions(text, "BooleanEnhanced", false, false).suggs.length > 0;
    },
  ),
  repeated("validate 1,000 short expressions", 1000, "object1.attribute1 > 5", (text) => {
    return language.validateExpression(text, "Boolean", false, false).status === "Success";
  }),
  repeated("suggest at 10 cursors", 10, "object1.attribute1 > 5 and number of object0.part where ", (text) => {
    return language.getSuggestions(text, "BooleanEnhanced", false, false).suggs.length > 0;
  }),
];
