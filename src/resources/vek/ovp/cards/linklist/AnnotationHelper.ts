/*
 * Supplies link list fragments with binding strings and with the choice between picture and icon.
 * For the list itself, the card made for the entity set decides on path, length and order; the
 * other functions each turn one value or address into what the markup needs.
 */
import type ManagedObject from "vek/ui/base/ManagedObject";
import ODataHelper from "vek/ui/model/odata/AnnotationHelper";
import type { EntitySet } from "vek/ui/model/odata/metadata/schema";
import bindingTexts from "../annotations/bindingTexts";
import filters from "../annotations/filters";
import items from "../annotations/items";
import type { Place } from "../annotations/lookup";
import templated from "../annotations/templated";
import type { Expression, Template } from "../annotations/vocabulary";
import addresses from "../generic/addresses";
import sizes from "./sizes";

const namesPicture = (text: string) => text.toLowerCase().indexOf("icon") <= 0;
const bindingOf = (record: Expression): string => `{${record.String}}`;

/** Formatters for the fragments of link lists. */
const AnnotationHelper = {
  formatItems: templated((template: Template, entitySet: EntitySet): string => {
    const card = items.cardFor(template, entitySet);
    const variant = filters.variantOf(card);
    const path = bindingTexts.quote(items.pathFor(template, entitySet, variant));
    // The arrangement follows the length directly, so unless it is empty it must bring its own
    // leading comma.
    return `{path: ${path}, length: ${sizes.firstLength(card)}${items.arrangement(card, items.sortersOf(card), variant)}}`;
  }),

  formatUrl: templated((place: Place, url: string): string =>
    addresses.resolve(place.getModel().getProperty("/baseUrl"), url),
  ),

  /** False for an icon. */
  isImageUrl: templated((place: Place, value: Expression): boolean =>
    namesPicture(ODataHelper.format(place, value) ?? ""),
  ),

  // Without an address the answer stays undefined, neither picture nor icon.
  isImageUrlStaticData: (url?: string): boolean | undefined => (url ? namesPicture(url) : undefined),

  getIconPath: bindingOf,
  formatString: bindingOf,

  linkedAction: (value: unknown): 0 | 1 => (value ? 1 : 0),

  // Expects the binding without its braces, which are added here along with a limit of three
  // entries.
  staticContentWithLength: (binding: string): string => `{${binding}, length:3}`,

  /** Within a repeat whose variable is "contentRow". */
  contentRowIndex(this: ManagedObject): string | undefined {
    // The last part of the path, as text: "/rows/2" gives "2".
    return this.getBindingContext("contentRow")?.getPath().split("/").at(-1);
  },
};

export default AnnotationHelper;
