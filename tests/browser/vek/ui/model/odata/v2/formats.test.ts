import DatePicker from "vek/m/DatePicker";
import DateRangeSelection from "vek/m/DateRangeSelection";
import VBox from "vek/m/VBox";
import Filter from "vek/ui/model/Filter";
import type FilterOperator from "vek/ui/model/FilterOperator";
import payloadHandler from "vek/ui/model/odata/client/payloadHandler";
import ODataFilter from "vek/ui/model/odata/Filter";
import type { EntityType } from "vek/ui/model/odata/metadata/schema";
import ODataMessageParser from "vek/ui/model/odata/ODataMessageParser";
import type ODataMetadata from "vek/ui/model/odata/ODataMetadata";
import ODataUtils from "vek/ui/model/odata/ODataUtils";
import DateTime from "vek/ui/model/odata/type/DateTime";
import log from "vek.util.log";
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { liveIn } from "../../../../../liveIn";
import { show } from "../../../../../show";
import { type Any, connect, until } from "./shop";

async function loadMetadata() {
  const { oMetadata: metadata } = connect().model;
  await metadata.loaded();
  return metadata;
}

test("filters become expressions, with literals of their properties' types", async () => {
  const metadata = await loadMetadata();
  const name = (operator: FilterOperator, value: unknown) => new Filter("Name", operator, value);
  const cases: [Any[], string][] = [
    [
      [name("EQ", "O'Neil"), new Filter("Price", "BT", 0, 0), name("EQ", null)],
      "(Name eq 'O''Neil' or Name eq null) and (Price ge 0M and Price le 0M)",
    ],
    [
      [
        new Filter(
          [name("Contains", "a&b"), new Filter([name("StartsWith", ""), name("Odd" as FilterOperator, 1)], false)],
          true,
        ),
      ],
      "(substringof('a&b',Name) and (startswith(Name,'') or true))",
    ],
    [
      [
        new ODataFilter("Size/Width", [
          { operator: "GT", value1: 1 },
          { operator: "LT", value1: 5 },
        ]),
      ],
      "(Size/Width gt 1 and Size/Width lt 5)",
    ],
    [
      [new Filter("Released", "GE", new Date("2020-01-02T03:04:05.6+01:00"))],
      "Released ge datetime'2020-01-02T02:04:05'",
    ],
    [[new Filter("Supplier/Opens", "EQ", { ms: 90_123_000 })], "Supplier/Opens eq time'PT01H02M03S'"],
  ];
  for (const [filters, expected] of cases) {
    const option = ODataUtils.createFilterParams(filters, metadata, metadata._getEntityTypeByPath("Products(1)"));
    expect(option).not.toMatch(/[ &']/);
    expect(decodeURIComponent(option as string)).toBe(`$filter=${expected}`);
  }
});

test.each([
  [new Date(2027, 0, 14), "2027-01-14"],
  [new Date(2027, 0, 14, 9, 30), "2027-01-14"],
  [new Date("2027-01-14T00:00:00Z"), "2027-01-14"],
  ["2027-01-14T00:00:00", "2027-01-14"],
])("a filter for a day, %s, means that day wherever the user is", async (value, day) => {
  await liveIn("Europe/Berlin");
  const due = { type: "Edm.DateTime", extensions: [{ name: "display-format", value: "Date" }] };
  const described = { _getPropertyMetadata: () => due } as unknown as ODataMetadata;
  const segment = ODataUtils._createFilterSegment("Due", described, {} as EntityType, "EQ", value);
  expect(decodeURIComponent(segment)).toBe(`Due eq datetime'${day}T00:00:00'`);
  expect(ODataUtils.getValueComparator("Day")?.(new Date(`${day}T00:00:00Z`), value)).toBe(0);
});

test("a date is saved as it was entered, though its app goes on with it", async () => {
  const { model, read, submit } = connect();
  await read("/Products(1)");
  const day = new Date("2027-01-14T00:00:00Z");
  model.setProperty("/Products(1)/Released", day);
  day.setUTCDate(15);
  await submit();
  expect(model.getProperty("/Products(1)/Released")).toEqual(new Date("2027-01-14T00:00:00Z"));
});

test.each<[string, typeof DatePicker, string, object]>([
  ["without a type", DatePicker, "Jul 4, 2027", {}],
  ["without a type", DateRangeSelection, "Jan 4 - 8, 2027", {}],
  ["with its type", DateRangeSelection, "Jan 4 - 8, 2027", { type: new DateTime(null, { displayFormat: "Date" }) }],
])("the log tells of a day that is bound %s if the service has another one: %#", async (_, Field, text, more) => {
  await liveIn("Europe/Berlin");
  const { model, submit, service } = connect({ defaultBindingMode: "TwoWay" });
  const warn = vi.spyOn(log, "warning").mockImplementation(() => {});
  const field = new Field({ dateValue: { path: "Released", ...more } });
  show(new VBox({ items: [field], models: model } as object)).bindElement("/Products(1)");
  await until(() => expect(field.getDateValue()).toBeTruthy());
  await userEvent.fill(field.getFocusDomRef() as Element, text);
  await userEvent.keyboard("{Enter}");
  await submit();
  const { Released } = await service.call("edit", "Products(1)");
  const isRight = Number(/\d+/.exec(Released)?.[0]) === Date.UTC(2027, 0, 4);
  expect([isRight, warn.mock.calls.length]).toEqual("type" in more ? [true, 0] : [false, 1]);
});

test.each<[FilterOperator, string | Date, string | Date | undefined, string]>([
  ["GE", "2027-01-14T00:00:00", undefined, "At ge 14T00:00:00"],
  ["BT", "2027-01-14T00:00:00", "2027-01-15T00:00:00Z", "(At ge 14T00:00:00 and At le 15T00:00:00)"],
  ["EQ", new Date("2027-01-14T08:30:00.250Z"), undefined, "(At ge 14T08:30:00 and At lt 14T08:30:01)"],
  ["NE", new Date("2027-01-14T08:30:00.250Z"), undefined, "(At lt 14T08:30:00 or At ge 14T08:30:01)"],
  ["GT", "2027-01-14T23:59:59.999Z", undefined, "At ge 15T00:00:00"],
  ["BT", "2027-01-14T00:00:00Z", "2027-01-14T23:59:59.999Z", "(At ge 14T00:00:00 and At lt 15T00:00:00)"],
])(
  "a filter for moments, %s %s %s, finds those and no others, wherever the user is",
  async (operator, from, to, expected) => {
    await liveIn("America/New_York");
    const described = { _getPropertyMetadata: () => ({ type: "Edm.DateTime" }) } as unknown as ODataMetadata;
    const segment = ODataUtils._createFilterSegment("At", described, {} as EntityType, operator, from, to);
    expect(decodeURIComponent(segment).replaceAll(/datetime'2027-01-(.*?)'/g, "$1")).toBe(expected);
  },
);

test.each([
  ["/s/?a=1", "X", "/s;o=X/?a=1"],
  ["/s", { system: "A", client: "1" }, "/s;o=sid(A.1)"],
  ["/s;o=Y/", "X", "/s;o=Y/"],
  ["/s;o=Y/", { alias: "X", force: true }, "/s;o=X/"],
  ["/s;o=Y/t", "X", "/s;o=Y/t;o=X"],
  ["/s;mo/", "X", "/s;mo/"],
])("the origin of %s set to %o", (url, origin, expected) => {
  expect(ODataUtils.setOrigin(url, origin)).toBe(expected);
});

test("decimals are ordered by all their digits", () => {
  const ordered = ["-10", "-9.5", "0.1", "9007199254740992.5", "9007199254740993", null];
  expect([...ordered].reverse().sort(ODataUtils.getComparator("Edm.Decimal"))).toEqual(ordered);
});

test("Atom and both kinds of JSON read as the same records", async () => {
  const document = (await loadMetadata()).getServiceMetadata();
  const read = (type: string, body?: string) =>
    payloadHandler.read({ statusCode: 200, statusText: "", headers: { "content-type": type }, body }, document);
  const write = (type: string, data: object) =>
    payloadHandler.write({ requestUri: "", method: "POST", headers: { "Content-Type": type }, data }, document).body;
  const members = { ID: 1, Name: "/Date(5)/ <&\n", Price: "1.50", Currency: null, Size: { Width: 1, Height: 2 } };
  const product = { __metadata: { type: "shop.Product" }, ...members, Released: new Date(-1500) };
  const supplier = { __metadata: { type: "shop.Supplier" }, Products: { results: [product] } };

  for (const type of ["application/json", "application/atom+xml"])
    expect(read(type, write(type, supplier))).toEqual(supplier);
  expect(write("application/json", { At: new Date(5) })).toBe('{"At":"\\/Date(5)\\/"}');

  // A decimal travels as a text, and without an exponent.
  const priced = { __metadata: { type: "shop.Product" }, ID: 1, Price: 1e-7 };
  expect(JSON.parse(write("application/json", priced) as string)).toMatchObject({ ID: 1, Price: "0.0000001" });

  const page = {
    results: [
      {
        __metadata: { uri: "/s/Products(1)", type: "shop.Product", etag: "e" },
        ID: 1,
        Supplier: { __deferred: { uri: "there" } },
      },
    ],
    __count: "7",
    __next: "more",
  };
  const data = "http://schemas.microsoft.com/ado/2007/08/dataservices";
  const feed = `<feed xmlns="http://www.w3.org/2005/Atom" xmlns:m="${data}/metadata" xmlns:d="${data}">
    <m:count>7</m:count><link rel="next" href="more"/>
    <entry m:etag="e"><id>/s/Products(1)</id><category term="shop.Product"/><link rel="${data}/related/Supplier" href="there"/>
    <content><m:properties><d:ID>1</d:ID></m:properties></content></entry></feed>`;
  const annotated = {
    "odata.id": "/s/Products(1)",
    "odata.type": "shop.Product",
    "odata.etag": "e",
    ID: 1,
    "Supplier@odata.navigationLinkUrl": "there",
  };
  const version3 = { "odata.metadata": "m", "odata.count": "7", "odata.nextLink": "more", value: [annotated] };
  expect(read("application/atom+xml", feed)).toEqual(page);
  expect(read("application/json;odata=fullmetadata", JSON.stringify(version3))).toEqual(page);
});

test("messages get their targets, and are replaced when an answer touches these", async () => {
  const parser = new ODataMessageParser("/s/?a=1", await loadMetadata());
  let shown: Any[] = [];
  parser.setProcessor({
    fireMessageChange({ oldMessages, newMessages }: Any) {
      shown = [...shown.filter((message) => !oldMessages.includes(message)), ...newMessages];
    },
  } as Any);
  const parse = (request: string, response: object, keys = {}) => {
    const [method, requestUri] = request.split(" ");
    parser.parse({ statusCode: 200, statusText: "", headers: {}, ...response }, { method, requestUri }, keys);
    return shown.map(({ type, message, target }) => `${type} ${message} ${target}`);
  };
  const header = (message: object) => ({ headers: { "VEK-Message": JSON.stringify(message) } });
  const details = [
    { message: "b", severity: "info", "@vek.severity": "success", target: "/#TRANSIENT#/Products(1)/Name" },
    { message: { value: "c" }, severity: "error", propertyref: "(2)/Name" },
  ];
  const kept = "Success b /Products(1)/Name";

  expect(parse("GET /s/Products?$top=2", header({ message: "a", severity: "warning", details }))).toEqual([
    "Warning a /Products",
    kept,
    "Error c /Products(2)/Name",
  ]);
  expect(parse("GET Products(1)", {}, { "Products(1)": true })).toEqual([kept, "Error c /Products(2)/Name"]);

  const body = `<error><code>1</code><message>d</message><innererror><errordetails><errordetail><code>1</code>
    <message><value>d</value></message><target>Price</target></errordetail></errordetails></innererror></error>`;
  const refusal = { statusCode: "400", headers: { "Content-Type": "application/xml" }, body };
  expect(parse("MERGE /s/Products(2)", refusal)).toEqual([kept, "Error d /Products(2)/Price"]);
  expect(parse("POST Recount?Shelf=1&Place='A'", header({ message: "e", severity: "info" })).at(-1)).toBe(
    "Information e /Stocks(Place='A',Shelf=1)",
  );
});

test("applications find the enumerations under their global names", () => {
  const { odata } = (vek.ui as Any).model;
  expect([odata.CountMode.Both, odata.UpdateMethod.Merge, odata.v2.BatchMode.Group]).toEqual([
    "Both",
    "MERGE",
    "Group",
  ]);
});
