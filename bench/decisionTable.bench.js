// Checking a decision table of 5,000 cells (on the right) against one of 2,500, for the first time and after a row has been
// added. Twice as many may take twice as long.
vek.ui.getCore().loadLibrary("vek.rules.ui");

const times = (length, make) => Array.from({ length }, (_, index) => make(index));
const Attributes = times(5, (index) => ({ Id: `a${index}`, Name: `value${index}`, BusinessDataType: "Number" }));
const offer = {
  Id: "r",
  Name: "offer",
  Usage: "RESULT",
  Attributes: [{ Id: "b", Name: "rate", BusinessDataType: "Number" }],
};
const vocabulary = { Id: "V", DataObjects: [{ Id: "o", Name: "order", Usage: "DBCTX", Attributes }, offer] };
/**
 * Five columns to a row make 2,500 and 5,000 cells.
 */
const ROWS = { plain: 500, framework: 1000 };

/**
 * Row 3 gets the conditions "> 15" to "> 18" and the result " 19". The contents differ from row to
 * row, so no cell repeats another's text.
 */
const rowOf = (number) => ({
  Id: number,
  Cells: {
    results: times(5, (index) => ({
      RowId: number,
      ColId: index + 1,
      Content: `${index < 4 ? ">" : ""} ${number * 5 + index}`,
    })),
  },
});
const columns = times(4, (index) => ({
  Id: index + 1,
  Type: "CONDITION",
  Condition: { Expression: `order.value${index}`, ColId: index + 1 },
}));
// The cells refer to their columns by ColId, so this one must be 5, the ColId of the fifth cell,
// the one without ">".
columns.push({ Id: 5, Type: "RESULT", Result: { DataObjectAttributeName: "rate", ColId: 5 } });

/**
 * Each run has its own language object, so a first check meets nothing kept in it by an earlier
 * run. For the second case it has already checked a table shorter by the last row, such as 499
 * rows before 500, outside the measured time.
 */
const prepare = (isAgain) => (side) => {
  const language = new vek.rules.ui.services.ExpressionLanguage();
  language.setData(vocabulary);
  const ruleOf = (count) => ({
    Id: "R",
    Type: "DT",
    ResultDataObjectName: "offer",
    DecisionTable: {
      RuleId: "R",
      HitPolicy: "FM",
      DecisionTableColumns: { results: columns },
      DecisionTableRows: { results: times(count, (index) => rowOf(index + 1)) },
    },
  });
  const check = (count) => language.validateRule(ruleOf(count));
  if (isAgain) check(ROWS[side] - 1);
  let answer;
  return {
    act() {
      answer = check(ROWS[side]);
    },
    finish() {
      // A missing answer is refused like a failed one.
      if (answer?.output.status !== "Success") throw new Error(`The table is refused: ${JSON.stringify(answer)}`);
      language.destroy();
    },
  };
};

export const cases = [
  { name: "check 2,500 cells, and 5,000", prepare: prepare(false), runs: 9 },
  { name: "check them after a new row", prepare: prepare(true), runs: 9 },
];
