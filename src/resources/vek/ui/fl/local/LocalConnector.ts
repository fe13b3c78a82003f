/*
 * Implements the connector that is used while no other is set, with `LocalStore` doing the reading
 * and writing. The methods are async, so an error of the storage reaches the caller as a rejected
 * promise.
 */
import log from "vek.util.log";
import type { ChangeDefinition } from "../Change";
import type { LoadedChanges } from "../connection";
import LocalStore from "./LocalStore";

const NO_CONTENT = { response: undefined, status: "nocontent" };

/** Keeps changes in the browser. It publishes, and knows no transports. */
export default {
  async loadChanges(componentClassName: string): Promise<LoadedChanges> {
    const changes: ChangeDefinition[] = [];
    LocalStore.forEachLayrepChangeInLocalStorage((key) => {
      try {
        changes.push(JSON.parse(localStorage.getItem(key) as string));
      } catch (error) {
        log.error(`The stored change ${key} can't be read and was skipped`, String(error));
      }
    });
    // The entries aren't filtered by component. With neither a productive system nor a merge error
    // in the settings, `allowsTransports` gives true.
    return { changes: { changes, settings: { isKibEnabled: true } }, componentClassName };
  },

  /** All or none: the storage may run full on the way. */
  async create(given: ChangeDefinition | ChangeDefinition[]): Promise<void> {
    const written: ChangeDefinition[] = [];
    try {
      for (const definition of [given].flat()) {
        LocalStore.saveChange(definition.fileName, definition);
        // Noted only after saving, so the definition whose saving failed is not among those
        // deleted below.
        written.push(definition);
      }
    } catch (error) {
      for (const { fileName } of written) LocalStore.deleteChange(fileName);
      throw error;
    }
  },

  async deleteChange({ sChangeName }: { sChangeName: string }) {
    LocalStore.deleteChange(sChangeName);
    return { ...NO_CONTENT };
  },

  async deleteChanges() {
    LocalStore.deleteChanges();
    return { ...NO_CONTENT };
  },

  async makeChangesTransportable({ changeIds }: { changeIds: string[] }): Promise<void> {
    for (const id of changeIds) {
      const definition = LocalStore.getChange(id);
      // Only a change with a non-empty package name is rewritten; an id without an entry gives
      // null and is passed over.
      if (definition?.packageName) LocalStore.saveChange(id, { ...definition, packageName: "" });
    }
  },
};
