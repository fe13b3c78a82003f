import english from "vek/rules/ui/parser/resources/vocabulary/terms/english";
import log from "vek.util.log";
import { expect, test, vi } from "vitest";
import { load, object } from "./fixtures";

test("plurals follow the ending and its case", () => {
  const names = "day city CITY box church BUS leaf knife KNIFE kniFe fE a1 A".split(" ");
  expect(names.map(english.plural).join(" ")).toBe(
    "days cities CITIES boxes churches BUSES leaves knives KNIVES kniVes fES a1s AS",
  );
});

test("every form of a term, in order", () => {
  const provider = load({
    dataObjects: [
      object("owner", "vip:Boolean name:String", "order* city"),
      object("order", "sum:Number paid:Boolean", "city"),
      object("city", "big:Boolean"),
    ],
  });
  const lines = provider
    .getTerms("shop")
    .terms.filter(({ expression }) => expression.startsWith("owner"))
    .map((term) => {
      const marks = [
        ...Object.keys(term.modifiers ?? {}),
        term.isCollection && "many",
        term.isConditionalContext && "if",
      ];
      return [term.description, "=", term.expression, ...marks].filter(Boolean).join(" ");
    });
  expect(lines).toEqual([
    "owners = owner all many",
    "owner is vip = owner.vip",
    "current owner is vip = owner.vip current if",
    "current owner is not vip = owner.vip not current if",
    "name of the owner = owner.name",
    "name of current owner = owner.name current if",
    "orders of an owner = owner.order many",
    "orders of all owners = owner.order all many",
    "orders of current owner = owner.order current many if",
    "sum of all orders of an owner = owner.order.sum many",
    "sum of the order of an owner = owner.order.sum if",
    "sum of all orders of all owners = owner.order.sum all many",
    "sum of all orders of current owner = owner.order.sum current many if",
    "order of an owner is paid = owner.order.paid if",
    "order of an owner is not paid = owner.order.paid not if",
    "city of all orders of an owner = owner.order.city many",
    "cities of all orders of all owners = owner.order.city all many",
    "cities of all orders of current owner = owner.order.city current many if",
    "city of the order of an owner is big = owner.order.city.big if",
    "city of the order of an owner is not big = owner.order.city.big not if",
    "cities of all owners = owner.city all many",
    "city of an owner is big = owner.city.big",
    "city of an owner is not big = owner.city.big not",
    "city of current owner is big = owner.city.big current if",
    "city of current owner is not big = owner.city.big not current if",
  ]);
  expect(provider.getTerms("shop", "orders of a").terms.map(({ description }) => description)).toEqual([
    "orders of an owner",
    "orders of all owners",
  ]);
  const isPrefix = (text: string) => provider.hasTermWithPrefix("shop", text);
  expect(["sum of", "owners", "owners of", "zebra"].map(isPrefix)).toEqual([true, true, false, false]);
});

test("a path takes no association twice", () => {
  const provider = load({ dataObjects: [object("a", "", "b"), object("b", "", "a")] });
  expect(provider.getTerms("shop").terms.map(({ expression }) => expression)).toEqual([
    "a",
    "a.b",
    "a.b.a",
    "b",
    "b.a",
    "b.a.b",
  ]);
});

test("where paths explode, every object keeps its short ones and a warning is logged", () => {
  const warning = vi.spyOn(log, "warning");
  const partners = [..."abcdefghij"].map((letter) => `partner_${letter}`);
  const provider = load({
    dataObjects: [
      object("order", "sum:Number", partners.join(" ")),
      ...partners.map((name) => object(name, "name:String", "order*")),
    ],
  });
  expect(provider.allVocaObjects.allTerms?.length).toBeLessThan(51_000);
  expect(provider.getTerm("shop", "name of the partner_a of all orders of a partner_j")).not.toBeNull();
  expect(warning).toHaveBeenCalledOnce();
});
