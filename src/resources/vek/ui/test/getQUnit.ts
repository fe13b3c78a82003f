/// <reference types="qunit" />

/** The unit-test framework, which the test page brings. */
export default function getQUnit(): QUnit {
  if (typeof QUnit === "undefined")
    throw new Error("The unit-test framework QUnit is required, and is not in the page");
  return QUnit;
}
