import Button from "vek/m/Button";
import Dialog from "vek/m/Dialog";
import Text from "vek/m/Text";
import findRefusedField from "vek/ui/comp/findRefusedField";
import type Element from "vek/ui/core/Element";
import ElementRegistry from "vek/ui/core/ElementRegistry";
import criticalActions from "vek/ui/generic/app/util/criticalActions";
import JSONModel from "vek/ui/model/json/JSONModel";
import script from "vek.util.script";
import getText from "../../getText";
import ActionUtils, { type ActionInfo } from "../ActionUtils";

const ID = "ovpCardActionDialog";

/**
 * Opens the dialog for an action's parameters. It ends when it has closed, or with its card.
 * @param run Gives whether the action has succeeded. If not, the dialog stays, with what was typed.
 */
export default function askForParameters(
  action: ActionInfo,
  card: Element,
  run: (values: Record<string, unknown>, dialog: Dialog) => Promise<boolean>,
): void {
  // The last one may still be fading out.
  ElementRegistry.byId(ID)?.destroy();
  const model = new JSONModel({ ...action.parameterData });
  const dialog: Dialog = new Dialog(ID, { afterClose: () => dialog.destroy() });
  const isComplete = () => !ActionUtils.mandatoryParamsMissing(model, action.oFunctionImport);

  const question = new Text();
  const ask = () => question.setText(criticalActions.questionFor(action.sFunctionLabel, [action.oContext]));
  ask();
  /** The item may have changed. What the user has entered stays. */
  const showAnew = () => {
    const former = action.parameterData;
    Object.assign(action, ActionUtils.look(action.oContext, action.allParameters));
    // The item may also be gone, but its key still names it.
    for (const { isKey, name } of action.allParameters)
      if (!isKey && script.equal(model.getProperty(`/${name}`), former[name]))
        model.setProperty(`/${name}`, action.parameterData[name]);
    ask();
  };

  const confirm: Button = new Button({
    type: "Emphasized",
    async press() {
      if (!isComplete()) {
        dialog.getDomRef()?.querySelector<HTMLElement>("input[aria-required=true]:not([readonly])")?.focus();
        confirm.setEnabled(false);
        return;
      }
      const refused = await findRefusedField(dialog);
      if (refused) {
        refused.focus();
        return;
      }
      const isDone = await run(ActionUtils.getParameters(model, action.oFunctionImport), dialog);
      if (dialog.bIsDestroyed) return;
      if (isDone) dialog.close();
      else showAnew();
    },
  });
  dialog.setTitle(action.sFunctionLabel).addStyleClass("vekUiNoContentPadding").setModel(model);
  dialog.setBeginButton(confirm.setText(action.sFunctionLabel));
  dialog.setEndButton(new Button({ text: getText("actionCancel"), press: () => dialog.close() }));
  dialog.addContent(question.addStyleClass("vekUiSmallMarginBegin"));
  dialog.addContent(ActionUtils.buildParametersForm(action, () => confirm.setEnabled(isComplete())));
  // A press right after the last letter would hit a button that is still disabled.
  dialog.attachBrowserEvent("input", () => confirm.setEnabled(true));
  card.addDependent(dialog);
  dialog.open();
}
