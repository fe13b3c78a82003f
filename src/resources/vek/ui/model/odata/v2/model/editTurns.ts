import type ODataModel from "../ODataModel";
import type { Request } from "./records";

/**
 * Of two edits of an entity that carry the same ETag the service would refuse the second. So that one waits for the
 * first, and goes with the ETag of its answer. An ETag that a read brings meanwhile may be of another user's change,
 * and is not taken.
 */
const editTurns = {
  /** Notes the edits in a request or `$batch` until it has ended, and gives the ends of those that it must wait for. */
  _lineUpEdits(this: ODataModel, request: Request, ended: Promise<void>): Promise<void>[] {
    const parts: { __changeRequests?: Request[] }[] | undefined = request.data?.__batchRequests;
    const changes = parts?.flatMap((part) => part.__changeRequests ?? []) ?? [request];
    const edits = changes.filter(({ key, headers }) => key && headers["If-Match"]);
    const earlier = [...this.oUnansweredEdits].filter(([other]) => edits.some((edit) => isRival(edit, other)));
    for (const edit of edits) {
      this.oUnansweredEdits.set(edit, ended);
      ended.then(() => this.oUnansweredEdits.delete(edit));
    }
    return earlier.map(([, end]) => end);
  },

  _passOnETag(this: ODataModel, answered: Request, eTag: string): void {
    const { key } = answered;
    if (!key || !answered.headers["If-Match"]) return;
    const queued = Object.values(this.mRequests).flatMap((group) => group.map[key]?.request ?? []);
    for (const later of [...this.oUnansweredEdits.keys(), ...queued]) {
      if (!isRival(later, answered)) continue;
      later.headers["If-Match"] = eTag;
      if (later.data?.__metadata?.etag) later.data.__metadata.etag = eTag;
    }
  },
};

const isRival = (one: Request, other: Request) =>
  one !== other && one.key === other.key && one.headers["If-Match"] === other.headers["If-Match"];

export default editTurns;
