// A vocabulary, and short forms of what the language makes of texts in it.

import antlr from "vek/rules/ui/parser/businessLanguage/lib/antlr3_all_min";
import parseModel from "vek/rules/ui/parser/businessLanguage/lib/parseModel";
import mediator, { type Flags } from "vek/rules/ui/parser/businessLanguage/lib/parsingBackendMediator";
import UlqLexer from "vek/rules/ui/parser/businessLanguage/lib/UlqLexer";
import UlqParser from "vek/rules/ui/parser/businessLanguage/lib/UlqParser";
import { load, object, table } from "../backEnd/fixtures";

const product = object(
  "product",
  "price:Number weight:Number name:String sold:Boolean made:Date changed:Timestamp opens:Time life:TimeSpan",
  "order*",
);
product.attributes?.push({ name: "colour", valueList: "colours" });

const aliases = {
  price: "product.price",
  weight: "product.weight",
  name: "product.name",
  sold: "product.sold",
  made: "product.made",
  changed: "product.changed",
  opens: "product.opens",
  costs: "product.order.cost",
  holidays: {
    ...table(["product.sold", { type: "output", name: "day" }], ["= true", "'1.1.2020'"]),
    hitPolicy: "allMatch",
  },
};

export const service = load(
  {
    dataObjects: [
      product,
      object("order", "cost:Number note:String placed:Date paid:Boolean", "item*"),
      object("item", "cost:Number"),
      object("supplier", "rank:Number"),
    ],
    valueLists: { colours: { dataType: "NVARCHAR", mappingInfo: { valueColumn: "key", descriptionColumn: "text" } } },
    aliases: Object.entries(aliases).map(([name, content]) => ({ name, content })),
  },
  { readValueListValues: () => ({ Red: "R", "Robin's egg": "E", Blue: "B" }) },
);

const parameters = [{ name: "limit", dataType: "INTEGER", businessDataType: "Number" }];
export const language = new mediator.lib.parsingBackendMediatorLib();

export const validate = (text: string | null, type = "All", flags: Flags = {}) =>
  language.parseInputRT(text, "validate", service, parameters, type, "shop", flags);

export const suggest = (text: string, type = "BooleanEnhanced") =>
  language.parseInputRT(text, "autocomplete", service, parameters, type, "shop").suggs ?? [];

export function recognizers(expression: string) {
  const manager = new parseModel.lib.parseModelLib().createModelManger();
  Object.assign(manager, {
    expression,
    mode: "validate",
    vocaRTServ: service,
    vocabulary: "shop",
    paramServ: parameters,
  });
  const lexer = new UlqLexer.lib(new antlr.lib.ANTLRStringStream(expression));
  return { lexer, parser: new UlqParser.lib(new antlr.lib.CommonTokenStream(lexer)) };
}

const accessors = `LeftSelectionClause SelectionOperator RightSelectionClause AggregationOption AggregationOperator
  Quantity Operator OrderBy CompoundSelection NavigationPredicateDetails Selection FilterClause GroupByArray Model Name
  Value CompoundValue NavigationFullPath`.match(/\w+/g) as string[];

/** A model's parts as they were written; [ ] holds those of one list. */
// biome-ignore lint/suspicious/noExplicitAny: any part of a model.
export function outline(part: any): string {
  if (typeof part !== "object") return String(part ?? "");
  const list = Array.isArray(part) ? part : (part?.statementsArray ?? part?.selectionsArray ?? part?.valuesArray);
  if (list) return list.length === 1 ? outline(list[0]) : `[${list.map(outline).join(" ")}]`;
  const values = accessors.map((name) => part?.[`get${name}`]?.());
  const isCurrent = part?.getNavigationPredicateDetails && part.getIsCurrent?.();
  // Records have no accessors.
  const { value, constant } = part?.getValue ? {} : (part ?? {});
  return [isCurrent && "current", value, constant, ...values, part?.params]
    .map((found) => found && outline(found))
    .filter(Boolean)
    .join(" ");
}
