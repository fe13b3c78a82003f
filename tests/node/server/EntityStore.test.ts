import { expect, test } from "vitest";
import { EntityStore } from "../../../server/odata/EntityStore.js";

const METADATA = `<Schema Namespace="n">
  <EntityType Name="Shelf"><Key><PropertyRef Name="Name"/></Key><Property Name="Name" Type="Edm.String"/>
    <NavigationProperty Name="Books" Relationship="n.On" FromRole="S" ToRole="B"/></EntityType>
  <EntityType Name="Book"><Key><PropertyRef Name="On"/><PropertyRef Name="No"/></Key>
    <Property Name="On" Type="Edm.String"/><Property Name="No" Type="Edm.Int32"/>
    <Property Name="Price" Type="Edm.Decimal" Scale="2"/><Property Name="Due" Type="Edm.DateTime"/>
    <NavigationProperty Name="Shelf" Relationship="n.On" FromRole="B" ToRole="S"/></EntityType>
  <Association Name="On"><End Role="S" Type="n.Shelf" Multiplicity="1"/><End Role="B" Type="n.Book" Multiplicity="*"/>
    <ReferentialConstraint><Principal Role="S"><PropertyRef Name="Name"/></Principal>
      <Dependent Role="B"><PropertyRef Name="On"/></Dependent></ReferentialConstraint></Association>
  <EntitySet Name="Shelves" EntityType="n.Shelf"/><EntitySet Name="Books" EntityType="n.Book"/></Schema>`;

function createStore() {
  const store = new EntityStore("/", METADATA, {
    Shelves: [{ Name: "a/'(" }, { Name: "b" }],
    Books: [
      { On: "a/'(", No: 1, Price: 10, Due: new Date("2027-01-01") },
      { On: "b", No: 2, Price: 9.5, Due: null },
      { On: "b", No: 3, Price: 10, Due: new Date("2027-03-01") },
    ],
  });
  store.functions = { Lend: () => ({ data: "lent" }) };
  return (method: string, url: string, payload?: object) => store.carryOut(method, url, undefined, payload).data;
}

test.each([
  ["Books?$filter=No eq 1 or No eq 2 and Price lt 10M", [1, 2]],
  ["Books?$filter=(No eq 1 or No eq 2) and not(Price lt 10M)", [1]],
  ["Books?$filter=Due le datetime'2027-01-01T00:00:00'", [1]],
  ["Books?$filter=substringof('''(',Shelf/Name)", [1]],
  ["Books?$orderby=Price desc,No desc&$skip=1", [1, 2]],
  ["Shelves('a%2F''(')/Books", [1]],
])("%s", (url, numbers) => {
  expect(createStore()("GET", url).results.map(({ No }: { No: number }) => No)).toEqual(numbers);
});

test.each([
  ...["Books?$filter=Nope eq 1", "Books?$filter=(No eq 1", "Books?$select=Nope", "Books(No=1)", "Books/Shelf", "Lend"],
  `Books?$filter=${"(".repeat(20_000)}`,
])("%.40s is refused", (url) =>
  expect(() => createStore()("GET", url)).toThrow(expect.objectContaining({ status: expect.any(Number) })),
);

test("an action answers POST alone, and a long filter is worked out", () => {
  const ask = createStore();
  expect(ask("POST", "Lend")).toBe("lent");
  expect(ask("GET", `Books?$filter=${Array(20_000).fill("No eq 1").join(" or ")}`).results).toHaveLength(1);
});

test("an entity is created with its children, which are found by their address and expanded", () => {
  const ask = createStore();
  ask("POST", "Shelves", { Name: "c", Books: [{ No: 4, Price: "1.5" }] });
  ask("MERGE", "Books(On='c',No=4)", { Due: "/Date(5)/" });
  expect(ask("GET", "Shelves('c')?$expand=Books&$select=Books/Price,Books/Due").Books.results).toEqual([
    { __metadata: { uri: "/Books(On='c',No=4)", type: "n.Book" }, Price: "1.50", Due: "/Date(5)/" },
  ]);
});
