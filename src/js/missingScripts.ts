// Stands in the pages themselves, since what else would tell the user may be what doesn't come.

/** Filled in by the build: the message and the button's label in each language. */
declare const UNREACHABLE_TEXTS: Record<string, [message: string, tryAgain: string]>;

const PATIENCE = 20_000;
const FIRST_DELAY = 1000;
const LONGEST_DELAY = 300_000;

/** The page's entry in the history outlives its reload, even where the browser keeps no data. */
let delay: number = history.state?.delay ?? FIRST_DELAY;
let isIncomplete = false;
let notice: HTMLDialogElement | undefined;
let timer = setTimeout(tell, PATIENCE);

/** Without one of its scripts the start would stop half-way, or offer a first screen to someone who has long set up. */
function miss(): void {
  if (!isIncomplete) wait();
  isIncomplete = true;
}

for (const type of ["DOMContentLoaded", "load"]) {
  addEventListener(
    type,
    (event) => {
      if (isIncomplete) return event.stopImmediatePropagation();
      clearTimeout(timer);
      notice?.remove();
    },
    true,
  );
}

function wait(): void {
  // A single failure is over before anyone has read of it.
  if (delay > FIRST_DELAY) tell();
  clearTimeout(timer);
  timer = setTimeout(tryAgain, delay);
  delay = Math.min(delay * 2, LONGEST_DELAY);
}

/** A reload without the server would leave nothing but the browser's own error page. */
async function tryAgain(): Promise<void> {
  clearTimeout(timer);
  notice?.remove();
  history.replaceState({ ...history.state, delay }, "");
  const signal = AbortSignal.timeout(PATIENCE);
  const { ok } = await fetch("", { cache: "no-cache", signal }).catch(() => ({ ok: location.protocol === "file:" }));
  if (ok) location.reload();
  else wait();
}

function tell(): void {
  if (!document.body) {
    // Nothing is painted while the head waits for something.
    document.open();
    document.write('<!doctype html><body class="vekPage">');
    document.close();
  }
  const language = navigator.language.slice(0, 2).replace(/n[no]/, "nb");
  const [message, label] = UNREACHABLE_TEXTS[language] ?? UNREACHABLE_TEXTS.en;
  notice?.remove();
  notice = document.createElement("dialog");
  Object.assign(notice, { className: "vekPageNotice", role: "alertdialog", ariaLabel: message, onclose: tryAgain });
  notice.innerHTML = `<link rel="stylesheet" href="css/pages.css"><form method="dialog" dir="auto"><p>${message}</p><button class="vekPageButton">${label}</button></form>`;
  document.body.append(notice);
  notice.show();
}

Object.assign(globalThis, { miss });
