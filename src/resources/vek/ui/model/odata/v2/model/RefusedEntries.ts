import Message from "vek/ui/core/message/Message";
import script from "vek.util.script";
import type { Value } from "../../../types";
import headerOf from "../../client/headerOf";
import type { ODataResponse } from "../../client/records";
import findRefused from "../../messages/findRefused";
import readMessages, { type ServiceMessage } from "../../messages/readMessages";
import speaksOfValues from "../../messages/speaksOfValues";
import type ODataModel from "../ODataModel";
import type { Request } from "./records";

/**
 * Edits that the service has refused, each with its reason. Their fields stay marked as long as they show them, also where
 * the service doesn't name the value, or speaks of the request alone.
 */
export default class RefusedEntries {
  /** By the address of the value. */
  private readonly entries = new Map<string, { value: Value; reason: Message }>();

  constructor(private readonly model: ODataModel) {}

  /** Few bindings ever have to look for theirs. */
  get areThere(): boolean {
    return this.entries.size > 0;
  }

  /** Why the value that is shown there was refused. */
  reasonAt(path: string): Message | undefined {
    const address = path.split("/").slice(0, 3).join("/");
    const entry = this.entries.get(address);
    return entry && this.isPending(address) && script.equal(entry.value, this.model.getProperty(address))
      ? entry.reason
      : undefined;
  }

  list(): string[] {
    return [...this.entries.keys()].filter((address) => this.reasonAt(address));
  }

  /** For each request that an answer refuses. */
  note(request: Request, response: ODataResponse): void {
    const all = request._changeSet ?? [];
    const given = readMessages.fromBody(response.body ?? "", headerOf("Content-Type", response.headers) ?? "");
    if (!given.length || !speaksOfValues(response.statusCode)) return;
    if (all.length > 1 && findRefused(all, given[0], response) !== request) return;
    const sent = addressesIn(request).filter((address) => this.isPending(address));
    const findOwn = (address: string) => given.find((message) => memberOf(message) === memberAt(address));
    const named = sent.filter(findOwn);
    // Of a new entity, all is sent.
    const isNew = this.model._isCreatedEntity(request.data && this.model.oData[request.key as string]);
    for (const address of named.length || isNew ? named : sent) {
      const { message } = findOwn(address) ?? given[0];
      const text = typeof message === "object" ? message.value : message;
      const reason = new Message({ message: text, type: "Error", processor: this.model, target: address });
      this.entries.set(address, { value: script.deepCopy(request.data[memberAt(address)]), reason });
    }
  }

  /** The service has stored what the request carried. */
  forget(request: Request): void {
    for (const address of this.entries.size ? addressesIn(request) : []) this.entries.delete(address);
  }

  private isPending(address: string): boolean {
    const [, key, name] = address.split("/");
    const change = this.model.mChangedEntities[key];
    return !!change && name in change;
  }
}

const memberAt = (address: string) => address.split("/")[2];

/** The property that a message names: "Name", "/#TRANSIENT#Name", "/Products(1)/Name". */
const memberOf = ({ propertyref, target }: ServiceMessage) =>
  String(propertyref || target || "")
    .replace(/^\/#TRANSIENT#/, "")
    .replace(/^\/[^/]+\//, "")
    .split("/")[0];

const addressesIn = ({ key, data }: Request): string[] =>
  key && data
    ? Object.keys(data)
        .filter((name) => name !== "__metadata")
        .map((name) => `/${key}/${name}`)
    : [];
