import script from "vek.util.script";
import type { Failure } from "../../client/records";
import speaksOfValues from "../../messages/speaksOfValues";
import type { Change } from "../../sync/types";
import Helper from "./Helper";
import type { Entity, Request } from "./records";

/** Edits of one entity that are sent together. */
interface Part {
  key: string;
  names: string[];
}

/** The value is wrong, and will be so the next time. For other reasons it may be taken by then. */
const FINAL = [400, 422];

/**
 * For saves that nobody has pressed for. A service refuses a change set as a whole, though most of it may be sound: so that is
 * tried again in ever smaller parts. What has been refused by itself stays in its field, marked, until it is changed or the
 * user presses for a save.
 */
export default class RefusedParts extends Helper {
  /** Whether such a save is under way. */
  private isActive = false;
  /** Those that have yet to be tried. */
  private parts: Part[] = [];
  /** By key: those that are on their way, each in a change set of its own. */
  private tried = new Map<string, string[]>();
  /** What was refused by itself. */
  private readonly kept = new WeakSet<Change>();

  begin(): void {
    this.parts = [];
    this.tried.clear();
    this.isActive = true;
  }

  /** Whether a save leaves what was entered there where it is. */
  isKept(key: string, name: string): boolean {
    const isOwn = (edit: Change) => this.kept.has(edit) && edit.path.split("/")[0] === name;
    return this.heart.changesOf(key).some(isOwn) && !!this.helpers.refusedEntries.reasonAt(`/${key}/${name}`);
  }

  /** What to try next, by key; nothing if all has been tried. */
  takeNext(isMeant: (key: string) => boolean): ReadonlyMap<string, readonly string[]> | undefined {
    const left = this.parts.filter(({ key }) => isMeant(key));
    this.tried = new Map(left.toReversed().map(({ key, names }) => [key, names]));
    this.parts = left.filter(({ key, names }) => this.tried.get(key) !== names);
    this.isActive = this.tried.size > 0;
    return this.isActive ? this.tried : undefined;
  }

  /** For each request that has failed, once its reason is known. */
  note(request: Request, failure: Failure): void {
    const { key = "", data } = request;
    const { response, isOfBatch } = failure;
    const change: Entity | undefined = this.isActive ? this.model.mChangedEntities[key] : undefined;
    if (!change || !data || !response || isOfBatch || !speaksOfValues(response.statusCode)) return;
    const isAlone = this.tried.has(key) || (request._changeSet ?? []).length < 2;
    const names = Object.keys(change).filter((name) => name !== "__metadata" && script.equal(change[name], data[name]));
    const isNew = this.model._isCreatedEntity(this.model.oData[key]);
    if (isNew && isAlone) return;
    if (names.length === 1 && isAlone) {
      if (!this.helpers.refusedEntries.reasonAt(`/${key}/${names[0]}`))
        this.helpers.refusedEntries.noteAll(request, failure);
      if (FINAL.includes(Number(response.statusCode)))
        for (const edit of this.heart.changesOf(key)) if (edit.path.split("/")[0] === names[0]) this.kept.add(edit);
      return;
    }
    const isBlamed = (name: string) => this.helpers.refusedEntries.reasonAt(`/${key}/${name}`);
    const blamed = isNew ? [] : names.filter(isBlamed);
    const singles = blamed.length || !isAlone ? blamed : names;
    const rest = names.filter((name) => !singles.includes(name));
    this.parts.push(
      ...[rest, ...singles.map((name) => [name])].flatMap((some) => (some.length ? { key, names: some } : [])),
    );
  }
}
