import { typing } from "./browser/typing";
import { curtain, curtainEvents } from "./curtain";
import { secondScript } from "./secondScript";
import { element, showLayer } from "./ui/element";

/** Dialogs wait for each other, so that one is on show at a time; but none waits for one behind the curtain. */
const queues: Record<string, Promise<unknown> | undefined> = {};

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
export const ask = (message: string, title: string, labels: string[], ...fields: HTMLElement[]): Promise<number> =>
  present(create(message, title, labels, fields));

/** The first button stands out as one whose deed can't be undone. */
export function askToDelete(message: string, title: string, labels: string[]): Promise<number> {
  const dialog = create(message, title, labels, []);
  dialog.querySelector("button")?.classList.add("vekNativeDeletes");
  return present(dialog);
}

function present(dialog: HTMLDialogElement): Promise<number> {
  const side = curtain.layerClass;
  if (side) dialog.classList.add(side);
  const answer = Promise.resolve(queues[side])
    .then(() => (side ? undefined : whenLifted()))
    .then(typing.whenPaused)
    .then(() => show(dialog));
  queues[side] = Promise.allSettled([answer]);
  return answer;
}

async function whenLifted(): Promise<void> {
  while (curtain.isDrawn) await new Promise((moved) => curtainEvents.addEventListener("move", moved, { once: true }));
}

function create(message: string, title: string, labels: string[], fields: HTMLElement[]): HTMLDialogElement {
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
  return dialog;
}

function show(dialog: HTMLDialogElement): Promise<number> {
  // In place of a first screen it may be all that a start shows.
  secondScript.fetch();
  showLayer(dialog);
  // The focus comes back from a frame beneath the dialog, whose scripts can take it although the frame is inert.
  const regainFocus = () =>
    setTimeout(() => {
      if (dialog.matches(":modal:not(:focus-within)")) dialog.querySelector<HTMLElement>("input, button")?.focus();
    });
  addEventListener("blur", regainFocus);
  dialog.showModal();
  return new Promise((resolve) => {
    dialog.addEventListener("close", () => {
      removeEventListener("blur", regainFocus);
      dialog.remove();
      resolve(Number(dialog.returnValue));
    });
  });
}
