import BindingParser from "vek/ui/base/BindingParser";
import IconPool from "vek/ui/core/IconPool";
import bindingTexts from "../annotations/bindingTexts";
import items from "../annotations/items";
import lookup from "../annotations/lookup";
import values from "../annotations/values";
import type { CardProperties, HeaderInfo, StaticRow, Template } from "../annotations/vocabulary";
import addresses from "../generic/addresses";
import facts, { type Contact } from "../generic/facts";
import navigationEntries from "../generic/navigationEntries";
import templates from "../generic/templates";
import AnnotationHelper from "./AnnotationHelper";
import sizes from "./sizes";

/** One of the static rows, or the template for all records. Its texts are those of bindings. */
interface LinkRow {
  id?: string;
  title?: string;
  subTitle?: string;
  icon?: string;
  picture?: string;
  /** The controller's handler. */
  press?: string;
  targetUri?: string;
  openInNewWindow?: string;
  dataAction?: string;
}

const { ofSetting } = bindingTexts;

export default templates.helper((card, template) => {
  const entries = card.staticContent?.map((row) => staticEntry(card, row));
  return {
    ...(entries ? { entries } : boundEntries(card, template)),
    padding: `vekOvpLinkListStandardPadding${card.densityStyle === "cozy" ? "Cozy" : "Compact"}`,
    colSpan: sizes.gridSpan(card.cardLayout ?? {}),
  };
});

function staticEntry({ baseUrl }: CardProperties, row: StaticRow): LinkRow {
  const { image, targetUri, dataAction, semanticObject, action } = row;
  const isIcon = IconPool.isIconURI(image);
  const handlers: [unknown, string][] = [
    [targetUri, "onLinkListItemPressLocalData"],
    [dataAction, "onLinkListActionPressLocalData"],
    [semanticObject || action, "onLinkListSemanticObjectPressLocalData"],
  ];
  return {
    title: ofSetting(row.title),
    subTitle: ofSetting(row.subTitle),
    icon: isIcon ? ofSetting(image) : undefined,
    picture: image && !isIcon ? ofSetting(addresses.resolve(baseUrl, image)) : undefined,
    press: handlers.find(([target]) => AnnotationHelper.linkedAction(target))?.[1],
    targetUri: ofSetting(targetUri),
    openInNewWindow: ofSetting(row.openInNewWindow),
    dataAction: ofSetting(dataAction),
  };
}

function boundEntries(card: CardProperties, template: Template): object {
  const { Title, Description, ImageUrl, TypeImageUrl } = templates.demand<HeaderInfo>(card, card.annotationPath);
  const contact: Contact | undefined = card.entityType[card.communicationPath ?? ""];
  const source = ImageUrl ?? contact?.photo ?? TypeImageUrl;
  const kind = source && AnnotationHelper.isImageUrl(lookup.placeOf(card), source) ? "picture" : "icon";
  const entry: LinkRow = {
    id: "ovpCLI",
    title: Title && templates.cellOf(card, Title).text,
    subTitle: Description && templates.cellOf(card, Description).text,
    [kind]: values.rawTextOf(card, source),
    ...(contact ? { press: "onLinkPopover" } : targetOf(card)),
  };
  const details = contact && {
    title: values.rawTextOf(card, contact.fn) ?? entry.title,
    description: values.rawTextOf(card, contact.title),
    icon: values.rawTextOf(card, source),
    facts: facts.ofContact(card, contact),
    target: ofSetting(navigationEntries.under(card, `${lookup.UI}.Identification`)[0]?.label),
  };

  const texts = [entry.title, entry.subTitle, entry[kind], details?.title, details?.description];
  const paths = [...texts, ...(details?.facts ?? []).map(({ value }) => value)].flatMap(bindingTexts.pathsIn);
  const expand = [...new Set(items.expandFor(card, paths))].join();
  const binding = AnnotationHelper.formatItems(template, templates.entitySetOf(card));
  const expanded = expand ? `${binding.slice(0, -1)}, parameters: {expand: ${bindingTexts.quote(expand)}}}` : binding;
  return { items: expanded, entries: [entry], details };
}

/** A record leads to its own intent if it has one; else to the card's target, or else it runs the card's action. */
function targetOf(card: CardProperties): LinkRow {
  if (lookup.propertyAt(card, "SemanticObject")) return { press: "onLinkNavigation" };
  if (navigationEntries.rowTypeOf(card) === "Active") return { press: "onLinkListItemPress" };
  const action = navigationEntries.recordsUnder(card, navigationEntries.ownTermOf(card))[0]?.Action?.String;
  return action
    ? { press: "onLinkListActionPress", dataAction: BindingParser.escape(`/${action.split("/").at(-1)}`) }
    : {};
}
