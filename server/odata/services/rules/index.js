// Rules as decision tables, with their vocabulary. The numbers of rows and columns are positions, and so they move.
import { EntityStore } from "../../EntityStore.js";
import { Refusal } from "../../Refusal.js";
import { createData } from "./data.js";

/** For rows and for columns: the sets that hold their number, and the member that it stands in. */
const NUMBERED = {
  DecisionTableRows: { DecisionTableRows: "Id", DecisionTableRowCells: "RowId" },
  DecisionTableColumns: {
    DecisionTableColumns: "Id",
    DecisionTableColumnConditions: "Id",
    DecisionTableColumnResults: "Id",
    DecisionTableRowCells: "ColId",
  },
};

/** Records that have moved must not be taken for those that had their numbers before. */
const MARKED = new Set(["Rules", "DecisionTables", ...Object.values(NUMBERED).flatMap(Object.keys)]);

const isOfSameRule = (one, other) => one.RuleId === other.RuleId && one.Version === other.Version;
const byPosition = (a, b) => (a.ColId ?? a.Id) - (b.ColId ?? b.Id);

export default class Rules extends EntityStore {
  #stamps = 0;

  constructor(root, metadata) {
    super(root, metadata, createData());
  }

  /**
   * A record's ETag changes with its content and, if it has one, with its number; a row's and a column's also with what
   * would go along with it, and the table's when a row or column comes or goes.
   */
  etagOf(set, { stamp = 0 }) {
    return MARKED.has(set) ? `W/"${stamp}"` : undefined;
  }

  related(set, entity, name) {
    const others = super.related(set, entity, name);
    return set.startsWith("DecisionTable") ? others.sort(byPosition) : others;
  }

  /** A row or column at an occupied number moves the later ones up. */
  create(set, values) {
    if (set in NUMBERED) {
      const table = this.sets.DecisionTables.find((each) => isOfSameRule(each, values));
      if (!table) throw new Refusal(400, "The rule has no decision table.");
      if (!(values.Id >= 1)) throw new Refusal(400, "Rows and columns are counted from 1.", "Id");
      const isOccupied = this.sets[set].some((other) => isOfSameRule(other, values) && other.Id === values.Id);
      this.#stamp(table);
      if (isOccupied) this.#renumber(set, values, (number) => (number >= values.Id ? number + 1 : number));
    }
    return super.create(set, this.#stamp(values));
  }

  update(set, entity, values) {
    super.update(set, this.#stamp(entity), values);
    this.#stampOwners(set, entity);
  }

  edit(path, changes) {
    const entity = this.#stamp(super.edit(path, changes));
    this.#stampOwners(path.split("(")[0], entity);
    return entity;
  }

  /** A row or column takes its parts along. Its gap stays for now: the other requests of the `$batch` count on that. */
  remove(set, entity) {
    if (!(set in NUMBERED)) return super.remove(set, entity);
    for (const table of this.sets.DecisionTables) if (isOfSameRule(table, entity)) this.#stamp(table);
    for (const [name, member] of Object.entries(NUMBERED[set])) {
      this.sets[name] = this.sets[name].filter((part) => !isOfSameRule(part, entity) || part[member] !== entity.Id);
    }
  }

  finish() {
    for (const table of this.sets.DecisionTables) {
      for (const set of Object.keys(NUMBERED)) {
        const positions = new Map(this.related("DecisionTables", table, set).map(({ Id }, at) => [Id, at + 1]));
        this.#renumber(set, table, (number) => positions.get(number) ?? number);
      }
    }
  }

  #renumber(set, rule, numberFor) {
    for (const [name, member] of Object.entries(NUMBERED[set])) {
      for (const part of this.sets[name]) {
        if (!isOfSameRule(part, rule) || numberFor(part[member]) === part[member]) continue;
        this.#stamp(part)[member] = numberFor(part[member]);
      }
    }
  }

  #stampOwners(set, part) {
    for (const [owners, members] of Object.entries(NUMBERED)) {
      const number = set === owners ? undefined : part[members[set]];
      const owner = this.sets[owners].find((each) => isOfSameRule(each, part) && each.Id === number);
      if (owner) this.#stamp(owner);
    }
  }

  #stamp(record) {
    return Object.assign(record, { stamp: ++this.#stamps });
  }
}
