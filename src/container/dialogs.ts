import { element, showLayer } from "./ui/element";

/** Dialogs wait for each other, so that one is on show at a time. */
let queue: Promise<unknown> = Promise.resolve();

export const dialogs = {
  alert(message: string, closed?: (() => void) | null, title?: string | null, button?: string | null): void {
    ask(message, title ?? "Alert", [button || "OK"]).then(() => closed?.());
  },

  /** Answers with the pressed button's position, counted from 1; 0 when the dialog was dismissed. */
  confirm(
    message: string,
    answered?: ((button: number) => void) | null,
    title?: string | null,
    buttons?: string[] | string | null,
  ): void {
    const labels = typeof buttons === "string" ? buttons.split(",") : (buttons ?? ["OK", "Cancel"]);
    ask(message, title ?? "Confirm", labels).then((button) => answered?.(button));
  },
};

/** Shows a dialog in its turn. `fields` stand between the message and the buttons. */
export function ask(message: string, title: string, labels: string[], ...fields: HTMLElement[]): Promise<number> {
  const answer = queue.then(() => show(message, title, labels, fields));
  queue = Promise.allSettled([answer]);
  return answer;
}

function show(message: string, title: string, labels: string[], fields: HTMLElement[]): Promise<number> {
  const buttons = labels.map((label, index) =>
    element("button", { id: `dialog-button-${index + 1}`, className: "vekNativeButton", value: `${index + 1}` }, label),
  );
  const dialog = element(
    "dialog",
    { className: "vekNativeDialog", role: "alertdialog" },
    element(
      "form",
      { method: "dialog" },
      element("h2", { id: "dialog-title" }, title),
      element("p", { id: "dialog-message" }, message),
      ...fields,
      element("footer", {}, ...buttons),
    ),
  );
  dialog.setAttribute("aria-labelledby", "dialog-title");
  dialog.setAttribute("aria-describedby", "dialog-message");
  showLayer(dialog);
  dialog.showModal();
  return new Promise((resolve) => {
    dialog.addEventListener("close", () => {
      dialog.remove();
      resolve(Number(dialog.returnValue));
    });
  });
}
