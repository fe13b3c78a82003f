/*
 * Feeds fields to `_updateAndFilterFields` against a small schema and compares the binding paths
 * that are left. A field of a complex type gives way to the fields of that type, at nested levels
 * too, and an invisible one among them is noted in `invisibleFields`.
 */
import ElementPreprocessor, { type Field } from "vek/ui/rta/model/ElementPreprocessor";
import { expect, test } from "vitest";

/**
 * Frozen, so a write to one of these shared fields would throw, as modules run in strict mode.
 */
const text = (name: string): Field => Object.freeze({ name, type: "Edm.String", entityName: "Order" });
const COMPLEX: Record<string, Field[]> = {
  Address: [text("City"), Object.freeze({ name: "Place", type: "shop.Point" }), { ...text("Code"), visible: false }],
  Point: [text("Latitude")],
};
const schema = {
  complexType: Object.keys(COMPLEX).map((name) => ({ name })),
  entityType: [{ name: "Order" }, { name: "Item" }],
};
const create = () =>
  new ElementPreprocessor({
    _oSchemaDefinition: schema,
    getSchemaDefinition: () => schema,
    getFieldsByComplexTypeName: (name) => COMPLEX[name],
    getEntityLabelByEntityTypeName: (name) => (name === "Order" ? "Sales order" : undefined),
  });
/**
 * Two such fields draw on the same field objects of the type, yet their paths must come out apart:
 * `To/City` and `From/City`.
 */
const address = (name: string): Field => ({ ...text(name), type: "shop.Address" });

test.each<[string, Field[], string]>([
  [
    "fields that steer others, and times",
    [text("UXFC_1"), { name: "At", type: "Edm.Time" }, { name: "On", type: "Edm.DateTime" }],
    "On",
  ],
  ["invisible ones", [{ ...text("A"), visible: false }, text("B")], "B"],
  [
    "types that it can't find",
    [
      { name: "A", type: "a.shop.Address" },
      { name: "B", type: "shop.Nothing" },
    ],
    "",
  ],
  [
    "nothing of a complex type that is used twice",
    [address("To"), text("B"), address("From")],
    "To/City To/Place/Latitude B From/City From/Place/Latitude",
  ],
])("it leaves out %s", (_what, fields, paths) => {
  expect(create()._updateAndFilterFields(fields).map(ElementPreprocessor.getBindingPath).join(" ")).toBe(paths);
});

test("an invisible field is noted once", () => {
  const preprocessor = create();
  for (const _ of [1, 2]) preprocessor._updateAndFilterFields([address("To")]);
  // The array has to match in length, so a second entry for `Code` would fail.
  expect(preprocessor.invisibleFields).toMatchObject({ Address: [{ name: "Code", isComplexType: true }] });
});

// With one entity type a bare `A` is enough to ignore the field. With two it takes `Order.A`, as a
// bare name doesn't tell whose field is meant.
test.each([
  ["Order", ["A"], 0],
  ["Order, Item", ["A"], 1],
  ["Order, Item", ["Order.A"], 0],
])("with the entity types %s, ignoring %j leaves %i", (types, ignored, count) => {
  const preprocessor = create();
  preprocessor.entityTypes = preprocessor._getEntityTypes(types);
  expect(preprocessor.entityTypes[0]).toEqual({ key: "Order", label: "Sales order" });
  expect(preprocessor._updateAndFilterFields([text("A")], ignored)).toHaveLength(count);
});
