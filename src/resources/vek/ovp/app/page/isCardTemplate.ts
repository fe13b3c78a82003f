import log from "vek.util.log";
import objects from "vek.util.objects";
import GenericCard from "../../cards/generic/Component";

/** A card may differ from the generic one by properties, fragments and controller, but has its view and preprocessing. */
export default function isCardTemplate(template: string | undefined): boolean {
  const cardClass = template ? load(`${template}.Component`) : undefined;
  const generic = GenericCard.prototype;
  const members = cardClass?.prototype;
  if (!cardClass || !(members === generic || members instanceof GenericCard)) return false;
  const replaced = members.getMetadata().getCustomizing()?.["vek.ui.viewReplacements"];
  return (
    !replaced?.["vek.ovp.cards.generic.Card"] &&
    members.createContent === generic.createContent &&
    members.getPreprocessors === generic.getPreprocessors
  );
}

function load(className: string): { prototype: GenericCard } | undefined {
  try {
    if (!objects.getObject(className)) vek.util.require(className);
  } catch (error) {
    log.warning(`The card class ${className} could not be loaded: ${error}`);
  }
  return objects.getObject(className);
}
