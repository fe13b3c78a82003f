// biome-ignore-all lint/suspicious/noTemplateCurlyInString: expressions embed their bindings like this.

import BindingParser from "vek/ui/base/BindingParser";
import JSONModel from "vek/ui/model/json/JSONModel";
import log from "vek.util.log";
import { expect, test, vi } from "vitest";
import Box from "./Box";

const scope = { format: { shout: (...words: string[]) => words.join("+").toUpperCase() } };
const data = { a: "x", n: 2, list: [{ n: 1 }, { n: 3 }, { n: 2 }] };
const models = () => ({ undefined: new JSONModel(data), m: new JSONModel({ b: "y" }) });
const evaluate = (value: string) => new Box(null, { models: models(), value }, scope).getValue();

test.each([
  ["{/n}", 2],
  [" {/a}, {m>/b}{/missing} ", " x, y "],
  ["\\{/a\\} \\\\{/a} C:\\dir", "{/a} \\x C:\\dir"],
  ['an open { and {"json": 1}', 'an open { and {"json": 1}'],
  ["{path: '/a', formatter: '.format.shout'}", "X"],
  ["{parts: ['/a', {\"path\": '/b', model: 'm'},]}", "x y"],
  ["<{parts: ['/a', 'm>/b'], formatter: '.format.shout'}{/n}>", "<X+Y2>"],
  ["{= 1 + 2 * 3 - 4 - 1 }", "2"],
  ["{= ${/n} > 1 && !(${/n} % 2) ? 'it\\'s {even}' : -1 }", "it's {even}"],
  ["{= ${/n} === 1 ? 'one' : ${/n} === 2 ? 'two' : 'more' }", "two"],
  ["{= Math.max(${/list}.length, ${/list}[0].n) + ${path: '/a', formatter: '.format.shout'}.toLowerCase() }", "3x"],
  ["{= ${/missing}.name.trim() || typeof ${m>/b} }", "string"],
  ["{:= 'n' in ${/list/0} && [${/a}, {k: null}] }", ["x", { k: null }]],
])("%s reads as %j", (text, expected) => {
  expect(evaluate(text)).toEqual(expected);
  expect(evaluate(BindingParser.escape(text))).toBe(text);
});

test.each(["{= 1 + }", "{= ${/a} ", "{= window }", "{= ${/n} = 1 }", "{path: '/a'", "{path: /a}"])(
  "%s is refused",
  (text) => expect(() => BindingParser.complexParser(text)).toThrow(SyntaxError),
);

test.each([
  "{= ${/a}.constructor.constructor('return 1')() }",
  "{= ${/a}[['__pro' + 'to__']] }",
  "{= ${/a} && String.prototype }",
])("%s does not reach code or prototypes", (text) => {
  const error = vi.spyOn(log, "error").mockImplementation(() => {});
  expect(evaluate(text)).toBeNull();
  expect(error).toHaveBeenCalled();
});

test("a list's text brings sorters, filters and a length; unknown functions and keys can be listed", () => {
  const text = `{path: '/list', length: undefined, sorter: [{"path":"n","descending":true}],
    filters: [{path: 'n', operator: 'GT', value1: 1, sign: 'I'}]}`;
  const info = BindingParser.complexParser(text) as object;
  const list = new Box({ models: models(), boxes: { ...info, template: new Box({ text: "{n}" }) } });
  expect(list.texts()).toEqual(["3", "2"]);

  const faulty = "{path: 'a', formatter: '.gone'} {parts: [{path: 'b', constraint: {}}]}";
  const tolerated = BindingParser.complexParser(faulty, scope, false, true);
  expect(tolerated).toMatchObject({ functionsNotFound: [".gone"], unknownKeys: ["constraint"] });
});
