import readKey from "vek/ui/model/odata/client/readKey";
import { expect, test } from "vitest";

const typeOf = (...property: [string, string][]) => ({
  ...{ name: "Order", entityType: "shop.Order", namespace: "shop", key: { propertyRef: [{ name: property[0][0] }] } },
  property: property.map(([name, type]) => ({ name, type })),
});

test.each<[string, ReturnType<typeof typeOf>, object | undefined]>([
  [
    "/Orders(ID='a%2Cb''s%3D%28c%29',IsActive=false)",
    typeOf(["ID", "Edm.String"], ["IsActive", "Edm.Boolean"]),
    { ID: "a,b's=(c)", IsActive: false },
  ],
  ["/Orders('100%')", typeOf(["ID", "Edm.String"]), { ID: "100%" }],
  ["/Orders(guid'0-1')", typeOf(["ID", "Edm.Guid"]), { ID: "0-1" }],
  ["/Orders(-12L)", typeOf(["ID", "Edm.Int64"]), { ID: "-12" }],
  ["/Orders(datetime'2026-12-31T00:00:00')", typeOf(["Day", "Edm.DateTime"]), { Day: new Date("2026-12-31") }],
  ["/Orders", typeOf(["ID", "Edm.String"]), undefined],
])("an address tells its entity's key: %s", (path, type, expected) => {
  expect(readKey(path, type)).toEqual(expected);
});
