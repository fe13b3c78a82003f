import ResourceModel from "vek/ui/model/resource/ResourceModel";
import type View from "./View";

export interface BundleKeys {
  resourceBundleName?: string;
  resourceBundleUrl?: string;
  resourceBundleLocale?: string;
  resourceBundleAlias?: string;
}

/** Gives a view the texts that its definition names, unless its creator brings a model of that name. */
export default function addResourceModel(view: View, keys: BundleKeys): void {
  const { resourceBundleName: bundleName, resourceBundleUrl: bundleUrl, resourceBundleAlias: alias } = keys;
  if (!(bundleName || bundleUrl) || view._mSettings.models?.[String(alias)]) return;
  view.setModel(new ResourceModel({ bundleName, bundleUrl, bundleLocale: keys.resourceBundleLocale }), alias);
}
