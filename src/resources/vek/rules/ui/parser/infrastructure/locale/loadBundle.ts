import resources from "vek.util.resources";

/** Loads a bundle of the folder i18n for the framework's language, synchronously. */
export default function loadBundle(name: string) {
  return resources({ url: vek.util.getResourcePath(`vek/rules/ui/parser/i18n/${name}`, ".properties") });
}
