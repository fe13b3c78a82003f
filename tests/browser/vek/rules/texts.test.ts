import message from "vek/rules/ui/parser/infrastructure/messageHandling/lib/message";
import opMessages from "vek/rules/ui/parser/infrastructure/messageHandling/lib/opMessages";
import responseCollector from "vek/rules/ui/parser/infrastructure/messageHandling/lib/responseCollector";
import properties from "vek.util.properties";
import { expect, test } from "vitest";

test("the collector finds its texts in a page", () => {
  const collector = new responseCollector.lib.ResponseCollector();
  collector.setOpMessage("RuleValidation", "success");
  expect(collector.build().message).toBe("The rule is valid.");
  expect(collector.getMessage("error_in_expression_invalid_entry_message", ["'x'"])).toBe("'x' is not allowed here.");
});

test.each([
  ["messages_descriptions", Object.values(message.lib.messages)],
  ["op_messages_descriptions", Object.values(opMessages.lib.opMessages).flatMap((outcomes) => Object.values(outcomes))],
])("every code has a text in %s", (name, entries) => {
  const file = properties({ url: vek.util.getResourcePath(`vek/rules/ui/parser/i18n/${name}`, ".properties") });
  expect(entries.filter(({ code }) => !file.getProperty(code))).toEqual([]);
});
