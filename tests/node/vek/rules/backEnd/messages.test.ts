import zelkException from "vek/rules/ui/parser/infrastructure/errorHandling/zelkException";
import responseCollector from "vek/rules/ui/parser/infrastructure/messageHandling/lib/responseCollector";
import log from "vek.util.log";
import { beforeEach, expect, test, vi } from "vitest";

const { ZelkException, trace, isZelkException, isAddToResponse } = zelkException.lib;
const collector = responseCollector.lib.ResponseCollector.getInstance();
const errors = vi.spyOn(log, "error").mockImplementation(() => {});
const ERROR = "error_in_expression_enter_suggestions_instead_message";
const WARNING = "error_in_expression_invalid_op_for_value_list_message";

beforeEach(() => {
  errors.mockClear();
  collector.clear();
  collector.addSubject("Parsing");
});

test("a response holds the filled texts under their subjects and outlives clearing", () => {
  collector.addMessage(WARNING, null, "", null, "");
  expect(collector.getTopSeverity()).toBe("warn");
  collector.addMessage(ERROR, [["a", "b"], "$&"], "$.content", { type: "cell" });
  collector.addMessage(WARNING, null, null, null, "last");
  collector.setOpMessage("RuleValidation", "failure");
  expect([collector.getTopSeverity(), collector.getLastMessage()]).toEqual(["error", "last"]);

  const response = collector.build();
  collector.clear();
  expect(response).toMatchObject({ code: "12001", message: "The rule contains errors.", output: {} });
  expect(response.details[0].messages?.slice(0, 2)).toStrictEqual([
    { code: WARNING, severity: "warn", description: "" },
    {
      code: ERROR,
      severity: "error",
      description: "Enter a,b instead of $&.",
      path: "$.content",
      additionalInfo: { type: "cell" },
    },
  ]);
});

test("held messages stay out of the response, with or without a subject", () => {
  collector.clear();
  collector.hold();
  collector.addMessage(ERROR);
  const held = collector.getStandByMessagesList();
  collector.unHold();
  expect(held).toHaveLength(1);
  expect(collector.getTopSeverity()).toBeNull();
  expect(collector.build().details).toEqual([{ subject: "GENERAL", messages: [] }]);
});

test("keys and operations that the tables lack are refused", () => {
  expect(() => collector.addMessage("constructor")).toThrow(ZelkException);
  expect(() => collector.setOpMessage("validate", "")).toThrow("missing patrameters");
  expect(() => collector.setOpMessage("validate", "toString")).toThrow(ZelkException);
});

test("an exception is logged once, and only with a message", () => {
  const silent = new ZelkException("", false);
  trace(silent);
  trace(new ZelkException("broken"));
  expect(errors.mock.calls).toEqual([[expect.stringMatching(/ZELK Exception.*\nbroken\n\nCall stack:/s)]]);
  expect([String(silent), silent.stack, isAddToResponse(silent)]).toEqual(["ZelkException", "", false]);
  expect([silent, new Error("x"), null].map(isZelkException)).toEqual([true, false, false]);
});
