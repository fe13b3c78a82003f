import Core from "vek/ui/core/Core";

const STANDARD_THEME = "vek_solvene";
/** Filled in by the build, which writes one sheet for all of them, since they differ only in tokens. */
declare const BUILT_IN_THEMES: string[];

/** The styles of the controls. A start's first screens need few of them. */
const styles = {
  includeFirst(): void {
    const configuration = Core.getConfiguration();
    if (!BUILT_IN_THEMES.includes(configuration.getTheme())) includeOwn();
    else vek.util.includeStyleSheet(`css/controls${configuration.getRTL() ? "-RTL" : ""}.css`);
  },

  /** Settles when they have come. */
  async includeAll(): Promise<void> {
    Core.includeLibraryTheme("vek.m");
    const link = document.getElementById("vek-ui-theme-vek.m") as HTMLLinkElement;
    if (link.sheet) return;
    await new Promise((resolve) => {
      for (const type of ["load", "error"]) link.addEventListener(type, resolve);
    });
  },
};

/** A company's own theme. Where it is misspelt, or has gone, the screens keep their usual look. */
function includeOwn(): void {
  Core.includeLibraryTheme("vek.m");
  document.getElementById("vek-ui-theme-vek.m")?.addEventListener("error", () => Core.applyTheme(STANDARD_THEME), {
    once: true,
  });
}

export default styles;
