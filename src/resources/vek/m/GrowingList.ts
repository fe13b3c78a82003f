/*
 * A List that switches growing on in init, and that tells its renderer through _isIncompatible
 * whether the configured compatibility version still allows it to be drawn.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Configuration from "vek/ui/core/Configuration";
import List from "./List";

interface GrowingList extends Declared<typeof GrowingList> {}

/** @deprecated Set `growing` on a list or table. */
const GrowingList = defineClass("vek.m.GrowingList").extends(
  List,
  { library: "vek.m", deprecated: true },
  {
    init(): void {
      List.prototype.init.call(this);
      this.setGrowing(true);
    },

    _isIncompatible(): boolean {
      // Version 1.16 itself already counts as incompatible, since equality compares as 0.
      return Configuration.current.getCompatibilityVersion("vekMGrowingList").compareTo("1.16") >= 0;
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.GrowingList": GrowingList;
  }
}

export default GrowingList;
