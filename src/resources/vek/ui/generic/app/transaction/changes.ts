import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import getText from "../getText";
import type { RequestParameters } from "./records";

const GROUP = "Changes";

/** The one deferred group in which all changes travel. */
const changes = {
  GROUP,

  /** Makes all changes of the model wait for a submit, in one change set. */
  defer(model: ODataModel): void {
    model.setDeferredGroups([GROUP]);
    model.setChangeGroups({ "*": { groupId: GROUP, changeSetId: GROUP, single: false } });
  },

  /**
   * The record of an operation that places a request of its own.
   * @param texts What the keys of the texts for its outcome start with.
   */
  record: (texts?: "CALL" | "EDIT" | "SAVE" | "ACTIVATE" | "DELETE" | "REMOVE"): RequestParameters => ({
    batchGroupId: GROUP,
    changeSetId: GROUP,
    forceSubmit: true,
    ...(texts && { successMsg: getText(`${texts}_SUCCEEDED`), failedMsg: getText(`${texts}_FAILED`) }),
  }),
};

export default changes;
