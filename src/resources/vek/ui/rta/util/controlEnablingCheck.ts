import ComponentContainer from "vek/ui/core/ComponentContainer";
import type Element from "vek/ui/core/Element";
import type View from "vek/ui/core/mvc/View";
import XMLView from "vek/ui/core/mvc/XMLView";
import UIComponent from "vek/ui/core/UIComponent";
import ElementDesignTimeMetadata from "vek/ui/dt/ElementDesignTimeMetadata";
import ElementUtil from "vek/ui/dt/ElementUtil";
import modifier from "vek/ui/fl/changeHandler/JsControlTreeModifier";
import getQUnit from "vek/ui/test/getQUnit";
import type BaseCommand from "../command/BaseCommand";
import CommandFactory from "../command/CommandFactory";

type Judge = (component: UIComponent, view: View, treeModifier: typeof modifier, assert: Assert) => void;

interface Options {
  xmlView: string;
  action: { name: string; controlId: string; parameter(view: View): object };
  afterAction: Judge;
  afterUndo: Judge;
  afterRedo: Judge;
}

const COMPONENT = "vek.ui.rta.control.enabling.comp";

let filter: string | undefined;

/** Registers unit tests that try one adaptation action on a control: done, undone, and done again. */
function controlEnablingCheck(message: string, options: Options): void {
  if (filter && !message.includes(filter)) return;
  const unit = getQUnit();
  unit.module(message);
  unit.test(
    "When using the 'controlEnablingCheck' function to test if your control is ready for UI adaptation at runtime",
    (assert) => {
      for (const [value, text] of demandsOn(options)) assert.ok(value, text);
    },
  );

  let container: ComponentContainer | undefined;
  let component: UIComponent;
  let view: View;
  let command: BaseCommand;
  const draw = () => vek.ui.getCore().applyChanges();
  unit.module(message, {
    async beforeEach(assert) {
      component = createComponent(options.xmlView);
      view = component.getRootControl() as View;
      container = new ComponentContainer({ component }).placeAt("test-view");
      draw();
      const control = view.byId(options.action.controlId) as Element;
      const metadata = new ElementDesignTimeMetadata().setData(await ElementUtil.loadDesignTimeMetadata(control));
      const settings = options.action.parameter(view);
      command = CommandFactory.getCommandFor(control, options.action.name, settings, metadata) as BaseCommand;
      assert.ok(command, "then the underlying command is available");
    },
    afterEach: () => container?.destroy(),
  });
  unit.test("When executing the underlying command on the control at runtime", async (assert) => {
    await command.execute();
    draw();
    options.afterAction(component, view, modifier, assert);
  });
  unit.test("When executing and undoing the command", async (assert) => {
    await command.execute();
    command.undo();
    draw();
    options.afterUndo(component, view, modifier, assert);
  });
  unit.test("When executing, undoing and redoing the command", async (assert) => {
    await command.execute();
    command.undo();
    draw();
    await command.execute();
    options.afterRedo(component, view, modifier, assert);
  });
}

function demandsOn({ afterAction, afterUndo, afterRedo, xmlView, action }: Partial<Options>): [unknown, string][] {
  const root = new DOMParser().parseFromString(xmlView ?? "", "application/xml").documentElement;
  const judged = (what: string, name: string) =>
    `then you implement a function to check if ${what} has been successful: See the ${name} parameter.`;
  return [
    [afterAction, judged("your action", "afterAction")],
    [afterUndo, judged("the undo", "afterUndo")],
    [afterRedo, judged("the redo", "afterRedo")],
    [xmlView, "then you provide an XML view to test on: See the.xmlView parameter."],
    [root.tagName.endsWith("View"), "then you use the vek.ui.core.mvc View tag as the first tag in your view"],
    [action, "then you provide an action: See the action parameter."],
    [action?.name, "then you provide an action name: See the action.name parameter."],
    [action?.controlId, "then you provide the id of the control to operate the action on: See the action.controlId."],
    [action?.parameter, "then you provide parameters for the action: See the action.parameter object."],
  ];
}

function createComponent(viewContent: string): UIComponent {
  const Class = UIComponent.extend(COMPONENT, {
    metadata: { manifest: { "vek.app": { id: COMPONENT, type: "application" } } },
    createContent(this: UIComponent) {
      return new XMLView({ id: this.createId("view"), viewContent });
    },
  }) as new (
    id: string,
  ) => UIComponent;
  return new Class("comp");
}

export default Object.assign(controlEnablingCheck, {
  skip(_message: string, _options?: Partial<Options>): void {},

  /** From now on only checks whose message contains the text register their tests. */
  only(text?: string): void {
    filter = text;
  },
});
