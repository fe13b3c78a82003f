// biome-ignore-all lint/suspicious/noExplicitAny: view settings are whatever apps make them.
import ManagedObject from "vek/ui/base/ManagedObject";
import log from "vek.util.log";
import CustomizingConfiguration from "../CustomizingConfiguration";
import type View from "./View";
import ViewType from "./ViewType";
import type { Requests } from "./viewPreprocessors";

export interface ViewSettings {
  id?: string;
  type?: string;
  viewName?: string;
  viewContent?: unknown;
  viewData?: unknown;
  /** The view comes back empty; `loaded` tells when it is complete. */
  async?: boolean;
  controller?: any;
  controllerName?: string;
  preprocessors?: Requests;
  [setting: string]: any;
}

/** Takes an id, which may be left out, and the settings or only the view's name. */
export default function createView<Kind = View>(
  first?: string | ViewSettings,
  second?: string | ViewSettings,
  type?: string,
): Kind {
  const given = second ?? first;
  const settings: ViewSettings = typeof given === "string" ? { viewName: given } : { ...given };
  if (second && typeof first === "string") settings.id = first;
  if (type) settings.type = type;

  const { viewName } = settings;
  const replacement = viewName && CustomizingConfiguration.getViewReplacement(viewName, ManagedObject._sOwnerId);
  if (replacement) {
    log.info(`Customizing: View replacement for view '${viewName}' found and applied: ${replacement.viewName}`);
    Object.assign(settings, replacement);
  }
  if (!settings.type) throw new Error("No view type specified.");
  if (!Object.hasOwn(ViewType, settings.type)) throw new Error(`Unknown view type ${settings.type} specified.`);
  const ViewClass = vek.ui.requireSync<new (settings: object) => Kind>(`vek/ui/core/mvc/${settings.type}View`);
  return new ViewClass(settings);
}
