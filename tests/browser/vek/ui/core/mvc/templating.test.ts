/*
 * Runs XML templates through the preprocessor and compares what is left of them. Most tests go
 * through `run`, which wraps a snippet in a view, processes it with the model `m` and reduces the
 * result to one short string. The formatters and fragments that the templates name are set up
 * before each test. The tests at the end leave this path: one loads a whole view that is templated
 * and then bound, the other processes a template against a metamodel.
 */
import type Button from "vek/m/Button";
import type InterfaceContext from "vek/ui/core/util/templating/InterfaceContext";
import XMLPreprocessor, { type Visitor } from "vek/ui/core/util/XMLPreprocessor";
import viewXmlTools from "vek/ui/core/xml/viewXml";
import type ClientModel from "vek/ui/model/ClientModel";
import ClientPropertyBinding from "vek/ui/model/ClientPropertyBinding";
import type Context from "vek/ui/model/Context";
import JSONModel from "vek/ui/model/json/JSONModel";
import MetaModel from "vek/ui/model/MetaModel";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { fragmentXml, logged, provide, viewXml, xmlView } from "./fixtures";

/**
 * `no` holds a string, which a condition must still take as false. `binding` is text that looks
 * like a binding and has to come through unchanged, for the view to bind later. The rows are
 * unsorted, so that a sorter has a visible effect.
 */
const m = new JSONModel({
  yes: true,
  no: "false",
  binding: "{later>/x}",
  fragment: "tpl.Tree",
  rows: [{ name: "b", rows: [{ name: "b1" }] }, { name: "a" }, { name: "c" }],
});

beforeEach(() => {
  // `requiresIContext` makes the formatter receive a context object first. For a binding with
  // parts, `getPath(1)` is the path of the second part, as in "!/rows/1"; for a single binding it
  // gives nothing, and `getPath()` supplies "!/rows/0".
  const where = (context: InterfaceContext) =>
    `${context.getSetting("mark")}${context.getPath(1) ?? context.getPath()}`;
  vi.stubGlobal("tpl", {
    where: Object.assign(where, { requiresIContext: true }),
    last: (context: Context) => `${context.getPath()}/2`,
    fail() {
      throw new Error("no");
    },
  });
  // `tpl.Tree` includes itself inside its loop with `row` set to the current row, so it ends where
  // a row has no rows of its own. `tpl.Loop` includes itself unconditionally, which has to be
  // noticed as a cycle.
  provide({
    "tpl/Tree.fragment.xml": fragmentXml(
      '<template:repeat list="{row>rows}"><B t="{row>name}"/><core:Fragment type="XML" fragmentName="tpl.Tree"/></template:repeat>',
    ),
    "tpl/Loop.fragment.xml": fragmentXml('<core:Fragment type="XML" fragmentName="tpl.Loop"/>'),
  });
  return () => vi.unstubAllGlobals();
});

/** The attribute "t" of each element that is left. */
function run(content: string): string {
  // "t:" is shorthand in the tables for the "template:" prefix that the view's XML declares, so
  // both start and end tags are expanded before parsing.
  const root = viewXmlTools.toRoot(viewXml(content.replaceAll("<t:", "<template:").replaceAll("</t:", "</template:")));
  XMLPreprocessor.process(root, { caller: "test" }, { models: { m }, mark: "!" });
  // A "-" stands for an element without the attribute, which is how a binding to a missing value
  // such as `{m>/gone}` shows.
  return [...root.children].map((child) => child.getAttribute("t") ?? "-").join(" ");
}

// An attribute stays whole if one of its bindings can't be resolved yet, even when another could
// be. A formatter that throws also leaves the attribute as it was, but makes a condition false, so
// the else branch gives "3". The sorter runs before the length is applied: b, a, c become a, b, c,
// of which 2 are kept.
test.each([
  ['<B t="{m>/yes}"/><B t="{m>/gone}"/><B t="{m>/binding}"/><B t="\\{x\\}"/>', "true - {later>/x} \\{x\\}"],
  ['<B t="{later>/x}"/><B t="{m>/yes} {later>/x}"/>', "{later>/x} {m>/yes} {later>/x}"],
  [`<B t="{path:'m>/yes',formatter:'.own'}"/>`, "{path:'m>/yes',formatter:'.own'}"],
  [`<B t="{path:'m>/yes',formatter:'tpl.fail'}"/>`, "{path:'m>/yes',formatter:'tpl.fail'}"],
  ['<t:if test="{m>/yes}"><B t="1"/></t:if><t:if test="{m>/no}"><B/></t:if><t:if test="{later>/x}"><B/></t:if>', "1"],
  [
    `<t:if test="false"><t:then><B/></t:then> <!-- --> <t:elseif test="{= \${m>/rows}.length > 2 }"><B t="2"/></t:elseif><t:else><B/></t:else></t:if>`,
    "2",
  ],
  [`<t:if test="{path:'m>/yes',formatter:'tpl.fail'}"><t:then><B/></t:then><t:else><B t="3"/></t:else></t:if>`, "3"],
  [`<t:repeat var="r" list="{path:'m>/rows',sorter:{path:'name'},length:2}"><B t="{r>name}"/></t:repeat>`, "a b"],
  ['<t:repeat list="{m>/gone}"><B/></t:repeat>', ""],
  [
    '<t:with path="m>/rows/0" var="r"><t:with path="r>rows/0"><B t="{r>name}"/></t:with><B t="{r>name}"/></t:with>',
    "b1 b",
  ],
  ['<t:with path="m>/rows" helper="tpl.last"><B t="{m>name}"/></t:with>', "c"],
  [
    `<t:alias name=".w" value="tpl.where"><t:with path="m>/rows"><B t="{path:'m>0',formatter:'.w'}"/>
     <B t="{m>/yes}{parts:['m>0','m>1'],formatter:'.w'}"/></t:with></t:alias>`,
    "!/rows/0 true!/rows/1",
  ],
  ['<t:with path="m>/" var="row"><core:Fragment type="XML" fragmentName="{m>/fragment}"/></t:with>', "b b1 a c"],
])("%s", (template, expected) => {
  expect(run(template)).toBe(expected);
});

test.each([
  ["<t:loop/>", "test: Unexpected tag <template:loop/>"],
  [
    '<t:if test="true"><t:then/><t:else/><t:elseif test="x"/></t:if>',
    'Expected </template:if>, but instead saw <template:elseif test="x"/>',
  ],
  ['<t:if test="true"><t:then/><B/></t:if>', "Expected <template:elseif> or <template:else>, but instead saw <B/>"],
  ['<t:repeat list="rows"/>', "Missing binding for "],
  ['<t:repeat list="{x>/}"/>', "Missing model 'x' in "],
  ['<t:with path="m>rows"/>', "Cannot resolve path for "],
  ['<t:with path="m>/" var=""/>', "Missing variable name for "],
  ['<t:alias name=".a.b" value="tpl"/>', "Missing proper relative name in "],
  ['<core:Fragment type="XML" fragmentName="tpl.Loop"/>', "Cyclic reference to fragment 'tpl.Loop' "],
])("%s ends the run", (template, message) => {
  // The log is replaced before the run, so that the fatal error can be counted: it is logged once
  // as well as thrown.
  const errors = logged("error");
  expect(() => run(template)).toThrow(message);
  expect(errors).toHaveLength(1);
});

test("a visitor gets its elements, and can set variables for their content", () => {
  // `row` is the first row itself, so the fragment starts with that row's children and yields
  // "b1", not "b".
  const visitor: Visitor = (element, callbacks) => {
    callbacks
      .with({ row: callbacks.getContext("m>/rows/0") })
      .insertFragment(callbacks.getResult("{m>/fragment}"), element);
  };
  expect(XMLPreprocessor.plugIn(visitor, "vek.m", "Mine")).toBe(XMLPreprocessor.visitNodeWrapper);
  // A registration outlasts the run, so it is taken back for the tests that follow.
  onTestFinished(() => void XMLPreprocessor.plugIn(null, "vek.m", "Mine"));
  expect(run('<Mine/><B t="x"/>')).toBe("b1 x");
  // `plugIn` returns the visitor that was in charge before: first the default one, now the one
  // registered above.
  expect(XMLPreprocessor.plugIn(visitor, "vek.m", "Mine")).toBe(visitor);
  expect(() => XMLPreprocessor.plugIn(visitor, "vek.ui.core")).toThrow("Invalid namespace: vek.ui.core");
});

test.each([true, false])("a view is templated first and bound later (async: %s)", async (async) => {
  const settings = {
    async,
    preprocessors: { xml: { models: { m } } },
    models: { later: new JSONModel({ x: "late" }) },
  };
  // Templating turns the text into "{later>/x}", a binding to a model that the view alone has.
  // Binding then gives "late".
  const view = await xmlView(
    '<template:if test="{m>/yes}"><Button id="a" text="{m>/binding}"/></template:if>',
    settings,
  ).loaded();
  expect(view.byId<Button>("a")?.getText()).toBe("late");
});

test("what a metamodel says is text, and only an app's formatter makes a binding of it", () => {
  const texts = { "/label": "Weight {kg}", "/evil": "{path:'m>/x',formatter:'eval'}" };
  const Labels = MetaModel.extend("test.Labels", {
    getProperty: (path: keyof typeof texts) => texts[path],
    bindProperty(this: ClientModel, path: string) {
      return new ClientPropertyBinding(this, path);
    },
  }) as unknown as new () => MetaModel;
  // The formatter gets the raw label and keeps its first character, so "Weight {kg}" becomes
  // "{W}", with braces that are not escaped.
  vi.stubGlobal("toBinding", (label: string) => `{${label.slice(0, 1)}}`);
  const template = `<B t="{l>/label}"/><B t="{l>/evil}"/><B t="In {l>/label}:"/><B t="{= \${l>/label} + '!'}"/>
    <B t="{= \${l>/label} === 'Weight {kg}' }"/><B t="{path:'l>/label',formatter:'toBinding'}"/>`;
  const root = viewXmlTools.toRoot(viewXml(template));
  XMLPreprocessor.process(root, { caller: "test" }, { models: { l: new Labels() } });
  // Braces from the metamodel are escaped, so a view reads them as text. The comparison inside the
  // expression sees the unescaped label and therefore yields "true".
  expect(Array.from(root.children, (child) => child.getAttribute("t"))).toEqual([
    "Weight \\{kg\\}",
    "\\{path:'m>/x',formatter:'eval'\\}",
    "In Weight \\{kg\\}:",
    "Weight \\{kg\\}!",
    "true",
    "{W}",
  ]);
});
