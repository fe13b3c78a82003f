import type { Value, Values } from "../../../types";
import type Confirmations from "./_Confirmations";
import changeFacts, { type Change } from "./_changeFacts";
import entities, { type Place } from "./_entities";
import Helper from "./_Helper";
import type KnownParts from "./_KnownParts";
import type RefusedEdits from "./_RefusedEdits";
import recordPaths from "./_recordPaths";
import served from "./_served";

const { eTagOf, findTrace, isOfSameConflict, isSameField } = changeFacts;

/** The edits that the service has yet to confirm, as they lie over the data that it has sent. */
export default class OpenEdits {
  /** In the order in which they were made. */
  all: Change[] = [];
  /** Told of entities for which an answer was of no use any more, with all that came along. */
  onPassedOver?: (entity: Place) => void;

  constructor(
    private readonly confirmations: Confirmations,
    private readonly refused: RefusedEdits,
    private readonly parts: KnownParts,
  ) {}

  basisOf(edit: Pick<Change, "entity" | "property" | "url" | "begunAt">): Change["basis"] {
    const { begunAt, property } = edit;
    const former = this.all.findLast((other) => isSameField(other, edit));
    if (begunAt && !begunAt.isUnread && !former) {
      return { eTag: begunAt.eTag, values: [recordPaths.put({}, property.split("/"), begunAt.value)] };
    }
    const present = recordPaths.extract(entities.valueAt(edit.entity), edit.property.split("/"));
    // One that was turned down may be stored all the same, or the one before it.
    const known = former ?? this.refused.edits.findLast((other) => isSameField(other, edit));
    return {
      eTag: former ? former.basis.eTag : eTagOf(edit),
      values: [...(known?.basis.values ?? []), present],
    };
  }

  /** What the service has where an edit is on show. */
  beneath({ entity, property, url }: Change): Values | undefined {
    const place = { owner: entity.owner, path: Helper.buildPath(entity.path, property) };
    const first = this.all.find((other) => isSameField(other, { property, url }) && findTrace(other, place));
    const undo = first && findTrace(first, place)?.undo;
    return entity.path && undo ? entities.valueAt({ owner: undo, path: entity.path }) : undo;
  }

  /** A newer one than that of the edit's beginning may stand for something that the user has not seen. */
  eTagFor(change: Change): string | undefined {
    const together = this.all.filter((other) => isOfSameConflict(other, change));
    const edits = together.length ? together : [change];
    const hiding = edits.find((edit) => changeFacts.hides(edit, this.beneath(edit)));
    return hiding ? hiding.basis.eTag : eTagOf(edits[0]);
  }

  /** The user has heard that somebody else has changed the entity. What he saves now is meant to replace that. */
  goOnAfter(conflicting: Change): void {
    for (const change of this.all.filter((other) => isOfSameConflict(other, conflicting))) {
      const beneath = this.beneath(change);
      change.basis = { eTag: eTagOf(change), values: beneath ? [beneath] : [] };
    }
  }

  /** What the user himself has had an entity's data become lies beneath no edit of his unseen. */
  acceptNews(address: string, take: () => void): void {
    const edits = this.all.filter(
      (change) => changeFacts.addressOf(change) === address && !changeFacts.hides(change, this.beneath(change)),
    );
    take();
    for (const change of edits) change.basis.values.push(this.beneath(change) ?? {});
  }

  show(change: Pick<Change, "property" | "traces" | "value">, entity: Place): void {
    const { owner } = entity;
    const path = Helper.buildPath(entity.path, change.property);
    const place = { owner, path };
    // A form's entity can have been deleted.
    if (findTrace(change, place) || !Helper.isObject(entities.valueAt(entity))) return;
    const steps = path.split("/");
    const news = recordPaths.put({}, steps, change.value);
    served.keep(entities.valueAt(entity), change.property);
    // What was turned down there would come back as the service's.
    const former = this.refused.at(place);
    const undo = (former && findTrace(former, place)?.undo) ?? recordPaths.extract(owner, steps);
    change.traces.push({ entity, ...place, undo });
    recordPaths.makeRoom(owner, news);
    entities.merge(owner, news);
  }

  /** Takes what a read has brought for an entity that is known already. */
  take(entity: Place, fresh: Values): void {
    if (this.confirmations.isOutdated(fresh, entity.owner)) {
      this.onPassedOver?.(entity);
      return;
    }
    entities.together(() => {
      const data = entities.valueAt(entity);
      const news = this.takeSingles(data, fresh);
      if (Helper.isObject(data)) recordPaths.makeRoom(data, news);
      this.lay(entity, news);
    });
  }

  /**
   * Takes what was read without its user's doing. What was turned down stays on show, for him to enter again, unless
   * somebody else's value has come there.
   */
  takeUnasked(take: () => void): void {
    this.takeBeneath(this.refused.listShown(), take);
  }

  /** The same for the answer to another edit, as long as the field in which it was entered is there to mark it. */
  keepMarked(take: () => void): void {
    this.takeBeneath(
      this.refused.listShown().filter(({ change }) => this.refused.isInField?.(change.traces)),
      take,
    );
  }

  /**
   * The user has come back to an entity. What was turned down there is on show again, where a field can mark it, unless it has
   * turned out to be stored.
   */
  showRefused(entity: Place, address?: string): void {
    const record = entities.valueAt(entity);
    for (const { change } of this.refused.listShown()) {
      const place = { ...entity, path: Helper.buildPath(entity.path, change.property) };
      if (changeFacts.addressOf(change) !== address || !this.refused.isInField?.([place])) continue;
      if (!changeFacts.isIn(change, record) && !changeFacts.hides(change, record)) this.show(change, entity);
    }
  }

  private takeBeneath(shown: ReturnType<RefusedEdits["listShown"]>, take: () => void): void {
    entities.together(() => {
      take();
      for (const { change, trace } of shown) {
        const isThere = entities.valueAt(trace) === change.value;
        if (isThere || changeFacts.hides(change, entities.valueAt(trace.entity))) continue;
        change.traces = change.traces.filter((other) => other !== trace);
        this.show(change, trace.entity);
      }
    });
  }

  /** Single entities within another one's data have edits of their own. They stay when the same ones come again. */
  private takeSingles(data: Value, fresh: Values): Values {
    if (!Helper.isObject(data) || !Helper.isObject(fresh) || Array.isArray(fresh)) return fresh;
    let news = fresh;
    for (const [name, value] of Object.entries<Value>(fresh)) {
      const before = data[name];
      if (!Helper.isObject(before) || !Helper.isObject(value) || Array.isArray(value)) continue;
      const isEntity = entities.isEntity(before);
      if (isEntity && !entities.isSame(before, value)) continue;
      if (isEntity) this.take({ owner: before, path: "" }, value);
      const taken = isEntity ? before : this.takeSingles(before, value);
      if (taken !== value) news = { ...news, [name]: taken };
    }
    return news;
  }

  /** Puts newer data beneath the open changes. */
  lay(entity: Place, fresh: Values): void {
    const data = entities.valueAt(entity);
    if (Helper.isObject(data) && Helper.isObject(fresh)) {
      this.parts.noteRead(data, fresh);
      served.renew(data, fresh);
      // Lists may come without ETags.
      if (fresh["@odata.etag"]) data["@odata.etag"] ??= undefined;
    }
    const open = this.all.flatMap(({ traces, value }) =>
      traces
        .filter((trace) => trace.owner === entity.owner && entities.isWithin(trace, entity))
        .map((trace) => ({ trace, path: trace.path, value })),
    );
    let news = entity.path ? recordPaths.put({}, entity.path.split("/"), fresh) : fresh;
    this.refused.compare(entity.owner, news);
    for (const [path, first] of new Map(open.toReversed().map(({ path, trace }) => [path, trace]))) {
      const steps = path.split("/");
      if (recordPaths.tells(news, steps)) first.undo = recordPaths.extract(news, steps);
    }
    for (const { path, value } of open) news = recordPaths.put(news, path.split("/"), value);
    entities.merge(entity.owner, news);
  }

  undo(change: Change): void {
    const later = this.findLater(change);
    this.drop(change);
    entities.together(() => {
      for (const trace of change.traces) {
        const next = later && findTrace(later, trace);
        if (next) next.undo = trace.undo;
        else entities.merge(trace.owner, trace.undo);
      }
    });
  }

  findLater(change: Change): Change | undefined {
    return this.all.find((other) => isSameField(other, change) && other.madeAt > change.madeAt);
  }

  drop(change: Change): void {
    this.all = this.all.filter((other) => other !== change);
    if (change.refusal || change.unseen) this.refused.onChange?.();
  }

  /** The edit that the request is for. */
  find({ $promise }: { $promise: Promise<Value> }): Change | undefined {
    return this.all.find(({ request }) => request === $promise);
  }
}
