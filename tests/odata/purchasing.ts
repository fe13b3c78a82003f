import ODataModel from "vek/ui/model/odata/v2/ODataModel";
import { onTestFinished } from "vitest";
import { startService } from "./client";

/** The sample service that keeps drafts, and a model on it whose metadata may still be loading. */
export function startPurchasing() {
  const service = startService("drafts");
  const model = new ODataModel(service.url, {
    annotationURI: `${service.url}annotations`,
    defaultBindingMode: "TwoWay",
  });
  onTestFinished(() => {
    model.destroy();
    vek.ui.getCore().getMessageManager().removeAllMessages();
  });
  const read = (path: string, parameters = {}) =>
    new Promise<Record<string, never>>((success, error) => model.read(path, { ...parameters, success, error }));

  /** The context of an active order that has been read. */
  async function order(number: number) {
    const path = `/Orders(OrderID='PO-${number}',IsActiveEntity=true)`;
    await Promise.all([model.getMetaModel().loaded(), read(path)]);
    return model.getContext(path);
  }
  return { service, model, read, order };
}
