import InstanceManager from "vek/m/InstanceManager";
import MessageToast from "vek/m/MessageToast";
import ApplicationController from "vek/ui/generic/app/ApplicationController";
import { expect, onTestFinished, vi } from "vitest";
import { startPurchasing } from "../../../../odata/purchasing";
import { own } from "../../../show";

export const dialogText = () => document.querySelector(".vekMDialog")?.textContent ?? "";

export async function closeDialogs(): Promise<void> {
  InstanceManager.closeAllDialogs();
  await expect.poll(() => document.querySelector(".vekMDialog")).toBeNull();
}

/** An application controller on the purchase orders. Toasts are noted, and close at once. */
export function startApplication() {
  const purchasing = startPurchasing();
  const application = own(new ApplicationController(purchasing.model));
  const transaction = application.getTransactionController();
  const toasts: string[] = [];
  vi.spyOn(MessageToast, "show").mockImplementation((text, options) => {
    toasts.push(text);
    options?.onClose?.();
  });
  onTestFinished(closeDialogs);

  /** The batches, each request cut down to its method and first word, or to what the pattern matches. */
  async function batches(part = /^\w+ \w+/): Promise<unknown[]> {
    const cut = (entry: unknown): unknown => (Array.isArray(entry) ? entry.map(cut) : part.exec(String(entry))?.[0]);
    return (await purchasing.service.requests()).filter(Array.isArray).map(cut);
  }

  async function draft(number: number) {
    const { context } = await transaction.editEntity(await purchasing.order(number), true);
    return context as NonNullable<typeof context>;
  }
  return { ...purchasing, application, transaction, drafts: transaction.getDraftController(), toasts, batches, draft };
}
