/*
 * Checks how messages name an entity from its address: by its key values, without
 * `IsActiveEntity`, and by its owner's name if the key is a GUID, or not at all if there is no
 * owner.
 */
import nameEntity from "vek/ui/model/odata/v4/lib/_nameEntity";
import { expect, test } from "vitest";

const ID = "a1b2c301-0000-4000-8000-000000000001";

test.each([
  ["Orders('PO-100')", [], "PO-100"],
  ["Items(OrderID='PO-100',ID=20)", [], "PO-100, 20"],
  ["Items(42)", [], "Items 42"],
  ["Alloys('Tin 5%')", [], "Tin 5%"],
  ["Orders(Number='PO-100',IsActiveEntity=false)", [], "PO-100"],
  [`Items(ID=${ID},IsActiveEntity=false)`, ["Orders(Number='PO-100',IsActiveEntity=false)"], "PO-100"],
  [`Orders(ID=${ID},IsActiveEntity=false)`, [], ""],
])("messages name %s, of %j, by what its user knows: %j", (address, owners, name) => {
  expect(nameEntity(address, owners)).toBe(name);
});
