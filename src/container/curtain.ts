import { openVault } from "./logon/lock";

/** The class of the layers that stand in front of the curtain. */
export const FRONT = "vekNativeFront";

// Not in the container's style sheet, which may arrive after the first paint.
const RULES = `body, body :not(.${FRONT}, .${FRONT} *) { visibility: hidden !important; transition: none !important }
.${FRONT} { visibility: visible !important }`;

const setAside = new Set<HTMLDialogElement>();
const watcher = new MutationObserver(setDialogsAside);
let sheet: CSSStyleSheet | undefined;
let isOpeningInFront = false;
/** What is hidden loses the focus. */
let focusBefore: HTMLElement | null = null;

/** Fires "move" when the curtain has been drawn or lifted. */
export const curtainEvents = new EventTarget();

/** Keeps a page whose vault is locked from being seen or reached, together with its windows and dialogs. */
export const curtain = {
  get isDrawn(): boolean {
    return Boolean(sheet);
  },

  /** The class for a layer within the page that is being opened: only the logon's stand in front. */
  get layerClass(): string {
    return isOpeningInFront ? FRONT : "";
  },

  /** Where the user goes on once it is lifted. */
  get focusBefore(): HTMLElement | null {
    return focusBefore;
  },

  /** Does nothing while the vault is known to be open. */
  draw(): void {
    if (sheet || openVault()) return;
    focusBefore = document.activeElement as HTMLElement | null;
    sheet = new CSSStyleSheet();
    sheet.replaceSync(RULES);
    document.adoptedStyleSheets = [...document.adoptedStyleSheets, sheet];
    watcher.observe(document, { subtree: true, attributeFilter: ["open"] });
    setDialogsAside();
    curtainEvents.dispatchEvent(new Event("move"));
  },

  lift(): void {
    if (!sheet) return;
    document.adoptedStyleSheets = document.adoptedStyleSheets.filter((other) => other !== sheet);
    sheet = undefined;
    watcher.disconnect();
    curtainEvents.dispatchEvent(new Event("move"));
    for (const dialog of setAside) {
      if (!dialog.open || !dialog.isConnected) continue;
      dialog.open = false;
      dialog.showModal();
    }
    setAside.clear();
    // A window that is still in front gives it back when it closes.
    focusBefore?.focus({ preventScroll: true });
    focusBefore = null;
  },

  /** The window or dialog that `open` opens belongs to the logon, and does not wait behind the curtain. */
  inFront<Result>(open: () => Result): Result {
    isOpeningInFront = true;
    try {
      return open();
    } finally {
      isOpeningInFront = false;
    }
  },
};

/** Even unseen, a modal dialog would block the unlock screen. Inserted anew, it stays open but is modal no more. */
function setDialogsAside(): void {
  for (const dialog of document.querySelectorAll<HTMLDialogElement>(`dialog:modal:not(.${FRONT})`)) {
    dialog.parentNode?.insertBefore(dialog, dialog.nextSibling);
    setAside.add(dialog);
  }
}
