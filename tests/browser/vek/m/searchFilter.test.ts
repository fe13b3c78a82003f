import searchAmong from "vek/m/helpers/searchAmong";
import searchFilter from "vek/m/helpers/searchFilter";
import type Binding from "vek/ui/model/Binding";
import FilterProcessor from "vek/ui/model/FilterProcessor";
import JSONModel from "vek/ui/model/json/JSONModel";
import { expect, test } from "vitest";

const DAY = "display-format";

/** Of a list of version 2 or 4 with one property. */
function bindingOf(type: string, version: 2 | 4): Binding {
  const extensions = type === DAY ? [{ name: DAY, value: "Date" }] : [];
  const property = { type: type === DAY ? "Edm.DateTime" : type, extensions };
  const oMetadata = { _getEntityTypeByPath: () => ({}), _getPropertyMetadata: () => property };
  const oMetaModel = { getMetaContext: () => ({}), getObject: () => ({ $Type: type }) };
  const oModel = version === 2 ? { oMetadata } : { oMetaModel };
  return { oModel, getModel: () => oModel, _getResolvedPath: () => "/List" } as never;
}

const local = (text: string) => new Date(`2027-01-${text}`);

test.each<[string, 2 | 4, string, unknown[]]>([
  ["Edm.String", 2, " Ink ", ["Contains", "Ink"]],
  ["Edm.Decimal", 2, "1,200.5", ["EQ", "1200.5"]],
  ["Edm.Boolean", 4, "yes", ["EQ", true]],
  ["Edm.Boolean", 2, "false", ["EQ", false]],
  ["Edm.DateTime", 2, "Jan 14, 2027", ["BT", local("14T00:00"), local("14T23:59:59.999")]],
  ["Edm.DateTime", 2, "Jan 14 - Jan 20, 2027", ["BT", local("14T00:00"), local("20T23:59:59.999")]],
  [DAY, 2, "Jan 14 - Jan 20, 2027", ["BT", local("14T00:00Z"), local("20T00:00Z")]],
  ["Edm.Date", 4, "Jan 14, 2027", ["BT", "2027-01-14", "2027-01-14"]],
  ["Edm.DateTimeOffset", 4, "Jan 14, 2027", ["BT", local("14T00:00").toISOString(), expect.any(String)]],
  ["Edm.TimeOfDay", 4, "8:30 AM", ["BT", "08:30:00", "08:30:59"]],
])("a property of type %s, version %d, is searched for %o by its values", (type, version, text, expected) => {
  const { sOperator, oValue1, oValue2 } = searchFilter(bindingOf(type, version), "p", text);
  expect([sOperator, oValue1, ...(sOperator === "BT" ? [oValue2] : [])]).toEqual(expected);
});

test.each([
  ["Edm.Int32", "12 pieces", "Enter a whole number."],
  ["Edm.Int32", "1.000", "Enter a whole number."],
  ["Edm.Boolean", "maybe", 'Enter "Yes" or "No".'],
  ["Edm.DateTime", "soon", /^Enter a valid value, such as /],
  ["Edm.Binary", "x", "Enter a valid value."],
])("a text that is no %s never reaches the service: %s", (type, text, message) => {
  const binding = bindingOf(type, 2);
  expect(() => searchFilter(binding, "p", text)).toThrow(message);
  expect(searchAmong(binding, ["p"], text).aFilters?.[0].aFilters).toHaveLength(2);
});

test("a client's data are searched by what they are", () => {
  const values = [12.5, "12.5 kg", true, "true", new Date(2027, 0, 14, 9), null];
  const binding = new JSONModel(values).bindList("/");
  const find = (text: string) => FilterProcessor.apply(values, [searchFilter(binding, "", text)], (value) => value);
  expect(["12.5", "Yes", "Jan 10 - Jan 14, 2027", "TRUE"].map(find)).toEqual([
    [12.5, "12.5 kg"],
    [true],
    [values[4]],
    [true, "true"],
  ]);
});

test("full-width letters and half-width kana find the usual ones, and those that are stored so", () => {
  const names = ["ABC 12", "ＡＢＣ\u3000１２", "アマゾン", "ABD"];
  const binding = new JSONModel(names).bindList("/");
  const find = (text: string) => FilterProcessor.apply(names, [searchFilter(binding, "", text)], (value) => value);
  expect(["ａｂｃ　１２", "abc 1", "ｱﾏｿﾞ"].map(find)).toEqual([names.slice(0, 2), names.slice(0, 2), ["アマゾン"]]);
  const asked = searchFilter(bindingOf("Edm.String", 4), "p", "ＡＢＣ１").aFilters ?? [];
  expect(asked.map(({ sPath, oValue1 }) => `${sPath} ${oValue1}`)).toEqual(["p ＡＢＣ１", "p ABC1"]);
});

test("a text that is put together from several properties is found as it reads", () => {
  const people = [
    { first: "Ada", last: "Lovelace" },
    { first: "Ada", last: "Byron" },
    { first: "Grace", last: "de la Cruz" },
  ];
  const binding = new JSONModel(people).bindList("/");
  const find = (text: string) => {
    binding.filter([searchAmong(binding, ["first", "last"], text)]);
    return binding.getContexts(0, 9).map((context) => context.getProperty("last"));
  };
  expect(["Ada Lovelace", "ada", "Grace de la", "Ada Cruz"].map(find)).toEqual([
    ["Lovelace"],
    ["Lovelace", "Byron"],
    ["de la Cruz"],
    [],
  ]);
});
