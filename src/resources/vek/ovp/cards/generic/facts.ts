/*
 * Turns annotation records and contacts into labelled values for quick view pages. A record is
 * first followed to what it refers to; a contact found there is handed on to `ofContact`, anything
 * else gives one fact at most. Both ways end in lists, so callers can join them without checking
 * for gaps.
 */
import getText from "../../getText";
import lookup from "../annotations/lookup";
import type { CardProperties, Expression, Field } from "../annotations/vocabulary";
import templates from "./templates";

export interface Contact {
  fn?: Expression;
  title?: Expression;
  org?: Expression;
  orgunit?: Expression;
  photo?: Expression;
  tel?: { uri?: Expression }[];
  email?: { address?: Expression }[];
}

/** The settings of a `vek.m.QuickViewGroupElement`, as binding texts. */
export interface Fact {
  label: string;
  value: string;
  type: VekTypes["vek.m.QuickViewGroupElementType"];
  url?: string;
}

/** The labelled values of quick view pages. */
const facts = {
  /** Nothing for a record that shows no value, such as an action. */
  ofRecord(card: CardProperties, record: Field): Fact[] {
    const isReference = lookup.is(record, "DataFieldForAnnotation");
    // The reference itself holds no value, so the value, address and title are taken from its
    // target.
    const target = isReference ? lookup.targetOf<Field & Contact>(card, record) : record;
    // The record's label travels along, since it names the person while the other facts have fixed
    // labels.
    if (target && "fn" in target) return facts.ofContact(card, target as Contact, record.Label?.String);
    if (!target?.Value) return [];
    // The record's own label wins over the target's title.
    const { label, text } = templates.cellOf(card, { ...target, Label: record.Label ?? target.Title });
    const url = templates.addressOf(card, target.Url);
    return text ? [{ label, value: text, url, type: url ? "link" : "text" }] : [];
  },

  /** @param nameLabel With it, the contact's name comes first. */
  ofContact(card: CardProperties, { fn, org, orgunit, tel = [], email = [] }: Contact, nameLabel?: string): Fact[] {
    // A missing value gives an empty list, which the spreads below swallow: a contact with two
    // numbers and no `org` has two phone facts and none for the company.
    const fact = (label: string, Value: Expression | undefined, type: Fact["type"] = "text"): Fact[] =>
      Value ? [{ label, value: templates.cellOf(card, { Value }).text, type }] : [];
    return [
      ...(nameLabel ? fact(templates.labelOf({ String: nameLabel }) ?? "", fn) : []),
      ...fact(getText("contactCompany"), org),
      ...fact(getText("contactDepartment"), orgunit),
      ...tel.flatMap(({ uri }) => fact(getText("contactPhone"), uri, "phone")),
      ...email.flatMap(({ address }) => fact(getText("contactEmail"), address, "email")),
    ];
  },
};

export default facts;
