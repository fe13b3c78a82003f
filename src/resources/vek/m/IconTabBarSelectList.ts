/*
 * Builds on the plain select list and only adds a style class of its own; the inherited init runs
 * first, so the list is set up by then.
 */
import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import SelectList from "./SelectList";

interface IconTabBarSelectList extends Declared<typeof IconTabBarSelectList> {}

/** All tabs of an icon tab header, one below the other. */
const IconTabBarSelectList = defineClass("vek.m.IconTabBarSelectList").extends(
  SelectList,
  { library: "vek.m" },
  {
    init() {
      SelectList.prototype.init.call(this);
      this.addStyleClass("vekMITBSelectList");
    },
  },
);

declare global {
  interface VekTypes {
    "vek.m.IconTabBarSelectList": IconTabBarSelectList;
  }
}

export default IconTabBarSelectList;
