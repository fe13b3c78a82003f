import type ODataModel from "../ODataModel";
import type Endpoint from "./Endpoint";
import type FreshRecords from "./FreshRecords";
import type { Ask } from "./FreshRecords";
import hasValue from "./hasValue";
import isLink from "./isLink";
import type { Entity, Request } from "./records";

/**
 * Some services name an entity's ETag in a header alone, so that those of a list come without, and take no change that
 * lacks it. Then it is asked for right before the change.
 */
export default class LateETags {
  private areWanted = false;

  constructor(
    private readonly model: ODataModel,
    private readonly endpoint: Endpoint,
    private readonly freshRecords: FreshRecords,
  ) {}

  /** An entity has come with an ETag in the answer's header. */
  noteHeader(entity?: Entity): void {
    if (entity?.__metadata && !entity.__metadata.etag) this.areWanted = true;
  }

  noteRefusal(statusCode?: number | string): void {
    if (Number(statusCode) === 428) this.areWanted = true;
  }

  /** The changes in a request or `$batch` that wait for an ETag. */
  lackedBy(request: Request): Request[] {
    if (!this.areWanted) return [];
    const parts: { __changeRequests?: Request[] }[] | undefined = request.data?.__batchRequests;
    const changes = parts?.flatMap((part) => part.__changeRequests ?? []) ?? [request];
    return changes.filter((change) => change.method !== "GET" && !change.headers["If-Match"] && this.keyOf(change));
  }

  /** Somebody else may have changed the entity since it was shown. Then the service is to refuse the change. */
  async attachTo(change: Request, ask: Ask): Promise<void> {
    const key = this.keyOf(change) as string;
    const { changes } = this.model._oHelpers;
    if (changes.hideOthers(key)) return;
    const path = `/${key}`;
    const fresh = await this.freshRecords.read(key, ask);
    const eTag = fresh?.__metadata.etag;
    // A list may have brought somebody else's value meanwhile.
    if (!eTag || changes.hideOthers(key)) return;
    const shown: Entity = this.model.getOriginalProperty(path) ?? {};
    const isSame = (name: string) =>
      !(name in shown) || isLink(shown[name]) || hasValue(this.model.oMetadata, fresh, name, shown[name]);
    if (Object.keys(fresh).every((name) => name === "__metadata" || isSame(name))) change.headers["If-Match"] = eTag;
    else this.model.read(path);
  }

  /** Of the entity that is changed as a whole; none for a new one. */
  private keyOf(change: Request): string | undefined {
    return /^\/([^/]+\))$/.exec(this.endpoint.pathOf(change))?.[1];
  }
}
