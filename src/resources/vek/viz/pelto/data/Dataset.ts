import defineClass, { type Declared } from "vek/ui/base/defineClass";
import Element from "vek/ui/core/Element";
import type { Table } from "../../model/types";

interface Dataset extends Declared<typeof Dataset> {
  /** The records as columns; nothing while some are on their way. */
  _readTable(): Table | undefined;
  /** Whether the records are no longer those of the list that was read last, but another record's. */
  _hasMovedOn?(): boolean;
}

/** Base class of what gives a chart its data. */
const Dataset = defineClass("vek.viz.pelto.data.Dataset").extends(Element, { abstract: true, library: "vek.viz" }, {});

declare global {
  interface VekTypes {
    "vek.viz.pelto.data.Dataset": Dataset;
  }
}

export default Dataset;
