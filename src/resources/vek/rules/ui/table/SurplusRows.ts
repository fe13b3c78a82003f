import type { VekEvent } from "vek/ui/base/Event";
import type Context from "vek/ui/model/Context";
import Model, { type Discard } from "vek/ui/model/Model";
import type DecisionTable from "../DecisionTable";
import getText from "../getText";
import Band from "./Band";
import InsertedRows from "./InsertedRows";
import newRecords from "./newRecords";
import type RuleSession from "./RuleSession";
import type { Moves } from "./TableContent";

/** The texts of a row, by the number of the column. */
export type RowTexts = Record<number, string>;

interface Offer {
  rows: RowTexts[];
  /** The last in which the numbers of the columns held. */
  session: RuleSession;
  /** Once they have been sent. The rule has yet to show whether they are there. */
  sent?: InsertedRows;
}

/** Offers to add the rows for which a table had no room when they were pasted. They are nowhere else until then. */
export default class SurplusRows {
  readonly band = new Band({
    type: "Information",
    press: () => this.insert(),
    dismiss: () => this.withdraw(this.present),
  });
  /** Of each rule; the user may turn to another one and back. */
  private readonly offers = new Map<Context, Offer>();

  constructor(private readonly table: DecisionTable) {
    const onDiscard = (event: VekEvent<Discard>) => this.discard(event.getParameters());
    Model.discards.attachEvent("discard", onDiscard);
    table.lifetime.own(() => Model.discards.detachEvent("discard", onDiscard));
  }

  get areNone(): boolean {
    return !this.offers.size;
  }

  /** @returns What withdraws the offer. */
  offer(rows: RowTexts[], session: RuleSession): () => void {
    const offer = { rows, session };
    this.offers.set(session.context, offer);
    this.show();
    return () => this.withdraw(offer);
  }

  private get present(): Offer | undefined {
    const rule = this.table._oSession?.context;
    return rule && this.offers.get(rule);
  }

  private withdraw(offer?: Offer): void {
    for (const [rule, each] of this.offers) if (each === offer) this.offers.delete(rule);
    this.show();
  }

  /** Who gives up a rule's edits gives up what was copied with them. */
  private discard({ model, concerns }: Discard): void {
    for (const [rule, offer] of this.offers)
      if (rule.getModel() === model && concerns(rule.getPath(), null)) this.withdraw(offer);
  }

  /** To be called when the rule has been read. Texts whose column is not there any more are told as lost ones. */
  follow(session: RuleSession): void {
    const offer = this.present;
    if (!offer) return;
    const { sent } = offer;
    // Who has turned to another rule meanwhile is not told of the answer.
    const since = offer.session === session ? undefined : session.seen.movesSince(offer.session.seen);
    const isMade = sent && (since ? sent.follow(since) : session.seen.ownMoves);
    Object.assign(offer, { session, sent: undefined });
    for (const moves of since ? [since] : [session.seen.ownMoves, session.seen.moves])
      if (moves && !isMade) offer.rows = offer.rows.map((texts) => moveTexts(texts, moves, session));
    offer.rows = offer.rows.filter((texts) => Object.values(texts).some(Boolean));
    if (isMade || !offer.rows.length) this.withdraw(offer);
    else this.show();
  }

  show(): void {
    const { present } = this;
    const texts = [...this.offers].map(([rule, offer]) => {
      const text = getText("rowsWithoutRoom", [offer.rows.length]);
      return offer === present ? text : [rule.getProperty("Name"), text].filter(Boolean).join(": ");
    });
    const length = present?.rows.length ?? 0;
    this.band.setText(texts.join("\n")).setDismissal(length ? getText("leaveOut") : "");
    this.band.setAction(length > 1 ? getText("insertRows", [length]) : length ? getText("insertRow") : "");
  }

  private async insert(): Promise<void> {
    const { table, present: offer } = this;
    const session = table._oSession;
    if (!session || !offer) return;
    let first = 0;
    const change = session.add(() => {
      const { rows } = offer;
      first = session.rows.length + 1;
      const columnIds = session.columns.map(({ Id }) => Id);
      for (const [at, texts] of rows.entries()) newRecords.createRow(session, first + at, columnIds, texts);
      offer.sent = new InsertedRows(first, rows.length);
      return offer.sent;
    });
    await table._oRuleGrid.goOnAfter(change, () => first - 1);
  }
}

function moveTexts(texts: RowTexts, { column }: Moves, session: RuleSession): RowTexts {
  const moved: RowTexts = {};
  for (const [number, text] of Object.entries(texts)) {
    const place = column(Number(number));
    if (place) moved[place] = text;
    else if (text) session.seen.lostTexts.push(text);
  }
  return moved;
}
