import styles from "./styles";

const FILE = "later.js";
const WAITING_CLASS = "korvLogonWaiting";

let hasCome = false;
let coming: Promise<void> | undefined;
let userHasActed = false;

/** What the build leaves out of the page's first bundle and style sheet, since no start shows what needs it. */
const laterModules = {
  /** Acts at once if they are there, and otherwise in the order of the calls as soon as they are. */
  use(act: () => void): void {
    if (hasCome) {
      act();
      return;
    }
    coming ??= Promise.all([fetchModules(), styles.includeAll()]).then(() => {
      hasCome = true;
    });
    void coming.then(act);
  },

  /** For what the user does. Of all that is done before they are there, only the first counts: nothing is sent twice. */
  useOnce(act: () => void): void {
    if (!hasCome && userHasActed) return;
    userHasActed = true;
    // The busy dialog is still to come itself.
    document.body.classList.toggle(WAITING_CLASS, !hasCome);
    laterModules.use(() => {
      document.body.classList.remove(WAITING_CLASS);
      act();
    });
  },
};

/** Without the file, the modules come one by one, and each holds up the page. So a lost one is asked for again. */
function fetchModules(triesLeft = 1): Promise<unknown> {
  const script = Object.assign(document.createElement("script"), { src: FILE });
  const end = new Promise((resolve) => {
    script.onload = resolve;
    script.onerror = () => resolve(triesLeft > 0 && fetchModules(triesLeft - 1));
  });
  document.head.append(script);
  return end;
}

export default laterModules;
