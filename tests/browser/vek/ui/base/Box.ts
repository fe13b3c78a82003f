import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";

interface Box extends Declared<typeof Box> {
  invalidations: number;
}

/** A managed class with one setting of each kind. */
const Box = defineClass("test.Box").extends(
  ManagedObject,
  {
    properties: {
      text: { bindable: "bindable" },
      note: { defaultValue: null },
      count: { type: "int", defaultValue: null },
      tags: { type: "string[]", defaultValue: [] },
      value: { type: "any" },
    },
    aggregations: {
      boxes: { type: "test.Box", bindable: "bindable" },
      title: { type: "test.Box", multiple: false, altTypes: ["string"] },
      _inner: { type: "test.Box", multiple: false, visibility: "hidden" },
    },
    associations: { friend: { type: "test.Box" }, labels: { type: "test.Box", multiple: true } },
    events: { close: { allowPreventDefault: true } },
  },
  {
    init() {
      this.invalidations = 0;
    },

    invalidate() {
      this.invalidations++;
      ManagedObject.prototype.invalidate.call(this);
    },

    texts(): string[] {
      return this.getBoxes().map((box) => box.getText());
    },
  },
);

declare global {
  interface VekTypes {
    "test.Box": Box;
  }
}

export default Box;
