import script from "vek.util.script";
import type { Value } from "../../../types";
import type ODataModel from "../ODataModel";
import hasValue from "./hasValue";
import type { Entity } from "./records";

/**
 * What the service had beneath each edit when the user began it. As long as that is still there, the edit may go with a
 * newer ETag; otherwise it would overwrite unseen what somebody else has entered.
 */
export default class EditBases {
  /** By the record of an entity's edits. */
  private readonly bases = new WeakMap<Entity, Entity>();
  /** By the same: when each member was changed last. */
  private readonly turns = new WeakMap<Entity, Map<string, number>>();
  private turn = 0;

  constructor(private readonly model: ODataModel) {}

  /** Before a member is changed. */
  note(change: Entity, name: string, stored: Value): void {
    if (!(name in change)) this.set(change, name, stored);
    const turns = this.turns.get(change) ?? new Map();
    this.turns.set(change, turns.set(name, ++this.turn));
  }

  /** For a member that has been changed in both records. */
  isLater(change: Entity, other: Entity, name: string): boolean {
    const [turn, otherTurn] = [change, other].map((one) => this.turns.get(one)?.get(name) ?? 0);
    return turn > otherTurn;
  }

  set(change: Entity, name: string, value: Value): void {
    this.of(change)[name] = script.deepCopy(value);
  }

  /** The user knows of these values: they are his own, or have been told of. */
  renew(change: Entity, members: Entity): void {
    const base = this.of(change);
    for (const name in base) if (name in members) base[name] = script.deepCopy(members[name]);
  }

  /** Whether somebody else's value lies beneath an edit. */
  hides(change: Entity, stored: Entity): boolean {
    return this.listHidden(change, stored).length > 0;
  }

  /** The members that this is so for. */
  listHidden(change: Entity, stored: Entity): string[] {
    const base = this.of(change);
    const isKnown = (name: string) =>
      [base, change].some((known) => hasValue(this.model.oMetadata, stored, name, known[name]));
    return Object.keys(change).filter((name) => name in base && !isKnown(name));
  }

  private of(change: Entity): Entity {
    const base = this.bases.get(change) ?? {};
    this.bases.set(change, base);
    return base;
  }
}
