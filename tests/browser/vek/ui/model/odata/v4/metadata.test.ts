import Filter from "vek/ui/model/Filter";
import ODataHelper from "vek/ui/model/odata/v4/_ODataHelper";
import MetadataConverter from "vek/ui/model/odata/v4/lib/_MetadataConverter";
import parseAnswer from "vek/ui/model/parseAnswer";
import Sorter from "vek/ui/model/Sorter";
import log from "vek.util.log";
import { expect, test, vi } from "vitest";
import { type Any, connect, employees, Row, textsOf, until } from "./company";

const ANNOTATIONS = { annotationURI: "/odata/v4/documents/annotations" };
const TERM = "@com.example.Common";

test("paths walk the metadata and the annotation documents", async () => {
  const meta = connect(ANNOTATIONS).model.getMetaModel();
  await meta.requestObject("/");
  const cases = {
    "/@vekui.name": "hr.Company",
    "/EMPLOYEES/@vekui.name": "hr.Employee",
    "/EMPLOYEES/$Type/$Key": ["ID"],
    "/EMPLOYEES/$NavigationPropertyBinding": { Team: "TEAMS" },
    "/TEAMS/Members/Address/City/$Type": "Edm.String",
    "/hr.Employee/Age": { $kind: "Property", $Type: "Edm.Int16", $Nullable: false },
    "/EMPLOYEES/Name@vekui.name": "Name",
    [`/EMPLOYEES/Name${TERM}.Label`]: "Full name",
    [`/EMPLOYEES/Name${TERM}.Label@vekui.name`]: `${TERM}.Label`,
    [`/EMPLOYEES/Name${TERM}.Text/$Path/$kind`]: "Property",
    "/EMPLOYEES/Age@": {},
    "/FindEmployee/Age/$Type": "Edm.Int16",
    "/CountEmployees/value": { $Type: "Edm.Int32" },
    [`/EMPLOYEES/${TERM}.Samples#short`]: [
      ...[42, { $Int: "9007199254740993" }, { $Float: "INF" }, false, null],
      { $EnumMember: "com.example.Common.Kind/A com.example.Common.Kind/B" },
      { $Type: "com.example.Common.Field", Value: { $AnnotationPath: `Team/${TERM}.Label` }, [`${TERM}.Hidden`]: true },
      { $If: [{ $Path: "Age" }, "a", { $Decimal: "1.50" }] },
    ],
  };
  expect(Object.fromEntries(Object.keys(cases).map((path) => [path, meta.getObject(path)]))).toEqual(cases);
});

test.each([
  [
    'Type="Collection(N.Text)" MaxLength="12" Nullable="false"',
    { $Type: "a.b.Text", $isCollection: true, $MaxLength: 12, $Nullable: false },
  ],
  [
    'Type="Edm.Decimal" Precision="9" Scale="variable" Nullable="true"',
    { $Type: "Edm.Decimal", $Precision: 9, $Scale: "variable" },
  ],
  [
    'Type="Edm.String" MaxLength="max" Unicode="false" DefaultValue="true"',
    { $Type: "Edm.String", $Unicode: false, $DefaultValue: "true" },
  ],
])("a property with %s is described by what differs from the defaults", (attributes, described) => {
  const schema = `<Schema Namespace="a.b" Alias="N"><ComplexType Name="C" BaseType="N.B" OpenType="true" Abstract="false">`;
  const text = `<Edmx>${schema}<Property Name="P" ${attributes}/></ComplexType></Schema></Edmx>`;
  const { "a.b.C": type } = MetadataConverter.convertXMLMetadata(parseAnswer(text));
  expect(type).toEqual({
    $kind: "ComplexType",
    $BaseType: "a.b.B",
    $OpenType: true,
    P: { $kind: "Property", ...described },
  });
});

test.each([
  ["/Nothing", "Unknown child 'Nothing' of 'hr.Company'"],
  ["/hr.Nothing", "Unknown qualified name 'hr.Nothing'"],
  ["/EMPLOYEES/Name/x", "Unknown qualified name 'Edm.String' at /hr.Employee/Name/$Type"],
  ["/EMPLOYEES/$Type@vekui.name", "Unsupported path before @vekui.name"],
  ["/EMPLOYEES//Name", "Invalid empty segment"],
  ["/$Annotations", "Invalid segment: $Annotations"],
])("%s leads nowhere", async (path, message) => {
  const warning = vi.spyOn(log, "warning").mockImplementation(() => {});
  expect(await connect().model.getMetaModel().requestObject(path)).toBeUndefined();
  expect(warning.mock.calls).toEqual([[message, path, "vek.ui.model.odata.v4.ODataMetaModel"]]);
});

test.each([404, 200])("metadata that cannot be read (%s) are told once, and read with a refresh", async (status) => {
  const { service, model, create, messages, shownMessages } = connect();
  await service.call("rig", "$metadata", status);
  const form = create({ text: "{Age}" }).bindObject("/EMPLOYEES('1')");
  const list = create(employees());
  await until(() => expect([textsOf(list)[0], form.getText(), messages().length]).toEqual(["Ada", "30", 1]));
  // What a sign-on page has taken the place of is soon asked for again, without any refresh.
  if (status !== 200) expect([form.getBinding("text").getType(), shownMessages().length]).toEqual([undefined, 1]);
  model.refresh();
  await until(() => expect(form.getBinding("text").getType()?.getName()).toContain("Int16"));
  expect(shownMessages()).toEqual([]);
  list.getRows()[1].setText("Bo");
  await until(async () => expect((await service.call("edit", "EMPLOYEES('2')")).Name).toBe("Bo"));
  expect(messages()).toHaveLength(1);
});

test("an annotation document may not define again what the service has", async () => {
  const annotationURI = "/odata/v4/documents/$metadata";
  await expect(connect({ annotationURI }).model.getMetaModel().requestObject("/")).rejects.toThrow(
    `Overwriting 'hr.' with the value defined in '${annotationURI}' is not supported`,
  );
});

test("each property has one type, with its facets as constraints", async () => {
  const meta = connect().model.getMetaModel();
  const age = await meta.requestPeltoType("/TEAMS('T1')/Members/3/Age");
  expect(await meta.requestPeltoType("/EMPLOYEES/0/Age")).toBe(age);
  expect(() => age.validateValue(null)).toThrow();
  expect((await meta.requestPeltoType("/EMPLOYEES/0/Skills")).getName()).toBe("vek.ui.model.odata.type.Raw");
  await expect(meta.requestPeltoType("/EMPLOYEES/0/Nothing")).rejects.toThrow();
});

test.each([
  ["Rank", "Senior", "Senior"],
  ["Lesson", "PT45M", "PT45M"],
  ["Patience", "INF", "∞"],
  ["Patience", "-INF", "-∞"],
  ["Patience", "NaN", "NaN"],
])("the %s %s shows as %s", async (name, value, text) => {
  const type = await connect().model.getMetaModel().requestPeltoType(`/COACHES/0/${name}`);
  expect(type.formatValue(value, "string")).toBe(text);
});

test("controls can be bound to the metadata", async () => {
  const { model, create } = connect();
  const list = create(employees({ path: "meta>/TEAMS/", template: new Row({ text: "{meta>@vekui.name}" }) }));
  list.setModel(model.getMetaModel(), "meta");
  await until(() => expect(textsOf(list)).toEqual(["ID", "Name", "Motto", "Members", "Lead"]));
});

test("canonical paths leave out the way to an entity, except within its container", async () => {
  const { model, service } = connect();
  await service.call("edit", "TEAMS('T1')", { ID: "a'/" });
  await service.call("edit", "EMPLOYEES('1')", { TeamID: "a'/" });
  /** What each path leads to from the one before; of a list, its first entity. */
  const canonical = async (...paths: string[]) => {
    let context: Any;
    for (const path of paths) {
      const isList = /(S|Members|Leaves)$/.test(path);
      const binding = isList ? model.bindList(path, context, [], [], {}) : model.bindContext(path, context, {});
      if (isList) await until(() => expect(binding.getContexts(0, 1)).toHaveLength(1));
      context = isList ? binding.getContexts(0, 1)[0] : binding.getBoundContext();
    }
    return context.requestCanonicalPath();
  };
  for (const [paths, expected] of [
    [["/EMPLOYEES", "Team"], "/TEAMS('a''%2F')"],
    [["/TEAMS", "Members('7')"], "/EMPLOYEES('7')"],
    [["/TEAMS('T2')", "Members", "Leaves"], "/EMPLOYEES('4')/Leaves(Year=2020,Kind='x')"],
    [["/Me", "Leaves"], "/Me/Leaves(Year=2020,Kind='x')"],
    [["/Me/Leaves(Kind='x',Year=2020)"], "/Me/Leaves(Year=2020,Kind='x')"],
    [["/COACHES", "Team"], "/COACHES('1')/Team"],
  ] as const) {
    expect(await canonical(...paths)).toBe(expected);
  }
  await expect(canonical("/Me", "Address")).rejects.toThrow("/Me/Address: Not a navigation property: Address");
  const leaves = model.bindList("/Me/Leaves", undefined, [], [], { $select: "Kind" });
  await until(() => expect(leaves.getContexts(0, 1)).toHaveLength(1));
  const [leave] = leaves.getContexts(0, 1);
  await expect(leave.requestCanonicalPath()).rejects.toThrow("Missing value for key property 'Year'");
});

test("filters become a $filter text with the literals of their properties' types", async () => {
  const binding = connect().model.bindList("/EMPLOYEES");
  const text = (application: Any[], control: Any[] = [], own?: string) =>
    ODataHelper.requestFilter(binding, undefined, application, control, own);
  const [a, b] = ["a", "b"].map((name) => new Filter("Name", "EQ", name));
  const [over, under] = [new Filter("Age", "GT", 5), new Filter("Age", "LT", 9)];

  expect(await text([a, over, b])).toBe("(Name eq 'a' or Name eq 'b') and Age gt 5");
  expect(await text([new Filter([over, under], true)])).toBe("((Age gt 5 and Age lt 9))");
  expect(await text([new Filter([a, new Filter("Age", "BT", 1, 2)], false)])).toBe(
    "(Name eq 'a' or Age ge 1 and Age le 2)",
  );
  expect(await text([over], [new Filter("Team/Name", "Contains", "x")], "ID ne null")).toBe(
    "(Age gt 5) and (contains(Team/Name,'x')) and (ID ne null)",
  );
  await expect(text([new Filter("Size", "EQ", 1)])).rejects.toThrow("no metadata for path: /EMPLOYEES/Size");
});

test("who sorts a list whose service could not be described has that read again", async () => {
  const { create, model, service, messages } = connect();
  await service.call("rig", "$metadata", 500);
  const list = create(employees());
  await until(() => expect([textsOf(list)[0], messages().length]).toEqual(["Ada", 1]));
  list.getBinding("rows").sort(new Sorter("Name", true));
  await until(() => expect(model.getMetaModel().getObject("/EMPLOYEES/Age/$Type")).toBe("Edm.Int16"));
});
