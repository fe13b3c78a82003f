import defineClass, { type Declared, type ManagedArguments } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import type Element from "vek/ui/core/Element";
import log from "vek.util.log";
import LogCollector from "../_LogCollector";

interface Matcher extends Declared<typeof Matcher> {
  /** Says why a control does not match. */
  _oLogger: ReturnType<typeof log.getLogger>;
}

/** Base class of the conditions that a test can put on the controls that it looks for. */
const Matcher = defineClass("vek.ui.test.matchers.Matcher").extends(
  ManagedObject,
  { library: "vek.ui.test", publicMethods: ["isMatching"] },
  {
    constructor: function (this: Matcher, ...args: ManagedArguments) {
      this._oLogger = log.getLogger(this.getMetadata().getName(), LogCollector.DEFAULT_LEVEL);
      Reflect.apply(ManagedObject, this, args);
    },

    isMatching(_control: Element): boolean {
      return true;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.ui.test.matchers.Matcher": Matcher;
  }
}

export default Matcher;
