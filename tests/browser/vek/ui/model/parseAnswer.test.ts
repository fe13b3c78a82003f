import parseAnswer from "vek/ui/model/parseAnswer";
import XMLModel from "vek/ui/model/xml/XMLModel";
import { expect, test, vi } from "vitest";

const GROWING = '<!DOCTYPE a [<!ENTITY b "bbbb"><!ENTITY c "&b;&b;">]><a>&c;</a>';

test.each([
  [GROWING, undefined],
  [`\ufeff<?xml version="1.0"?>\n<!-- <a> -->\n${GROWING}`, undefined],
  ['<!DOCTYPE html SYSTEM "a>" [<!ENTITY b "c">]><html>&b;</html>', undefined],
  ["<!-- <!DOCTYPE a> --><a>1</a>", "1"],
  ["<a><![CDATA[<!DOCTYPE html>]]></a>", "<!DOCTYPE html>"],
  // A page that answers in a service's place is known by its root.
  ["<!DOCTYPE html><html>Log on</html>", "Log on"],
])("of %j a service's reader gets %j", (text, content) => {
  const answer = parseAnswer(text);
  expect(answer.parseError.errorCode ? undefined : answer.documentElement.textContent).toBe(content);
});

test("a model tells of a document that it refuses, and keeps its data", () => {
  const model = new XMLModel();
  const parseError = vi.fn();
  model.attachParseError(parseError);
  model.setXML("<a>1</a>");
  model.setXML(GROWING);
  expect([parseError.mock.calls.length, model.getProperty("/text()")]).toEqual([1, "1"]);
});
