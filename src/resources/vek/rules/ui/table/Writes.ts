import type { RequestError } from "vek/ui/model/odata/client/records";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { Values } from "vek/ui/model/types";

interface Callbacks {
  success(): void;
  error(error: RequestError): void;
}

/** What one step of a change sends to the service, until all of it has been answered. */
export default class Writes {
  private requests: Promise<RequestError | undefined>[] = [];

  constructor(private readonly model: ODataModel) {}

  get areNone(): boolean {
    return !this.requests.length;
  }

  create(set: string, properties: Values): void {
    this.track((callbacks) => this.model.create(set, properties, callbacks));
  }

  update(path: string, members: Values): void {
    this.track((callbacks) => this.model.update(path, members, { ...callbacks, merge: true }));
  }

  remove(path: string): void {
    this.track((callbacks) => this.model.remove(path, callbacks));
  }

  /** @returns The first error among the answers. */
  async answers(): Promise<RequestError | undefined> {
    return (await Promise.all(this.requests.splice(0))).find(Boolean);
  }

  private track(send: (callbacks: Callbacks) => void): void {
    this.requests.push(new Promise((resolve) => send({ success: () => resolve(undefined), error: resolve })));
  }
}
