import headerOf from "../../client/headerOf";
import type ODataModel from "../ODataModel";
import type Endpoint from "./Endpoint";
import hasValue from "./hasValue";
import type Omissions from "./Omissions";
import type { Entity, Request, Response } from "./records";

type Read = (request: Request) => Promise<Response | undefined>;

/**
 * Some services name an entity's ETag in a header alone, so that those of a list come without, and take no change that
 * lacks it. Then it is asked for right before the change.
 */
export default class LateETags {
  private areWanted = false;

  constructor(
    private readonly model: ODataModel,
    private readonly endpoint: Endpoint,
    private readonly omissions: Omissions,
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
  async attachTo(change: Request, read: Read): Promise<void> {
    const key = this.keyOf(change) as string;
    const { changes } = this.model._oHelpers;
    if (changes.hideOthers(key)) return;
    const path = `/${key}`;
    const given = this.endpoint.headersWith();
    const request = this.endpoint.createRequest(this.endpoint.createUrl(path), "GET", given);
    const answer = await read(request);
    // A list may have brought somebody else's value meanwhile.
    if (!answer || changes.hideOthers(key) || this.omissions.fill(request, answer) !== "all") return;
    const fresh: Entity = answer.data;
    const eTag = fresh.__metadata?.etag ?? headerOf("ETag", answer.headers);
    if (!eTag) return;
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

const isLink = (value?: Entity) => ["__ref", "__list", "__deferred"].some((name) => value?.[name] !== undefined);
