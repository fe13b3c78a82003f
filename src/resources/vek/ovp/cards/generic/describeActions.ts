/*
 * Turns the records under the card's identification term into plain button descriptions for a
 * template, dropping those whose `Url` holds a `UrlRef`.
 */
import lookup from "../annotations/lookup";
import values from "../annotations/values";
import navigationEntries from "./navigationEntries";
import templates from "./templates";

/**
 * Keyed by the full enum member name; with another criticality, or none, `look` stays undefined.
 */
const BUTTON_TYPES = new Map([
  [`${lookup.UI}.CriticalityType/Positive`, "Accept"],
  [`${lookup.UI}.CriticalityType/Negative`, "Reject"],
]);

/** A button for each action and navigation target of the card's identification. */
export default templates.helper((card) => {
  // A card without an entity type gets an empty `buttons` list. A record without a label shows its
  // `Value`, or its `Action` if that is missing too.
  const found = card.entityType ? navigationEntries.recordsUnder(card, navigationEntries.ownTermOf(card)) : [];
  return {
    buttons: found
      .filter(({ Url }) => !Url?.UrlRef)
      .map(({ RecordType, Label, Value, Action, SemanticObject, Url, Criticality }) => ({
        type: RecordType,
        label: templates.labelOf(Label) ?? values.rawTextOf(card, Value ?? Action),
        action: templates.labelOf(Action),
        semanticObject: templates.labelOf(SemanticObject),
        url: values.rawTextOf(card, Url),
        look: BUTTON_TYPES.get(Criticality?.EnumMember ?? ""),
      })),
  };
});
