import Text from "vek/m/Text";
import AnnotationHelper from "vek/ovp/cards/AnnotationHelper";
import type { FilterRecord } from "vek/ovp/cards/annotations/vocabulary";
import cardKinds from "vek/ovp/cards/cardKinds";
import templates from "vek/ovp/cards/generic/templates";
import ListCard from "vek/ovp/cards/list/Component";
import JSONModel from "vek/ui/model/json/JSONModel";
import SchemaIndex from "vek/ui/model/odata/metadata/SchemaIndex";
import type { EntitySet } from "vek/ui/model/odata/metadata/schema";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import { expect, test } from "vitest";
import cards from "../../../../gallery/salesCards";
import { own } from "../../../show";
import { showCard, startSales, UI } from "./showCard";

const { StateValues } = AnnotationHelper.criticalityConstants;

async function templateFor(name: string, settings: object = {}) {
  const { model } = await startSales();
  const metaModel = model.getMetaModel();
  const entitySet: EntitySet = metaModel.getODataEntitySet(name);
  const entityType = metaModel.getODataEntityType(entitySet.entityType);
  const ovpCardProperties = new JSONModel({ metaModel, entityType, ...settings });
  return { entitySet, entityType, template: templates.create({ ovpCardProperties, dataModel: model, _ovpCache: {} }) };
}

const shown = (binding: string, data: object) =>
  own(new Text({ text: binding }))
    .setModel(new JSONModel(data))
    .bindElement("/")
    .getText();

test("the items binding selects what is shown with its units and texts, and sorts and filters in order", async () => {
  const { template, entitySet } = await templateFor("Orders", {
    ...cards.lateOrders.settings,
    ...{ contentFragment: "vek.ovp.cards.list.List", listType: "extended", addODataSelect: true, sortBy: "Amount" },
    filters: [{ path: "Region", operator: "EQ", value1: "it's" }],
  });
  expect(AnnotationHelper.formatItems(template, entitySet, `${UI}.LineItem`)).toBe(
    "{path: '/Orders', length: 3, parameters: {select: 'ToCustomer/Name,OrderID,Amount,Currency,DaysLate,Delay', expand: 'ToCustomer'}" +
      ', sorter:[{"path":"Amount","descending":true},{"path":"DaysLate","descending":true}]' +
      `, filters:[{"path":"Region","operator":"EQ","value1":"it's"},{"path":"DaysLate","operator":"GT","value1":0,"sign":"I"}]}`,
  );
});

test("a total that is shown by name is read with the number of what it names, since names may be alike", async () => {
  const { template, entitySet, entityType } = await templateFor("Figures", { addODataSelect: true });
  entityType.property.find(({ name }: { name: string }) => name === "Region")["vek:text"] = "Category";
  expect(AnnotationHelper.formatItems(template, entitySet, `${UI}.LineItem`)).toContain(
    "'Category,Region,Revenue,Currency'",
  );
});

test("an app's own card is of the kind that it derives from", () => {
  ListCard.extend("ownList.Component", {});
  expect(cardKinds.of("ownList").items).toEqual(cardKinds.of("vek.ovp.cards.list").items);
  expect(cardKinds.of("unknown").items).toBeUndefined();
});

test("each page decides for itself whether its moments are told from today", async () => {
  const textWith = async (showDateInRelativeFormat: boolean) => {
    const { template, entityType } = await templateFor("Quotes", { showDateInRelativeFormat });
    delete entityType.property.find(({ name }: { name: string }) => name === "ValidUntil")["vek:display-format"];
    const binding = AnnotationHelper.formatDataFieldValue(template, { Value: { Path: "ValidUntil" } });
    return shown(binding, { ValidUntil: new Date(2020, 4, 4, 12) });
  };
  expect([await textWith(true), await textWith(false)]).toEqual([expect.stringMatching(/ago$/), "May 4, 2020"]);
});

test("conditions are told as people write their values", async () => {
  const filters = [
    { path: "Promised", operator: "GE", value1: "2026-06-01T00:00:00" },
    { path: "Amount", operator: "BT", value1: "1250.50", value2: 90_000 },
    { path: "Region", operator: "NE", value1: "0400" },
  ];
  const { template } = await templateFor("Orders", { filters });
  expect(AnnotationHelper.formTheFilterByString(template)).toBe(
    "Promised for: ≥ Jun 1, 2026 · Amount: 1,250.5 – 90,000 · Region: ≠ 0400",
  );
});

const range = (sign: string, operator: string, value1: unknown, value2?: unknown, path = "DaysLate") =>
  ({ path, operator, value1, value2, sign }) as FilterRecord;

test.each([
  ["two exclusions both hold", [range("E", "EQ", 0), range("E", "EQ", 1)], 7],
  ["an exclusion cuts into alternatives", [range("I", "EQ", 9), range("I", "BT", 1, 3), range("E", "EQ", 2)], 6],
  ["an interval is excluded", [range("E", "BT", 0, 3)], 3],
  ["all must lie outside of two intervals", [range("I", "NB", 0, 1), range("I", "NB", 3, 4)], 5],
  ["two unequal values are both excluded", [range("I", "NE", 0), range("I", "NE", 1)], 7],
  ["a pattern matches", [range("I", "CP", "*days*", undefined, "Delay")], 7],
])("%s", async (_, filters, total) => {
  const { model } = await startSales();
  const { texts } = showCard(model, cards.lateOrders, { filters, selectionAnnotationPath: undefined });
  await expect.poll(() => texts(".vekOvpCardFooter")[0]).toMatch(new RegExp(` of ${total}$`));
});

test("a query's parameters go into its path, escaped; a missing one leaves the plain path", () => {
  const marked = (name: string, value: string) => [{ name, value, namespace: "urn:vek:data" }];
  const property = [
    { name: "Name", type: "Edm.String" },
    { name: "From", type: "Edm.Int32", extensions: marked("upper-boundary", "To") },
    { name: "To", type: "Edm.Int32" },
  ];
  const schema = {
    namespace: "q",
    entityType: [
      { name: "Result", extensions: marked("semantics", "aggregate") },
      {
        name: "Query",
        extensions: marked("semantics", "parameters"),
        property,
        navigationProperty: [{ name: "Rows", relationship: "q.Link", toRole: "R" }],
      },
    ],
    association: [{ name: "Link", end: [{ role: "R", type: "q.Result" }] }],
    entityContainer: [{ name: "C", entitySet: ["Result", "Query"].map((name) => ({ name, entityType: `q.${name}` })) }],
  };
  const document = { dataServices: { schema: [schema] } };
  const model = { getServiceMetadata: () => document } as unknown as ODataModel;
  const entitySet = SchemaIndex.of(document as never).entitySet("Result") as EntitySet;
  const Parameters = [
    { PropertyName: { PropertyPath: "Name" }, PropertyValue: { String: "O'Hara/2" } },
    {
      RecordType: `${UI}.IntervalParameter`,
      PropertyName: { PropertyPath: "From" },
      PropertyValueFrom: { String: "1" },
      PropertyValueTo: { String: "9" },
    },
  ];
  const resolve = (given: typeof Parameters) =>
    AnnotationHelper.resolveParameterizedEntitySet(model, entitySet, { Parameters: given });
  expect(resolve(Parameters)).toBe("/Query(Name='O''Hara%2F2',From=1,To=9)/Rows");
  expect(resolve(Parameters.slice(1))).toBe("/Result");
});

test("values are shown with their digits, currency and unit; 0 is one, and an empty date is none", async () => {
  const { template } = await templateFor("Quotes", { showDateInRelativeFormat: false });
  const text = (Path: string, data: object, digits?: string) => {
    const ValueFormat = digits ? { NumberOfFractionalDigits: { Int: digits } } : undefined;
    return shown(AnnotationHelper.formatDataFieldValue(template, { Value: { Path }, ValueFormat }), data);
  };
  expect([
    text("Amount", { Amount: "1234.567", Currency: "EUR" }, "3"),
    text("Amount", { Amount: "0", Currency: "EUR" }),
    text("Amount", { Amount: "341200000", Currency: "EUR" }),
    text("Discount", { Discount: "12.4" }),
    text("Discount", { Discount: "0.4" }),
    text("Amount", { Amount: "0.45", Currency: "EUR" }),
    text("Amount", { Amount: "0.6", Currency: "EUR" }),
    text("ValidUntil", { ValidUntil: new Date("2027-03-01T00:00Z") }),
    text("ValidUntil", { ValidUntil: null }),
    text("Unknown", {}),
  ]).toEqual(["1,234.57 EUR", "0 EUR", "341.2M EUR", "12.4 %", "0.4 %", "0.45 EUR", "0.60 EUR", "Mar 1, 2027", "", ""]);
});

test.each([
  ["Minimize", [null, 20, null, 10], { 10: "Success", 15: "Warning", 20: "Warning", 21: "Error" }],
  ["Maximizing", ["50", null, "100", null], { 100: "Success", 50: "Warning", 49: "Error" }],
  ["Maximize", [0, null, 5, null], { 0: "Warning", "-1": "Error" }],
  ["Maximize", [null, null, 100, null], { 100: "None" }],
  [
    "Target",
    [80, 120, 90, 110],
    { 100: "Success", 85: "Warning", 115: "Warning", 79: "Error", 121: "Error", "": "None" },
  ],
])("the direction %s with the bounds %j", (direction, [a, b, c, d], states) => {
  const stateOf = (value: string) =>
    AnnotationHelper._calculateCriticalityState(value, `Type/${direction}`, a, b, c, d, StateValues);
  expect(Object.keys(states).map(stateOf)).toEqual(Object.values(states));
});

test("states and trends take their operands from the record and from the annotation alike", async () => {
  const { template } = await templateFor("Quotes");
  const Value = { Path: "Value" };
  const state = AnnotationHelper.formatCriticalityValueState(template, { Criticality: Value });
  const calculated = AnnotationHelper.formThePathForCriticalityCalculation(template, {
    Value,
    CriticalityCalculation: {
      ImprovementDirection: { EnumMember: "Type/Maximize" },
      DeviationRangeLowValue: { Int: "0" },
      ToleranceRangeLowValue: { Path: "Goal" },
    },
  });
  const trend = AnnotationHelper.formThePathForTrendIcon(template, {
    Value,
    TrendCalculation: { ReferenceValue: { Path: "Goal" }, DownDifference: { Int: "2" } },
  });
  const all = (value: unknown) => [state, calculated, trend].map((text) => shown(text, { Value: value, Goal: 2.5 }));
  expect([0, 2, "3"].map(all)).toEqual([
    ["None", "Warning", "Down"],
    ["Warning", "Warning", "None"],
    ["Success", "Success", "Up"],
  ]);
});
