import responseCollector from "vek/rules/ui/parser/infrastructure/messageHandling/lib/responseCollector";
import type { DataProvider } from "vek/rules/ui/parser/resources/vocabulary/lib/vocabularyDataProvider";
import dataProviderFactory from "vek/rules/ui/parser/resources/vocabulary/lib/vocabularyDataProviderFactory";
import jsonContext from "vek/rules/ui/parser/resources/vocabulary/lib/vocabularyDataProviderJSONContext";
import type { DataObject, VocabularyContent } from "vek/rules/ui/parser/resources/vocabulary/loader/content";

export const collector = responseCollector.lib.ResponseCollector.getInstance();

export function startAnew(): void {
  collector.clear();
  collector.addSubject("Test");
}

export const messages = () => collector.build().details.flatMap((subject) => subject.messages ?? []);

/** `fields("name:String vip:Boolean")` */
export const fields = (text: string) =>
  (text.match(/\S+/g) ?? []).map((field) => ({ name: field.split(":")[0], businessDataType: field.split(":")[1] }));

/** Associations are named after their targets; a star marks one to many. */
export const object = (name: string, attributes = "", associations = ""): DataObject => ({
  name,
  attributes: fields(attributes),
  associations: (associations.match(/\S+/g) ?? []).map((text) => {
    const target = text.replace("*", "");
    return { name: target, target, cardinality: text.endsWith("*") ? "OneToMany" : "ManyToOne" };
  }),
});

export const shop = (): VocabularyContent => ({
  dataObjects: [object("customer", "vip:Boolean name:String age:Number", "order*"), object("order", "amount:Number")],
});

/** Loads content as the vocabulary "shop". `overrides` replace members of the context. */
export function load(content: VocabularyContent, overrides = {}): DataProvider {
  const context = new jsonContext.lib.vocaDataProviderJSONContextLib({}, "shop");
  Object.assign(context, { jsonResourceContent: content }, overrides);
  return new dataProviderFactory.lib.vocaDataProviderFactoryLib().getVocabularyDataProvider(context) as DataProvider;
}

/** A decision table. A column is a condition's expression or a header; row ids count from 1. */
export const table = (columns: (string | object)[], ...rows: (string | null)[][]) => ({
  type: "decisionTable",
  hitPolicy: "firstMatch",
  content: {
    headers: columns.map((column, i) => ({
      colID: i + 1,
      ...(typeof column === "string" ? { type: "condition", expression: column } : column),
    })),
    rows: rows.map((cells, i) => ({ rowID: i + 1, row: cells.map((content, j) => ({ colID: j + 1, content })) })),
  },
});
