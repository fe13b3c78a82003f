import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";

const STATUS = {
  SUPPORTED: { key: "SUPPORTED", text: "supported", value: 3 },
  PARTIAL_SUPPORTED: { key: "PARTIAL_SUPPORTED", text: "partial supported", value: 2 },
  NOT_SUPPORTED: { key: "NOT_SUPPORTED", text: "not supported", value: 1 },
  ERROR: { key: "ERROR", text: "error", value: 0 },
  UNKNOWN: { key: "UNKNOWN", text: "unknown", value: 0 },
} as const;
const TYPE = { TEST: "Test", GROUP: "Group", SUITE: "Suite" } as const;

export type Status = (typeof STATUS)[keyof typeof STATUS];

export interface TestResult {
  name: string;
  message: string | undefined;
  result: boolean;
  status: Status;
  type: (typeof TYPE)[keyof typeof TYPE];
  /** How many of the direct children have each status. */
  statistic: Partial<Record<Status["key"], number>>;
  children: TestResult[];
}

interface Test extends Declared<typeof testClass> {}

const testClass = defineClass("vek.ui.dt.test.Test").extends(
  ManagedObject,
  { abstract: true, library: "vek.ui.dt" },
  {
    run(): Promise<TestResult> {
      throw new Error("Abstract method");
    },

    createSuite(name: string, message?: string): TestResult {
      return this.add(null, false, name, message, undefined, TYPE.SUITE);
    },

    addGroup(siblings: TestResult[], name: string, message?: string, postfix?: string): TestResult {
      return this.add(siblings, true, postfix ? `${name} (${postfix})` : name, message, undefined, TYPE.GROUP);
    },

    addTest(siblings: TestResult[], result: boolean, name: string, message?: string, status?: Status): TestResult {
      return this.add(siblings, result, name, message, status, TYPE.TEST);
    },

    add(
      siblings: TestResult[] | null,
      result: boolean,
      name: string,
      message: string | undefined,
      given: Status | undefined,
      type: TestResult["type"],
    ): TestResult {
      const status = given ?? (result ? STATUS.SUPPORTED : STATUS.NOT_SUPPORTED);
      const entry = { name, message, result, status, type, statistic: {}, children: [] };
      siblings?.push(entry);
      return entry;
    },

    /** Each group gets the worst status of its children; of equally bad ones, the last. */
    aggregate(entry: TestResult): TestResult {
      if (entry.type === TYPE.TEST || entry.children.length === 0) return entry;
      const statuses = entry.children.map((child) => this.aggregate(child).status);
      entry.result = entry.children.every(({ result }) => result);
      entry.status = statuses.reduce((worst, status) => (status.value <= worst.value ? status : worst));
      entry.statistic = Object.fromEntries(
        Object.keys(STATUS).map((key) => [key, statuses.filter((status) => status.key === key).length]),
      );
      return entry;
    },
  },
);

/** Base class of the tests that rate controls. Their outcome is a tree of entries. */
const Test = Object.assign(testClass, { STATUS, TYPE });

declare global {
  interface VekTypes {
    "vek.ui.dt.test.Test": Test;
  }
}

export default Test;
