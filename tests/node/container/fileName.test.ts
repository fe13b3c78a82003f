/*
 * Tests how a download gets its name: from the disposition if there is one, otherwise from the
 * decoded path, where encoded slashes become underscores and the leading dots go.
 */
import { expect, test } from "vitest";
import { fileNameOf } from "../../../src/container/http/fileName";

test.each([
  ["/a%20%C3%BC+b.pdf?x=1", null, "a ü+b.pdf"],
  ["/100%.pdf", null, "100%.pdf"],
  ["/..%2F..%2Fdata", null, "_.._data"],
  ["/get", `attachment; filename="u.pdf"; filename*=UTF-8''%C3%BC.pdf`, "ü.pdf"],
  ["/get", 'attachment; filename="M\xC3\xBCller; Gate 7.pdf"; size=7', "Müller; Gate 7.pdf"],
  ["/get", "attachment; filename=M\xFCller.pdf", "Müller.pdf"],
])("%s with the disposition %s is saved as %s", (path, disposition, name) => {
  expect(fileNameOf(`https://host${path}`, disposition)).toBe(name);
});
