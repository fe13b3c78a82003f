import plainObjects from "../../infrastructure/util/plainObjects";
import type { Dependencies } from "../../resources/dependencies/lib/objects";

/** Gathers what a rule body uses of its vocabulary. */
class DependeciesHandler {
  depMap: Dependencies = {};

  getDependencies(): Dependencies {
    return this.depMap;
  }

  /** The first record of a key stays. */
  addDependencies(dependencies: Dependencies | null | undefined): void {
    for (const [key, dependency] of Object.entries(dependencies ?? {})) {
      if (!plainObjects.has(this.depMap, key)) plainObjects.set(this.depMap, key, dependency);
    }
  }
}

export type { DependeciesHandler };

export default { lib: { DependeciesHandler } };
