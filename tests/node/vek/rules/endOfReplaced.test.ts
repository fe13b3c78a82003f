import endOfReplaced from "vek/rules/ui/editor/endOfReplaced";
import mediator from "vek/rules/ui/parser/businessLanguage/lib/parsingBackendMediator";
import { expect, test } from "vitest";
import { service } from "./language/parse";

const language = new mediator.lib.parsingBackendMediatorLib();
const tokensOf = (text: string) => language.parseInputRT(text, "tokens", service, [], null, "shop", {}).tokens ?? [];

test.each([
  ["1 < pr|ice of the product + 2", "price of the product", 2, "1 < price of the product + 2"],
  ["weight |of the product > 5", "weight of the product", 7, "weight of the product > 5"],
  ["we|ice of the product > 5", "weight of the product", 2, "weight of the product > 5"],
  ["co| of the product > 5", "cost of an order of a product", 2, "cost of an order of a product > 5"],
  ["we|price of the product > 5", "weight of the product", 2, "weight of the productprice of the product > 5"],
  ["price of the product is| greater than 5", "is less than", 2, "price of the product is less than 5"],
  ["price of the product |is less than 5", "is less than", 0, "price of the product is less than 5"],
  ["name of the product = 'R|'", "'Red'", 2, "name of the product = 'Red'"],
])("a suggestion taken in %j", (given, entry, begun, expected) => {
  const cursor = given.indexOf("|");
  const text = given.replace("|", "");
  const end = endOfReplaced(text, cursor, { entry, begun }, tokensOf);
  expect(text.slice(0, cursor - begun) + entry + text.slice(end)).toBe(expected);
});
