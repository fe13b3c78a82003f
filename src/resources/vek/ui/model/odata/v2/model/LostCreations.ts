import Message from "vek/ui/core/message/Message";
import isolate from "vek/ui/util/isolate";
import script from "vek.util.script";
import Filter from "../../../Filter";
import conversion from "../../../type/conversion";
import type { Value } from "../../../types";
import type { RequestError } from "../../client/records";
import isSameValue from "../../isSameValue";
import asStored from "../../sync/asStored";
import type { Answer } from "../../sync/types";
import toFailure from "../../toFailure";
import UnansweredReads from "../../UnansweredReads";
import describeEntries from "./describeEntries";
import Helper from "./Helper";
import type { Callbacks } from "./joinAnswers";
import plainMembersOf from "./plainMembersOf";
import readList from "./readList";
import type { Creation, Entity, Request, Response } from "./records";

/** What was sent, and which entities there were before. */
interface Attempt {
  request: Request;
  known: readonly string[];
  /** The service has stored it, without a word about where. */
  response?: Response;
  /** Tells who has asked for it. */
  fail?(): void;
}

/**
 * Drafts whose creation has ended without the service's word. It may have created them all the same, and would then refuse to do
 * so again, with all that is saved together with them, or have each twice. So it is asked before they are sent anew. If it gives
 * the keys itself, only the values tell which entity is meant, and that it wasn't there before.
 */
export default class LostCreations extends Helper {
  /** By temporary key. */
  private readonly attempts = new Map<string, Attempt[]>();
  private readonly searches = new Map<string, Promise<Answer>>();
  /** Drafts that the service has stored, and that can't be found there. They must neither be sent again nor be changed. */
  readonly stored = new Set<string>();

  /** Gives the callbacks for the request. */
  follow(request: Request, { success, error }: Creation): Callbacks {
    const key = request.key as string;
    const known = Object.keys(this.model.oData);
    const note = (end: Pick<Attempt, "response" | "fail">) => {
      const attempts = this.attempts.get(key) ?? [];
      const same = attempts.find((one) => script.equal(one.request.data, request.data));
      if (same) Object.assign(same, end);
      else this.attempts.set(key, [...attempts, { request, known, ...end }]);
    };
    return {
      success: (data, response) => {
        if (data === undefined) note({ response });
        else success?.(data, response);
      },
      error: (failure) => {
        const isAborted = failure.statusCode === 0;
        const isUnknown = toFailure(failure).kind === "silence";
        if (isUnknown) note({ fail: isAborted ? undefined : () => error?.(failure) });
        if (isAborted || !isUnknown) error?.(failure);
      },
    };
  }

  /** The service has been asked for the draft. Who has wanted it hears if it isn't there, or nobody can tell. */
  end(key: string): void {
    for (const attempt of this.attempts.get(key) ?? []) {
      if (attempt.fail) isolate(attempt.fail);
      attempt.fail = undefined;
    }
  }

  /** If an entity can't be found that the service has stored, the user is told. */
  private giveUp(key: string, { request, response }: Attempt): void {
    const { changes } = this.helpers;
    const { __metadata, ...members }: Entity = changes.records[key] ?? {};
    this.attempts.delete(key);
    this.stored.add(key);
    const edits = Object.entries(members).filter(([name, value]) => !script.equal(value, request.data[name]));
    changes.discard(key);
    const lost = describeEntries(this.model, key, Object.fromEntries(edits));
    const told = conversion.text("MODEL_CREATED_SOMEWHERE");
    const message = lost ? `${told} ${conversion.text("MODEL_NOT_SAVED", lost)}` : told;
    const info = { message, processor: this.model, type: lost ? "Error" : "Warning", persistent: true };
    vek.ui.getCore().getMessageManager().addMessages(new Message(info));
    __metadata?.created?.success?.(undefined, response);
  }

  /** What the service has of the draft. Fails if it can't be reached. */
  find(key: string): Promise<Answer> {
    const search = this.searches.get(key) ?? this.search(key).finally(() => this.searches.delete(key));
    this.searches.set(key, search);
    return search;
  }

  private async search(key: string): Promise<Answer> {
    // An order's items are to be found by its own key alone.
    const holder = this.store.holderOf(key);
    if (holder && this.store.creationOf(holder)) await this.find(holder);
    const attempts = this.attempts.get(key) ?? [];
    for (const attempt of attempts) {
      const created = this.store.creationOf(key);
      const all = created ? await this.read(created, attempt) : [];
      // Another draft may have been the same.
      const isFree = ({ data }: Response) => this.model.getContext(`/${this.model._getKey(data)}`).bCreated !== false;
      const found = all.findLast(isFree);
      // It may have been given up meanwhile.
      if (!found || !this.model.oData[key]) continue;
      const own = this.model._getKey(found.data) as string;
      this.attempts.delete(key);
      this.helpers.outcomes.foundCreated(attempt.request, found);
      const values = plainMembersOf(this.model.oData[own]);
      return { kind: "record", key: own, values, eTag: this.helpers.records.eTagOf(own) };
    }
    const stored = attempts.find(({ response }) => response);
    if (stored) this.giveUp(key, stored);
    return { kind: this.stored.has(key) ? "record" : "gone" };
  }

  /** By a filter: for an entity that isn't there, its own address would give a failure, of which the user may be told. */
  private async read({ key: path }: Creation, { request, known }: Attempt): Promise<Response[]> {
    const sent: Entity = request.data;
    const type = this.model.oMetadata._getEntityTypeByPath(`/${path}`);
    const keys = type?.key.propertyRef.map(({ name }) => name) ?? [];
    const given = type?.property.filter(({ name, type }) => type.startsWith("Edm.") && !isEmpty(sent[name])) ?? [];
    const others = given.filter(({ name }) => !keys.includes(name));
    const isNamed = given.length - others.length === keys.length;
    const sought = isNamed ? keys : given.filter((one) => isExact(one.type, sent[one.name])).map(({ name }) => name);
    // By its key alone, it could be somebody else's entity.
    if (!others.length || !sought.length) return [];
    const filters = sought.flatMap((name) => asStored(sent[name]).map((value) => new Filter(name, "EQ", value)));
    const isIt = ({ data: entity }: Response) =>
      (isNamed || !known.includes(this.model._getKey(entity) ?? "")) &&
      others.every(({ name, type }) => asStored(sent[name]).some((value) => isSameValue(type, value, entity[name])));
    const address = `/${this.store.spellHolder(path)}`;
    const all = await readList(this.model, address, { filters }).catch((failure: RequestError) => {
      // The service may be unable to look for it.
      if (UnansweredReads.isMeant(failure)) throw failure;
      return [];
    });
    return all.filter(isIt);
  }
}

/** The service may put another value in its place. */
const isEmpty = (value: Value): boolean => value === undefined || value === null || value === "";

/** Others it may write in its own way, or not look for. */
const isExact = (type: string, value: Value): boolean =>
  /^Edm\.(String|Guid|Boolean|S?Byte|Int\d\d)$/.test(type) && String(value).length <= 100;
