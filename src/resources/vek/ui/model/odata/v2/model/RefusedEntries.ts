import Message from "vek/ui/core/message/Message";
import script from "vek.util.script";
import conversion from "../../../type/conversion";
import failures from "../../client/failures";
import headerOf from "../../client/headerOf";
import type { Failure, ODataResponse } from "../../client/records";
import findRefused from "../../messages/findRefused";
import readMessages, { type ServiceMessage } from "../../messages/readMessages";
import speaksOfValues from "../../messages/speaksOfValues";
import type { Change } from "../../sync/types";
import type UnseenValue from "../../UnseenValue";
import describeEntries from "./describeEntries";
import Helper from "./Helper";
import type { Request } from "./records";

/**
 * Why the service has refused what users have entered. The fields stay marked as long as they show that, also where the service
 * doesn't name the value, or speaks of the request alone.
 */
export default class RefusedEntries extends Helper {
  /** By edit, or by new record: the reasons for its members. */
  private readonly reasons = new WeakMap<Change, Map<string, Message>>();

  /** Why the value that is shown there was refused. */
  reasonAt(path: string): Message | undefined {
    const change = this.changeAt(path);
    return change && this.reasons.get(change)?.get(memberAt(path));
  }

  list(): string[] {
    const all = this.heart.changes.flatMap((change) =>
      [...(this.reasons.get(change)?.keys() ?? [])].map((name) => `/${change.key}/${name}`),
    );
    return all.filter((address) => this.reasonAt(address));
  }

  /** What was entered there last, or given to the new record. */
  private changeAt(path: string): Change | undefined {
    const own = this.heart.changesOf(path.split("/")[1]);
    const edit = own.findLast((one) => one.what === "edit" && one.path.split("/")[0] === memberAt(path));
    return edit ?? own.find(({ what }) => what === "creation");
  }

  /** For each request that has failed. */
  note(request: Request, failure: Failure): void {
    const reasons = this.reasonsFor(request, failure.response);
    if (reasons.length) this.noteReasons(request, reasons);
    else if (request.key && this.helpers.groups.leavesByItself(request.key)) this.noteAll(request, failure);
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
    for (const address of this.listShown(request)) {
      const [, key, name] = address.split("/");
      const entry = describeEntries(this.model, key, { [name]: request.data[name] });
      this.refuse(address, reason ?? conversion.text("MODEL_NOT_SAVED", entry));
    }
  }

  /** What has left by itself, and meets somebody else's value, waits for its user. */
  keep(change: Change): void {
    const address = `/${change.key}/${change.path.split("/")[0]}`;
    const isShown = this.changeAt(address) === change;
    if (change.found && isShown && !this.reasonAt(address)) this.refuse(address, (change.found as UnseenValue).reason);
  }

  private noteReasons(request: Request, given: readonly ServiceMessage[]): void {
    const sent = this.listShown(request);
    const findOwn = (address: string) => given.find((message) => memberOf(message) === memberAt(address));
    const named = sent.filter(findOwn);
    // Of a new entity, all is sent.
    const isNew = this.model._isCreatedEntity(request.data && this.model.oData[request.key as string]);
    for (const address of named.length || isNew ? named : sent) {
      const { message } = findOwn(address) ?? given[0];
      this.refuse(address, typeof message === "object" ? message.value : message);
    }
  }

  refuse(address: string, message: string | undefined): void {
    const change = this.changeAt(address);
    if (!change) return;
    const reasons = this.reasons.get(change) ?? new Map<string, Message>();
    this.reasons.set(change, reasons);
    reasons.set(memberAt(address), new Message({ message, type: "Error", processor: this.model, target: address }));
  }

  /** What was sent, and is still there. */
  private listShown(request: Request): string[] {
    const isShown = (address: string) =>
      !!this.changeAt(address) && script.equal(request.data[memberAt(address)], this.model.getProperty(address));
    return addressesIn(request).filter(isShown);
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
