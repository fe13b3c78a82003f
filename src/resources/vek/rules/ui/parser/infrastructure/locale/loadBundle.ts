export interface Texts {
  getText(key: string): string;
}

/** Loads a bundle of the folder i18n for the framework's language, synchronously. */
export default function loadBundle(name: string): Texts {
  const ResourceModel = vek.ui.requireSync("vek/ui/model/resource/ResourceModel") as new (settings: {
    bundleName: string;
  }) => { getResourceBundle(): Texts };
  return new ResourceModel({ bundleName: `vek/rules/ui/parser/i18n.${name}` }).getResourceBundle();
}
