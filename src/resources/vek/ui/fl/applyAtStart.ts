import Component from "vek/ui/core/Component";
import type View from "vek/ui/core/mvc/View";
import viewPreprocessors, { type ViewInfo } from "vek/ui/core/mvc/viewPreprocessors";
import UIComponent from "vek/ui/core/UIComponent";
import log from "vek.util.log";
import type Change from "./Change";
import type FlexController from "./FlexController";
import FlexControllerFactory from "./FlexControllerFactory";
import startChanges from "./startChanges";

/** From now on each view of a component gets its stored changes: after its `onInit`, and before it is first drawn. */
export default function applyAtStart(): void {
  Component._fnBeforeContent = startChanges.readAhead;
  for (const type of ["XML", "JSON", "JS"]) viewPreprocessors.register("controls", prepareView, type, true);
  UIComponent._fnContentCreated = (component) => {
    const root = component.getRootControl<Partial<View>>();
    const controller = FlexControllerFactory.createForControl(component);
    // A view that can't be loaded says so itself.
    Promise.all([controller.changesAtStart ?? load(controller), root?.loaded?.()]).then(
      ([changes]) => {
        controller.changesAtStart = undefined;
        if (!component.bIsDestroyed) controller.applyStoredChanges(changes);
      },
      () => {},
    );
  };
}

function prepareView(view: View, { sync }: ViewInfo): Promise<View> | undefined {
  if (!Component.getOwnerComponentFor(view)) return undefined;
  const controller = FlexControllerFactory.createForControl(view);
  const known = controller.changesAtStart;
  if (known) {
    view.attachEventOnce("afterInit", () => controller.applyStoredChanges(known, view));
    return undefined;
  }
  const loading = load(controller);
  view.attachEventOnce("afterInit", () =>
    loading.then((changes) => view.bIsDestroyed || controller.applyStoredChanges(changes, view)),
  );
  if (!sync) return loading.then(() => view);
  coverDuring(view, loading);
  return undefined;
}

/** What is typed into a field that is about to move would be cut off. */
async function coverDuring(view: View, loading: Promise<unknown>): Promise<void> {
  const delay = view.getBusyIndicatorDelay();
  let isCovered = false;
  const timer = setTimeout(() => {
    isCovered = !view.bIsDestroyed && !view.getBusy();
    if (isCovered) view.setBusyIndicatorDelay(0).setBusy(true);
  });
  await loading;
  clearTimeout(timer);
  if (isCovered && !view.bIsDestroyed) view.setBusy(false).setBusyIndicatorDelay(delay);
}

/** The app starts also where its changes are out of reach, and then does without them until it is started again. */
async function load(controller: FlexController): Promise<Change[]> {
  if (controller.isOutOfReach) return [];
  try {
    return await startChanges.inTime(controller.finishReset().then(() => controller.getComponentChanges()));
  } catch (error) {
    log.error("The stored changes of an app could not be loaded", String(error));
    if (!controller.isOutOfReach) {
      vek.ui.requireAsync<[() => void]>("vek/ui/fl/tellLostChanges").then(([tell]) => tell());
    }
    controller.isOutOfReach = true;
    return [];
  }
}
