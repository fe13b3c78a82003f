import type { LoadedChanges } from "vek/ui/fl/connection";
import LocalConnector from "vek/ui/fl/local/LocalConnector";

/** Keeps changes in the browser, and takes all else, such as the `settings`, from a document. See `vek/ui/fl/connection`. */
export default {
  ...LocalConnector,

  sInitialComponentJsonPath: "",

  async loadChanges(componentClassName: string): Promise<LoadedChanges> {
    const answer = await fetch(this.sInitialComponentJsonPath);
    if (!answer.ok) throw new Error(`${answer.url} could not be read: ${answer.status}`);
    const initial = await answer.json();
    const { changes } = (await LocalConnector.loadChanges(componentClassName)).changes;
    return { changes: { ...initial, changes }, componentClassName };
  },
};
