import Message from "vek/ui/core/message/Message";
import script from "vek.util.script";
import conversion from "../../../type/conversion";
import type { Value } from "../../../types";
import failures from "../../client/failures";
import headerOf from "../../client/headerOf";
import type { Failure, ODataResponse } from "../../client/records";
import findRefused from "../../messages/findRefused";
import readMessages, { type ServiceMessage } from "../../messages/readMessages";
import speaksOfValues from "../../messages/speaksOfValues";
import type { Change } from "../../sync/types";
import type UnseenValue from "../../UnseenValue";
import type ODataModel from "../ODataModel";
import describeEntries from "./describeEntries";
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

  /** For each request that has failed. */
  note(request: Request, failure: Failure): void {
    const reasons = this.reasonsFor(request, failure.response);
    if (reasons.length) this.noteReasons(request, reasons);
    else if (request.key && this.model._oHelpers.groups.leavesByItself(request.key)) this.noteAll(request, failure);
  }

  /** What the answer says of the values that were sent. */
  private reasonsFor(request: Request, response?: ODataResponse): ServiceMessage[] {
    if (!response || !speaksOfValues(response.statusCode)) return [];
    const all = request._changeSet ?? [];
    const given = readMessages.fromBody(response.body ?? "", headerOf("Content-Type", response.headers) ?? "");
    return all.length > 1 && given.length && findRefused(all, given[0], response) !== request ? [] : given;
  }

  /** For what no save will send again by itself, whatever it has failed for. */
  noteAll(request: Request, failure: Failure): void {
    if (this.model._isCreatedEntity(this.model.oData[request.key as string])) return;
    const reason = readMessages.reasonOf(failures.toError(failure));
    for (const address of addressesIn(request).filter((one) => this.isPending(one))) {
      const [, key, name] = address.split("/");
      const entry = describeEntries(this.model, key, { [name]: request.data[name] });
      this.refuse(address, reason ?? conversion.text("MODEL_NOT_SAVED", entry), request.data[name]);
    }
  }

  /** What has left by itself, and meets somebody else's value, waits for its user. */
  keep({ key, path, found }: Change): void {
    const address = `/${key}/${path.split("/")[0]}`;
    if (found && path && !this.entries.has(address)) this.refuse(address, (found as UnseenValue).reason);
  }

  private noteReasons(request: Request, given: readonly ServiceMessage[]): void {
    const sent = addressesIn(request).filter((address) => this.isPending(address));
    const findOwn = (address: string) => given.find((message) => memberOf(message) === memberAt(address));
    const named = sent.filter(findOwn);
    // Of a new entity, all is sent.
    const isNew = this.model._isCreatedEntity(request.data && this.model.oData[request.key as string]);
    for (const address of named.length || isNew ? named : sent) {
      const { message } = findOwn(address) ?? given[0];
      this.refuse(address, typeof message === "object" ? message.value : message, request.data[memberAt(address)]);
    }
  }

  /** @param value What was entered, if that isn't what is there now. */
  refuse(address: string, message: string | undefined, value: Value = this.model.getProperty(address)): void {
    const reason = new Message({ message, type: "Error", processor: this.model, target: address });
    this.entries.set(address, { value: script.deepCopy(value), reason });
  }

  /** The service has stored what the request carried. An amount has its currency with it, which may still be another one. */
  forget(request: Request): void {
    for (const address of this.entries.size ? addressesIn(request) : []) {
      const isOther = !script.equal(this.entries.get(address)?.value, request.data[memberAt(address)]);
      if (!isOther || !this.reasonAt(address)) this.entries.delete(address);
    }
  }

  /** What is there is about to be sent again, or has been taken back. */
  forgetAt(address: string): void {
    this.entries.delete(address);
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
