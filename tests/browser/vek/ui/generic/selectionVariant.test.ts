import innerAppStateKey from "vek/ui/generic/app/navigation/service/innerAppStateKey";
import type NavError from "vek/ui/generic/app/navigation/service/NavError";
import SelectionVariant from "vek/ui/generic/app/navigation/service/SelectionVariant";
import selections from "vek/ui/generic/app/navigation/service/selections";
import { expect, test } from "vitest";

function codeOf(act: () => unknown): string | undefined {
  try {
    act();
  } catch (error) {
    return (error as NavError).getErrorCode();
  }
}

const lows = (variant: SelectionVariant) =>
  variant.getPropertyNames().map((name) => `${name}=${variant.getValue(name)?.map(({ Low }) => Low)}`);

test("any text can be a name, and a variant survives its JSON text", () => {
  const variant = new SelectionVariant();
  for (const name of ["b", "10", "__proto__", "2"]) variant.addParameter(name, "");
  variant.addSelectOption("constructor", "i", "bt", "1", "5").addSelectOption("constructor", "I", "BT", "1", "5");
  variant.addSelectOption("constructor", "E", "EQ", "3", "").renameParameter("b", "a");

  expect(variant.getValue("toString")).toBeUndefined();
  expect(variant.getPropertyNames()).toEqual(["2", "10", "__proto__", "a", "constructor"]);
  expect(variant.getSelectOption("constructor")).toEqual([
    { Sign: "I", Option: "BT", Low: "1", High: "5" },
    { Sign: "E", Option: "EQ", Low: "3", High: null },
  ]);
  expect(new SelectionVariant(variant.toJSONString()).toJSONString()).toBe(variant.toJSONString());
  expect(new SelectionVariant().toJSONString()).toBe(
    '{"Version":{"Major":"1","Minor":"0","Patch":"0"},"SelectionVariantID":"","Text":"Selection Variant with ID ","ODataFilterExpression":"","Parameters":[],"SelectOptions":[]}',
  );
});

test.each<[string, (variant: SelectionVariant) => unknown]>([
  ["INVALID_INPUT_TYPE", () => new SelectionVariant("null")],
  ["INVALID_INPUT_TYPE", (variant) => variant.addSelectOption("X", "I", "bt", "1")],
  ["INVALID_INPUT_TYPE", () => new SelectionVariant('{"Parameters":[{"PropertyName":"A","PropertyValue":1}]}')],
  ["INVALID_SIGN", (variant) => variant.addSelectOption("X", "Include", "EQ", "1")],
  ["INVALID_OPTION", (variant) => variant.addSelectOption("X", "I", "EQX", "1")],
  ["INVALID_PROPERTY_NAME", (variant) => variant.getValue("")],
  ["HIGH_PROVIDED_THOUGH_NOT_ALLOWED", (variant) => variant.addSelectOption("X", "I", "EQ", "1", "2")],
  ["PARAMETER_SELOPT_COLLISION", (variant) => variant.addSelectOption("P", "I", "EQ", "1")],
  ["PARAMETER_SELOPT_COLLISION", (variant) => variant.renameParameter("P", "S")],
  ["PARAMETER_COLLISION", (variant) => variant.renameParameter("P", "P")],
  ["SELOPT_COLLISION", (variant) => variant.renameSelectOption("S", "S")],
  ["SELOPT_WITHOUT_NAME", (variant) => variant.removeSelectOption("")],
  ["SELECT_OPTION_RANGES_NOT_ARRAY", () => new SelectionVariant('{"SelectOptions":[{"Ranges":{}}]}')],
])("%s leaves the variant as it was", (code, act) => {
  const variant = new SelectionVariant().addParameter("P", "").addSelectOption("S", "I", "EQ", "1");
  expect(codeOf(() => act(variant))).toBe(`SelectionVariant.${code}`);
  expect(lows(variant)).toEqual(["P=", "S=1"]);
});

test.each([
  ["SelVarWins", [], ["A=1", "B=3"], []],
  ["URLParamWins", [], ["A=2,1", "B=3"], []],
  ["InsertInSelOpt", [], ["A=1,2", "B=3"], []],
  ["URLParamWins", ["A", "B"], ["A=1"], ["A=2,1", "B=3"]],
])("a name that comes twice, with %s and the defaults %j", (mode, names, chosen, defaulted) => {
  const split = selections.split(new SelectionVariant().addParameter("A", "1"), { A: ["2", "1"], B: "3" }, names, mode);
  expect([lows(split.oNavigationSelVar), lows(split.oDefaultedSelVar)]).toEqual([chosen, defaulted]);
});

test("attributes become texts and win over the variant", () => {
  const variant = new SelectionVariant().addParameter("A", "1").addParameter("Z", "9").toJSONString();
  const attributes = { A: 0, B: false, C: "", D: null, E: new Date(0), F: new Date(Number.NaN) };
  expect(lows(selections.mix(attributes, variant, 1))).toEqual(["A=0", "B=false", "E=1970-01-01T00:00:00.000Z", "Z=9"]);
  expect(codeOf(() => selections.mix(attributes, variant, 2))).toBe("NavigationHandler.INVALID_INPUT");
});

test.each([
  ["", "?vek-iapp-state=$&"],
  ["Detail?x=1", "Detail?x=1&vek-iapp-state=$&"],
  ["Detail?vek-iapp-state=OLD&x=1", "Detail?vek-iapp-state=$&&x=1"],
  ["Detail/vek-iapp-state=OLD", "Detail?vek-iapp-state=$&"],
  ["vek-iapp-state=OLD/x", "/x?vek-iapp-state=$&"],
])("the key goes into the hash %j", (hash, expected) => {
  expect(innerAppStateKey.write(hash, "$&")).toBe(expected);
  expect(innerAppStateKey.read(hash)).toBe(hash.includes("OLD") ? "OLD" : undefined);
});
