import type Context from "vek/ui/model/Context";
import type ODataModel from "vek/ui/model/odata/v2/ODataModel";
import type { Values } from "vek/ui/model/types";
import isNumbered from "./isNumbered";
import type TableContent from "./TableContent";
import type { Moves } from "./TableContent";

/** An edit that waits for its submission, with the record that it is for. */
export interface Edit {
  key: string;
  record: Values;
  members: Values;
  /** Of the record that the user has edited. */
  etag?: string;
}

/** What has become of a rule's edits since the rule was read before. */
export interface Outcome {
  moves: Moves;
  /** Their row or column is not there any more. */
  lost: Edit[];
  /** Somebody else has changed the same: what the user has entered, and what stands there. */
  disputed: { name: string; mine: unknown; theirs: unknown }[];
}

/** What the user has changed in a rule and has yet to save. */
export default class PendingEdits {
  constructor(
    private readonly model: ODataModel,
    private readonly context: Context,
  ) {}

  get all(): Edit[] {
    return Object.keys(this.model.mChangedEntities).flatMap((key) => this.of(key) ?? []);
  }

  /** What is pending for a record, if that is one of the rule's. */
  of(key: string): Edit | undefined {
    const { __metadata, ...members }: Values = this.model.mChangedEntities[key] ?? {};
    const record = this.recordOf(key);
    return record && Object.keys(members).length ? { key, record, members, etag: __metadata?.etag } : undefined;
  }

  /** Has the service refuse the edit if another row or column has its record's number by now. */
  keepETag({ key, etag }: Edit): void {
    if (etag) this.model._oHelpers.changes.keepETag(key, etag);
  }

  /** Once the edit is known to be where its row and column are. */
  releaseETag(key: string): void {
    this.model._oHelpers.changes.keepETag(key);
  }

  /** As the service has told it. */
  recordOf(key: string): Values | undefined {
    const record: Values | undefined = this.model.getOriginalProperty(`/${key}`);
    const rule: Values | undefined = this.model.getOriginalProperty(this.context.getPath());
    const isRule = key === this.context.getPath().slice(1);
    const isPart = rule && record?.RuleId === rule.Id && record?.Version === rule.Version;
    return isRule || isPart ? record : undefined;
  }

  /**
   * Brings edits to where their rows and columns are now. They are pending there as before.
   * @param edits Those from before the rule was read: by now the model may have given some up.
   */
  follow(edits: Edit[], before: TableContent, after: TableContent): Outcome {
    const { model } = this;
    const moves = before.follow(after);
    const outcome: Outcome = { moves, lost: [], disputed: [] };
    const moved = new Map<string, Values>();
    // Of two edits of one record the later one counts.
    for (const edit of new Map([...edits, ...this.all].map((each) => [each.key, each])).values()) {
      const { key, record, members } = edit;
      const place = placeOf(record, moves);
      const isGone = Object.values(place).includes(0);
      const isMoved = Object.entries(place).some(([name, number]) => record[name] !== number);
      if (isMoved && model.mChangedEntities[key]) model.resetChanges([`/${key}`]);
      if (isGone) {
        outcome.lost.push(edit);
        continue;
      }
      const later = { ...record, ...place };
      if (isMoved) moved.set(model.createKey(key.split("(")[0], later), members);
      for (const [name, mine] of Object.entries(members)) {
        const theirs = after.valueOf(later, name);
        const isDisputed = theirs !== (mine ?? "") && theirs !== before.valueOf(record, name);
        if (!isDisputed) continue;
        outcome.disputed.push({ name, mine, theirs });
        // The user is told of both, and what he saves then takes the other's place.
        if (!isMoved) model._oHelpers.changes.goOn(key);
      }
    }
    for (const [key, members] of moved) {
      for (const [name, value] of Object.entries(members)) model.setProperty(`/${key}/${name}`, value);
    }
    return outcome;
  }
}

/** The numbers in a record's key as they are now; nothing for the rule's own record, and that of its table. */
function placeOf(record: Values, { row, column }: Moves): Values {
  const { RowId, ColId, Id } = record;
  if (!isNumbered(record)) return {};
  return ColId ? { RowId: row(RowId), ColId: column(ColId) } : { Id: column(Id) };
}
