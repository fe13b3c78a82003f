import Message from "vek/ui/core/message/Message";
import script from "vek.util.script";
import conversion from "../../../type/conversion";
import failures from "../../client/failures";
import headerOf from "../../client/headerOf";
import type { Failure, ODataResponse, RequestError } from "../../client/records";
import findRefused from "../../messages/findRefused";
import readMessages, { type ServiceMessage } from "../../messages/readMessages";
import reasonsFor from "../../messages/reasonsFor";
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
    if (!this.heart.changes.length) return undefined;
    const [key, name] = this.store.followLinks(path);
    const change = this.changeAt(key, name);
    return change && this.reasons.get(change)?.get(name);
  }

  /** The addresses of all whose fields are marked. */
  list(): string[] {
    const namesIn = (change: Change) => [...(this.reasons.get(change)?.keys() ?? [])];
    const addresses = this.heart.changes.flatMap((change) => namesIn(change).map((name) => `/${change.key}/${name}`));
    const hidden = this.heart.changes.filter(({ found }) => found).map(({ key, path }) => `/${key}/${path}`);
    return [...addresses.filter((address) => this.reasonAt(address)), ...hidden];
  }

  /** What was entered there last, or given to the new record. */
  private changeAt(key: string, name: string): Change | undefined {
    const own = this.heart.changesOf(key);
    const edit = own.findLast((one) => one.what === "edit" && one.path.split("/")[0] === name);
    return edit ?? own.find(({ what }) => what === "creation");
  }

  /** For each request that has failed. */
  note(request: Request, failure: Failure): void {
    const { key = "", data } = request;
    const given = this.messagesFor(request, failure.response);
    const sent = this.listShown(request);
    if (!given.length) {
      if (key && this.helpers.groups.waitingOf(key) === undefined) this.noteAll(key, sent, failures.toError(failure));
      return;
    }
    // Of a new entity, all is sent.
    const isNew = this.model._isCreatedEntity(data && this.model.oData[key]);
    for (const [name, reason] of reasonsFor(sent, given, isNew ? [] : sent)) this.refuse(key, name, reason);
  }

  /** What the answer says of the values that were sent. */
  private messagesFor(request: Request, response?: ODataResponse): ServiceMessage[] {
    if (!response || !speaksOfValues(response.statusCode)) return [];
    const all = request._changeSet ?? [];
    const given = readMessages.fromBody(response.body ?? "", headerOf("Content-Type", response.headers) ?? "");
    return all.length > 1 && given.length && findRefused(all, given[0], response) !== request ? [] : given;
  }

  /** For what no save will send again by itself, whatever it has failed for. */
  noteAll(key: string, names: readonly string[], failure: RequestError): void {
    if (this.model._isCreatedEntity(this.model.oData[key])) return;
    const reason = readMessages.reasonOf(failure);
    for (const name of names) {
      const entry = describeEntries(this.model, key, { [name]: this.model.getProperty(`/${key}/${name}`) });
      this.refuse(key, name, reason ?? conversion.text("MODEL_NOT_SAVED", entry));
    }
  }

  /** What has left by itself, and meets somebody else's value, waits for its user. */
  keep(change: Change): void {
    const { found, key, path } = change;
    const [name] = path.split("/");
    const isShown = this.changeAt(key, name) === change;
    if (found && isShown && !this.reasonAt(`/${key}/${name}`)) this.refuse(key, name, (found as UnseenValue).reason);
    if (this.helpers.records.fields.get(change)?.isMarkable === false)
      Promise.resolve().then(() => this.takeBack(change));
    // No data has changed, but the field is marked.
    this.model.checkUpdate(false, true, {});
  }

  /** What can't be marked shows what its record holds, once those who wait for the answer have heard of it. */
  private takeBack(change: Change): void {
    this.heart.giveUp(change);
    this.model.checkUpdate(false, true, { [change.key]: true });
  }

  private refuse(key: string, name: string, message: string | undefined): void {
    const change = this.changeAt(key, name) as Change;
    const reason = new Message({ message, type: "Error", processor: this.model, target: `/${key}/${name}` });
    this.reasons.set(change, new Map(this.reasons.get(change)).set(name, reason));
  }

  /** The members that were sent, and are still there. */
  private listShown({ key = "", data }: Request): string[] {
    const isShown = (name: string) =>
      !!this.changeAt(key, name) && script.equal(data[name], this.model.getProperty(`/${key}/${name}`));
    return Object.keys(data ?? {}).filter((name) => name !== "__metadata" && isShown(name));
  }
}
