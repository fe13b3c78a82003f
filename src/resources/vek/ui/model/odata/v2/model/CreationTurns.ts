import conversion from "../../../type/conversion";
import failures from "../../client/failures";
import type { Failure } from "../../client/records";
import type { Request } from "./records";

interface BatchPart {
  __changeRequests?: Request[];
}

/**
 * What belongs to a new entity, such as an order's first item, is created at that one's address. While the order is on its
 * way itself, its item waits for the key. Within one change set it doesn't have to.
 */
export default class CreationTurns {
  /** By temporary key: the end of the creation. */
  private readonly underWay = new Map<string, Promise<void>>();
  private readonly waiting = new Set<Request>();

  /** @param listQueued Gives the changes that still wait in their groups. */
  constructor(private readonly listQueued: () => Request[]) {}

  /** Notes the creations in a request or `$batch` until it has ended, and gives the ends of those that it must wait for. */
  lineUp(request: Request, ended: Promise<void>): Promise<void>[] {
    const changes = changesIn(request);
    const awaited = changes.flatMap((change) => {
      const owners = [...this.underWay].filter(([key]) => isBelow(change, key));
      if (owners.length) this.waiting.add(change);
      return owners.map(([, end]) => end);
    });
    for (const { key, method } of changes) {
      if (!key || method !== "POST") continue;
      this.underWay.set(key, ended);
      ended.then(() => this.underWay.delete(key));
    }
    return awaited;
  }

  /** A new entity has got its own key. */
  moveBelow(draftKey: string, key: string): void {
    for (const request of [...this.waiting, ...this.listQueued()]) {
      if (!isBelow(request, draftKey)) continue;
      request.requestUri = request.requestUri.replace(`${draftKey}/`, () => `${key}/`);
      this.waiting.delete(request);
    }
  }

  /** The failure of a request that has waited for an entity which was not created. */
  findVain(request: Request): Failure | undefined {
    const vain = changesIn(request).filter((change) => this.waiting.delete(change));
    if (!vain.length) return undefined;
    const body = JSON.stringify({ error: { message: { value: conversion.text("MODEL_NO_RECORD") } } });
    const headers = { "Content-Type": "application/json" };
    return {
      message: failures.REFUSED,
      response: { statusCode: 424, statusText: "Failed Dependency", headers, body },
    };
  }
}

const isBelow = ({ requestUri }: Request, key: string) => `/${requestUri}`.includes(`/${key}/`);

function changesIn(request: Request): Request[] {
  const parts: BatchPart[] | undefined = request.data?.__batchRequests;
  return parts
    ? parts.flatMap((part) => part.__changeRequests ?? [])
    : [request].filter(({ method }) => method !== "GET");
}
