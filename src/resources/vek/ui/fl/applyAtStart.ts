import Component from "vek/ui/core/Component";
import type View from "vek/ui/core/mvc/View";
import viewPreprocessors, { type ViewInfo } from "vek/ui/core/mvc/viewPreprocessors";
import UIComponent from "vek/ui/core/UIComponent";
import log from "vek.util.log";
import FlexControllerFactory from "./FlexControllerFactory";

/** From now on each view of a component gets its stored changes: after its `onInit`, and before it is first drawn. */
export default function applyAtStart(): void {
  for (const type of ["XML", "JSON", "JS"]) viewPreprocessors.register("controls", prepareView, type, true);
  UIComponent._fnContentCreated = (component) => {
    const root = component.getRootControl<Partial<View>>();
    const controller = FlexControllerFactory.createForControl(component);
    // A view that can't be loaded says so itself.
    Promise.all([load(component), root?.loaded?.()]).then(
      ([changes]) => component.bIsDestroyed || controller.applyStoredChanges(changes),
      () => {},
    );
  };
}

function prepareView(view: View, { sync }: ViewInfo): Promise<View> | undefined {
  if (!Component.getOwnerComponentFor(view)) return undefined;
  const controller = FlexControllerFactory.createForControl(view);
  const loading = load(view);
  view.attachEventOnce("afterInit", () =>
    loading.then((changes) => view.bIsDestroyed || controller.applyStoredChanges(changes, view)),
  );
  return sync ? undefined : loading.then(() => view);
}

/** The app starts also where its changes are out of reach. */
function load(part: View | UIComponent) {
  const controller = FlexControllerFactory.createForControl(part);
  return controller
    .finishReset()
    .then(() => controller.getComponentChanges())
    .catch((error) => {
      log.error(`The stored changes of ${part} could not be loaded`, String(error));
      return [];
    });
}
