import type ManagedObject from "vek/ui/base/ManagedObject";
import Configuration, { type LocalizationChanges } from "../Configuration";
import componentRegistry from "../componentRegistry";
import coreEvents from "../coreEvents";
import coreModels from "../coreModels";
import ElementRegistry from "../ElementRegistry";
import RenderLoop from "../RenderLoop";
import themes from "../theming/themes";
import pageSetup from "./pageSetup";

/** Brings the running page in line with a new language, format locale, calendar or writing direction. */
function applyLocalization(changes: LocalizationChanges): void {
  pageSetup._setupLanguage();
  if ("rtl" in changes) themes._updateThemeUrls(Configuration.current.getTheme());

  for (const model of Object.values(coreModels.oModels)) {
    (model as { _handleLocalizationChange?(): void })._handleLocalizationChange?.();
  }
  const areas = Object.values(RenderLoop.mUIAreas);
  const objects = [
    ...areas,
    ...componentRegistry._getComponents<ManagedObject>(),
    ...Object.values(ElementRegistry.mElements),
  ];
  // All models first, so that no value is formatted with old texts.
  for (const phase of [1, 2]) {
    for (const object of objects) if (!object.bIsDestroyed) object._handleLocalizationChange(phase);
  }

  // Renderers write their libraries' texts and depend on the direction.
  for (const area of areas) area.invalidate();
  coreEvents.fireEvent("LocalizationChanged", { changes });
}

export default applyLocalization;
