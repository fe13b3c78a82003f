import type Model from "vek/ui/model/Model";
import type Component from "../Component";
import type ComponentContainer from "../ComponentContainer";

const objectsIn = (component: Component) => [component, ...component.findAggregatedObjects(true)];

/** A control that sends something by itself, which would end with it. */
interface Sender {
  _hasUnsentWork(): boolean;
  /** Sends what it can before the app is left. The user is asked only about what remains. */
  _sendWork?(): Promise<unknown>;
}

/** What is found in a component at the moment. */
const contents = {
  /** The models that were set in it or below it. */
  models: (component: Component): Model[] =>
    objectsIn(component).flatMap(({ oModels }) => Object.values(oModels).filter((model): model is Model => !!model)),

  senders: (component: Component): Sender[] =>
    (objectsIn(component) as Partial<Sender>[]).filter((one): one is Sender => "_hasUnsentWork" in one),

  /** The component itself, and those that it shows. */
  components: (component: Component): Component[] => [
    component,
    ...objectsIn(component).flatMap((one) => {
      const shown = (one as Partial<ComponentContainer>).getComponentInstance?.();
      return shown ? contents.components(shown) : [];
    }),
  ],
};

export default contents;
