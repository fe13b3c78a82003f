import { onTestFinished } from "vitest";
import source from "../../../../../node_modules/qunit/qunit/qunit.js?raw";

/** "passed", "skipped", or the messages of the assertions that have failed. */
export type Outcome = "passed" | "skipped" | string[];

/**
 * Gives the page a unit-test framework of its own for the rest of the test, and runs what the function registers.
 * @returns The outcomes by "module > test".
 */
export async function runQUnit(register: () => unknown): Promise<Record<string, Outcome>> {
  // In a frame, so that its state and its handlers of errors go when the test ends.
  const frame = document.body.appendChild(Object.assign(document.createElement("iframe"), { hidden: true }));
  const inner = frame.contentWindow as unknown as typeof globalThis & { QUnit: QUnit };
  Object.assign(inner, {
    qunit_config_autostart: false,
    qunit_config_reorder: false,
    qunit_config_testtimeout: 30_000,
  });
  inner.eval(source);
  Object.assign(globalThis, { QUnit: inner.QUnit });
  onTestFinished(() => {
    Reflect.deleteProperty(globalThis, "QUnit");
    frame.remove();
  });

  const outcomes: Record<string, Outcome> = {};
  let failures: string[] = [];
  QUnit.log(({ result, message }) => void (result || failures.push(message)));
  QUnit.testDone((done) => {
    const { module, name, skipped } = done as typeof done & { skipped: boolean };
    outcomes[`${module} > ${name}`] = skipped ? "skipped" : failures.length > 0 ? failures : "passed";
    failures = [];
  });
  await register();
  await new Promise((resolve) => {
    QUnit.done(resolve);
    QUnit.start();
  });
  return outcomes;
}
