import headerOf from "../../client/headerOf";
import type Endpoint from "./Endpoint";
import type Omissions from "./Omissions";
import type { Entity, Request, Response } from "./records";

/** Sends a request past those that wait for their turn. */
export type Ask = (request: Request) => Promise<Response | undefined>;

/** Records as the service has them right now. They are read past the store, so that what is on show stays as it is. */
export default class FreshRecords {
  constructor(
    private readonly endpoint: Endpoint,
    private readonly omissions: Omissions,
  ) {}

  /** @param expand The lists that are to come with it. */
  async read(key: string, ask: Ask, expand: readonly string[] = []): Promise<Entity | undefined> {
    const url = this.endpoint.createUrl(`/${key}`, undefined, expand.length ? [`$expand=${expand.join()}`] : []);
    const request = this.endpoint.createRequest(url, "GET", this.endpoint.headersWith());
    const answer = await ask(request);
    if (!answer || this.omissions.fill(request, answer) !== "all") return undefined;
    const { __metadata, ...members }: Entity = answer.data;
    return { ...members, __metadata: { ...__metadata, etag: __metadata?.etag ?? headerOf("ETag", answer.headers) } };
  }
}
