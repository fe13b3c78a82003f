import type { Holding } from "vek/ui/base/classMetadata";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import getQUnit from "vek/ui/test/getQUnit";
import type { TestResult } from "../Test";

interface UnitTest extends Declared<typeof UnitTest> {}

/** Declares the outcome of an enablement test as unit tests: a module for each control, an assertion for each rating. */
const UnitTest = defineClass("vek.ui.dt.test.report.UnitTest").extends(
  ManagedObject,
  { library: "vek.ui.dt", properties: { data: { type: "object" as Holding<TestResult | null> } } },
  {
    /** Throws in a page without the unit-test framework. */
    init() {
      getQUnit();
    },

    setData<This>(this: This, suite?: TestResult | null): This {
      for (const control of suite?.children ?? []) {
        getQUnit().module(control.message ?? "");
        for (const group of control.children) declareTest(group);
      }
      (this as UnitTest).setProperty("data", suite);
      return this;
    },
  },
);

function declareTest(group: TestResult): void {
  getQUnit().test(`${group.name}: ${group.message}`, (assert) => {
    for (const { name, message, children } of group.children) {
      if (children.length === 0) assert.ok(true, `${name}: ${message}`);
      for (const rating of children) assert.ok(rating.result, `${name}: ${rating.message}`);
    }
  });
}

declare global {
  interface VekTypes {
    "vek.ui.dt.test.report.UnitTest": UnitTest;
  }
}

export default UnitTest;
