import HashPattern from "vek/ui/core/routing/HashPattern";
import { expect, test } from "vitest";

test.each<[string, string, object | null]>([
  ["", "", {}],
  ["", "a", null],
  ["orders/{id}", "/orders/a%2Fb%20c/", { id: "a/b c" }],
  ["orders/{id}", "orders/", null],
  ["orders/{id}/:tab:", "orders/1", { id: "1", tab: undefined }],
  ["orders/{id}/:tab:", "orders/100%/items", { id: "100%", tab: "items" }],
  ["Order({id}).x", "Order(7)ax", null],
  ["Aufträge/alle offenen", "Auftr%C3%A4ge/alle%20offenen", {}],
  ["files/{path*}", "files/a/b", { "path*": "a/b" }],
  ["search:?query:", "search?q=a%26b", { "?query": { q: "a&b" } }],
])("'%s' reads '%s' as %j", (pattern, hash, values) => {
  expect(new HashPattern(pattern).match(hash)).toEqual(values);
});

test("a hash is written with escaped values, without absent optional parts, and never without a required one", () => {
  const pattern = new HashPattern("orders/{id}/:tab::?query:");
  expect(pattern.write({ id: "a/b", query: { q: "1" } })).toBe("orders/a%2Fb?q=1");
  expect(pattern.write({ id: 0, tab: "items" })).toBe("orders/0/items");
  expect(pattern.write({ id: 0, query: { search: undefined, page: null } })).toBe("orders/0");
  expect(pattern.write({ id: 0, query: { search: undefined, page: 2 } })).toBe("orders/0?page=2");
  expect(() => pattern.write({})).toThrow("{id} is required");
});
