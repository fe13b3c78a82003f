import "./library";
import defineClass, { type Declared } from "vek/ui/base/defineClass";
import ManagedObject from "vek/ui/base/ManagedObject";
import log from "vek.util.log";
import type Column from "./Column";

interface TablePersoProvider extends Declared<typeof TablePersoProvider> {}

/** What stores the user's choice and order of a table's columns. */
const TablePersoProvider = defineClass("vek.m.TablePersoProvider").extends(
  ManagedObject,
  { library: "vek.m", abstract: true },
  {
    init(): void {
      log.warning(
        "This is the abstract base class for a TablePersoProvider. Do not create instances of this class, but use a concrete sub class instead.",
      );
      log.debug("TablePersoProvider init");
    },

    getPersData: abstract("getPersData"),
    setPersData: abstract("setPersData"),
    delPersData: abstract("delPersData"),
    resetPersData: abstract("resetPersData"),

    /** Null leaves the column's own header as its caption. */
    getCaption: (_column: Column): string | null => null,
    getGroup: (_column: Column): string | null => null,
  },
);

function abstract(name: string): (data?: unknown) => unknown {
  return () => void log.debug(`TablePersoProvider ${name}`);
}

declare global {
  interface VekTypes {
    "vek.m.TablePersoProvider": TablePersoProvider;
  }
}

export default TablePersoProvider;
