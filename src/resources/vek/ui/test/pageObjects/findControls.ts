import type ManagedObject from "vek/ui/base/ManagedObject";
import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import type View from "vek/ui/core/mvc/View";
import Visible from "../matchers/Visible";

type Condition = { isMatching(control: Element): boolean } | ((control: Element) => unknown);

export interface Search {
  /** With a view's name, the id within that view. */
  id?: string;
  viewName?: string;
  controlType?: string;
  matchers?: Condition | Condition[];
  /** False also finds what is hidden or not drawn. */
  visible?: boolean;
}

const visibleMatcher = new Visible();

/** The elements of the page that meet all that the search asks. */
export default function findControls({ id, viewName, controlType, matchers = [], visible = true }: Search): Element[] {
  const conditions = [visible ? visibleMatcher : [], matchers].flat();
  return candidates(id, viewName)
    .filter((element) => !controlType || element.getMetadata().isKindOf(controlType))
    .filter((element) =>
      conditions.every((test) => (typeof test === "function" ? test(element) : test.isMatching(element))),
    );
}

function candidates(id?: string, viewName?: string): Element[] {
  const all = Object.values(ElementRegistry.mElements);
  if (!viewName) return id ? all.filter((element) => element.getId() === id) : all;
  const views = all.filter(
    (element: ManagedObject) => (element as Partial<View>).getViewName?.() === viewName,
  ) as View[];
  return views.flatMap((view) => (id ? (view.byId<Element>(id) ?? []) : view.findElements(true)));
}
